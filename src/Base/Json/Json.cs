namespace Hexmarch;

using System.Collections;
using System.Diagnostics;
using System.Globalization;

public enum JsonKind : byte
{
    Missing,
    Null,
    Flag,
    Number,
    Text,
    List,
    Object,

    /// <inheritdoc cref="Json.Unread"/>
    Unread,
}

/// <summary>
/// The game's JSON tree, used for page states, records, profiles and room data.
/// <para>Reading never throws: an absent value reads as <see cref="Missing"/>, which is empty, 0 and false. Only objects
/// and lists can be written to; <see cref="ObjectAt(string)"/> and <see cref="ListAt(string)"/> create them.</para>
/// <para>Objects and lists are shared by reference, so a change shows in every parent. Texts, numbers and flags are
/// immutable.</para>
/// </summary>
[DebuggerDisplay("{ToString(),nq}")]
public sealed partial class Json : IEnumerable<Json>
{
    private const long LargestExact = 1L << 53;

    public static readonly Json Missing = new(JsonKind.Missing);
    public static readonly Json Null = new(JsonKind.Null);
    public static readonly Json True = new(JsonKind.Flag) { _number = 1 };
    public static readonly Json False = new(JsonKind.Flag);
    private static readonly Json EmptyText = new(JsonKind.Text) { _text = "" };

    private readonly List<Json>? _items;
    private readonly OrderedDictionary<string, Json>? _members;
    private string? _text;
    private double _number;

    private Json(JsonKind kind, int capacity = 0)
    {
        Kind = kind;
        if (kind == JsonKind.List)
            _items = [];
        if (kind == JsonKind.Object)
            _members = new(capacity, StringComparer.Ordinal);
    }

    /// <param name="capacity">The number of members that will follow, if it is known.</param>
    public static Json Object(int capacity = 0) => new(JsonKind.Object, capacity);

    public static Json List() => new(JsonKind.List);

    public static Json List(IEnumerable<Json> items)
    {
        var list = List();
        foreach (var item in items)
            list.Add(item);
        return list;
    }

    public static implicit operator Json(string? text) =>
        text switch
        {
            null => Null,
            "" => EmptyText,
            _ => new(JsonKind.Text) { _text = text },
        };

    public static implicit operator Json(bool flag) => flag ? True : False;

    public static implicit operator Json(int number) => new(JsonKind.Number) { _number = number };

    public static implicit operator Json(long number) =>
        new(JsonKind.Number)
        {
            _number = number,
            // A double would round it, so its digits are kept for writing.
            _text = number is > LargestExact or < -LargestExact ? number.ToString(CultureInfo.InvariantCulture) : null,
        };

    public static implicit operator Json(double number) => new(JsonKind.Number) { _number = number };

    public JsonKind Kind { get; }
    public bool IsMissing => Kind == JsonKind.Missing;
    public bool IsNull => Kind == JsonKind.Null;

    /// <summary>Neither missing nor null.</summary>
    public bool Exists => Kind > JsonKind.Null;
    public bool IsObject => Kind == JsonKind.Object;
    public bool IsList => Kind == JsonKind.List;
    public bool IsText => Kind == JsonKind.Text;
    public bool IsNumber => Kind == JsonKind.Number;
    public bool IsFlag => Kind == JsonKind.Flag;

    /// <summary>
    /// The value as a string: the text, a number's digits, "True", "False" or "null"; otherwise empty.
    /// </summary>
    public string Text =>
        Kind switch
        {
            JsonKind.Text => _text!,
            JsonKind.Number => _text ??= _number.ToString(CultureInfo.InvariantCulture),
            JsonKind.Flag => _number != 0 ? "True" : "False",
            JsonKind.Null => "null",
            _ => "",
        };

    /// <summary>A number, or the number that a text holds; else 0.</summary>
    public double Number =>
        Kind switch
        {
            JsonKind.Number => _number,
            JsonKind.Text => double.TryParse(_text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number)
                ? number
                : 0,
            _ => 0,
        };

    /// <summary>The number without its fraction.</summary>
    public int Int => (int)Number;
    public long Long => (long)Number;
    public float Float => (float)Number;

    /// <summary>
    /// A flag; "true" and "false" in any case; any other text that is not empty and every number count as true.
    /// </summary>
    public bool Flag =>
        Kind switch
        {
            JsonKind.Flag => _number != 0,
            JsonKind.Number => true,
            JsonKind.Text => bool.TryParse(_text, out var flag) ? flag : _text!.Length > 0,
            _ => false,
        };

    /// <summary>Entries of a list or members of an object.</summary>
    public int Count => _items?.Count ?? _members?.Count ?? 0;

    /// <summary>Members of an object in insertion order.</summary>
    public IEnumerable<KeyValuePair<string, Json>> Members =>
        _members ?? Enumerable.Empty<KeyValuePair<string, Json>>();
    public IEnumerable<string> Keys => _members?.Keys ?? Enumerable.Empty<string>();

    public Json this[string key]
    {
        get => _members is not null && key is not null && _members.TryGetValue(key, out var value) ? value : Missing;
        set
        {
            if (_members is null)
                throw CannotHold($"member \"{key}\"");
            _members[string.IsNullOrEmpty(key) ? RandomName() : key] = Stored(value);
        }
    }

    public Json this[int index]
    {
        get
        {
            if (index < 0 || index >= Count)
                return Missing;
            return _items is not null ? _items[index] : _members!.GetAt(index).Value;
        }
        set
        {
            if (_items is null)
                throw CannotHold($"entry {index}");
            if (index == _items.Count)
                _items.Add(Stored(value));
            else
                _items[index] = Stored(value);
        }
    }

    public bool Has(string key) => _members?.ContainsKey(key) ?? false;

    /// <summary>The object under the key; created when there is none.</summary>
    public Json ObjectAt(string key) => this[key] is { IsObject: true } found ? found : this[key] = Object();

    /// <summary>The list under the key; created when there is none.</summary>
    public Json ListAt(string key) => this[key] is { IsList: true } found ? found : this[key] = List();

    /// <summary>Appends an entry to a list.</summary>
    public Json Add(Json? value)
    {
        if (_items is null)
            throw CannotHold("an entry");
        _items.Add(Stored(value));
        return this;
    }

    /// <summary>Sets a member and returns the object, for chaining.</summary>
    public Json With(string key, Json? value)
    {
        this[key] = value!;
        return this;
    }

    public void Insert(int index, Json? value)
    {
        if (_items is null)
            throw CannotHold("an entry");
        _items.Insert(index, Stored(value));
    }

    public bool Remove(string key) => _members?.Remove(key) ?? false;

    public bool RemoveAt(int index)
    {
        if (index < 0 || index >= Count)
            return false;
        if (_items is not null)
            _items.RemoveAt(index);
        else
            _members!.RemoveAt(index);
        return true;
    }

    /// <summary>Removes the entry or member that is this node, by reference.</summary>
    public bool Remove(Json value)
    {
        for (var i = 0; i < Count; i++)
        {
            if (ReferenceEquals(this[i], value))
                return RemoveAt(i);
        }

        return false;
    }

    public void Clear()
    {
        _items?.Clear();
        _members?.Clear();
    }

    /// <summary>A deep copy.</summary>
    public Json Copy()
    {
        if (_items is not null)
        {
            var list = List();
            foreach (var item in _items)
                list._items!.Add(item.Copy());
            return list;
        }
        if (_members is not null)
        {
            var copy = Object();
            foreach (var (key, value) in _members)
                copy._members!.Add(key, value.Copy());
            return copy;
        }
        return this;
    }

    /// <summary>Deep equality; the order of members is ignored.</summary>
    public bool SameAs(Json other)
    {
        if (ReferenceEquals(this, other))
            return true;
        if (Kind != other.Kind || Count != other.Count)
            return false;
        if (_items is not null)
            return _items.Zip(other._items!).All(pair => pair.First.SameAs(pair.Second));
        if (_members is not null)
        {
            return _members.All(member =>
                other._members!.TryGetValue(member.Key, out var value) && member.Value.SameAs(value)
            );
        }

        return Kind is JsonKind.Text or JsonKind.Unread ? _text == other._text : _number.Equals(other._number);
    }

    /// <summary>Entries of a list or values of an object.</summary>
    public IEnumerator<Json> GetEnumerator() =>
        _items?.GetEnumerator()
        ?? (IEnumerator<Json>?)_members?.Values.GetEnumerator()
        ?? Enumerable.Empty<Json>().GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    /// <summary>
    /// Like <see cref="Guid.NewGuid"/>, which takes two microseconds: a document of a stranger can have a hundred thousand members
    /// without a name.
    /// </summary>
    private static string RandomName()
    {
        Span<byte> bytes = stackalloc byte[16];
        Random.Shared.NextBytes(bytes);
        return $"{new Guid(bytes)}";
    }

    private static Json Stored(Json? value) => value is null || value.IsMissing ? Null : value;

    private InvalidOperationException CannotHold(string what) =>
        new($"{Kind} cannot hold {what}: open the way with ObjectAt or ListAt");
}
