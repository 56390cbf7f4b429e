namespace Hexmarch.Engine.Documents;

using System.Reflection;

/// <summary>
/// A value of a view model as one element reads it. It is rented from an <see cref="ObjectProvider"/> and returned to
/// it.
/// </summary>
public sealed class Bound<T>
{
    private readonly IObservableValue? _source;
    private readonly object? _constant;

    internal Bound(object? source)
    {
        _source = source as IObservableValue;
        _constant = source;
    }

    /// <summary>The value now; a number shows as text where text is wanted.</summary>
    public T? Value =>
        (_source is null ? _constant : _source.Value) switch
        {
            T value => value,
            null => default,
            var other when typeof(T) == typeof(string) => (T)(object)FormattableString.Invariant($"{other}"),
            var other => throw new InvalidCastException(
                $"{other.GetType().Name} is bound where {typeof(T).Name} is expected"
            ),
        };

    public event Action<T?>? Changed;

    internal void Listen() => _source?.Changed += Tell;

    internal void Forget() => _source?.Changed -= Tell;

    private void Tell() => Changed?.Invoke(Value);
}

/// <summary>Finds what a path means in a view model: "Title", or "Player.Name" for something inside.</summary>
public sealed class ObjectProvider
{
    private static readonly Dictionary<(Type, string), Func<object, object?>?> _readers = [];

    /// <summary>
    /// Resolves the path and observes its value until it is returned. An invalid path is logged and gives null.
    /// </summary>
    public Bound<T>? Rent<T>(object context, string path)
    {
        if (!TryFind(context, path, out var found))
            return null;
        var bound = new Bound<T>(found);
        bound.Listen();
        return bound;
    }

    public void Return<T>(ref Bound<T>? bound)
    {
        bound?.Forget();
        bound = null;
    }

    /// <summary>Calls back with the value at once and whenever it changes; does nothing without a path.</summary>
    public Bound<T>? Follow<T>(object context, string path, Action<T?> show)
    {
        if (string.IsNullOrWhiteSpace(path) || Rent<T>(context, path) is not { } bound)
            return null;
        bound.Changed += show;
        show(bound.Value);
        return bound;
    }

    /// <summary>A constant member of the view model, such as a command.</summary>
    public T? Find<T>(object context, string path)
        where T : class =>
        !string.IsNullOrWhiteSpace(path) && TryFind(context, path, out var found) ? found as T : null;

    private static bool TryFind(object context, string path, out object? found)
    {
        found = context;
        foreach (var name in path.Split('.'))
        {
            if (found is IObservableValue observable)
                found = observable.Value;
            if (found is null)
                return true;
            if (Reader(found.GetType(), name) is not { } read)
            {
                var known = found.GetType().GetProperties().Select(property => property.Name);
                PlatformLog.Error(
                    $"the view model {found.GetType().Name} has no \"{name}\"{Spelling.Hint(name, known)}"
                );
                return false;
            }
            found = read(found);
        }
        return true;
    }

    private static Func<object, object?>? Reader(Type type, string name)
    {
        if (_readers.TryGetValue((type, name), out var known))
            return known;
        const BindingFlags any = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;
        return _readers[(type, name)] =
            type.GetProperty(name, any) is { } property ? property.GetValue
            : type.GetField(name, any) is { } field ? field.GetValue
            : null;
    }
}
