namespace Kiv;

using Hexmarch;

/// <summary>
/// One field of a record schema. Field i describes element i of the positional form and the entry <see cref="key"/> of
/// the record. A field converts to its key, so it also serves as the key's constant: <c>user[UserInfo.Level]</c>.
/// <para>The functions of a field get the record under construction, which holds only the fields before this one.</para>
/// </summary>
public sealed partial class Field
{
    public string key = "";

    /// <summary>A name for people, listed by <see cref="RefData"/>. Players never see it.</summary>
    public string label = "";
    public FieldType type;

    /// <summary>The schema of a nested record, or of the elements of a list or map that has no <see cref="parse"/>.</summary>
    public IReadOnlyList<Field>? fields;

    /// <summary>Reads one element of a list or map.</summary>
    public Func<object?, Json>? parse;

    /// <summary>Parsing writes the raw element to the error log.</summary>
    public bool debug;

    // A schema may carry these two. No operation reads them.
    public bool isInt;
    public string refererType = "";

    // The modifiers in Field.Modifiers.cs set and explain these.
    public int? element;
    public bool isIgnore;
    public bool isReferer;
    public bool isRefererList;
    public bool isRelation;
    public bool isDefault;
    public bool allowNull;
    public bool needRefresh;
    public bool setRelation;

    /// <summary>The reference table or relation type; with <see cref="sourceType"/>, the key of the field that names it.</summary>
    public string dataType = "";
    public bool sourceType;

    /// <summary>The key to look up; with <see cref="sourceKey"/>, the key of the field that holds it.</summary>
    public string dataKey = "";
    public bool sourceKey;

    public Json defaultValue = Json.Null;
    public Json mock = Json.Null;
    public Func<Json, Json>? fix;
    public Func<Json, bool>? check;
    public Func<Json, Json>? handle;
    public Action<Json, Json>? after;

    // The answers of these two are written into this shared field, so records are parsed on the main thread only.
    public Func<Json, FieldType>? custormType;
    public Func<Json, IReadOnlyList<Field>?>? custormFields;

    public bool isCustorm => handle is not null;
    public bool isExtend => check is not null;
    public bool isFix => fix is not null;

    /// <summary>The value does not come from the field's element, so compacting leaves the element null.</summary>
    internal bool IsDerived => isIgnore || isReferer || isRefererList || isRelation || isCustorm || isDefault;

    public static implicit operator string(Field field) => field.key;

    public override string ToString() => key;

    /// <summary>Reads the field's element.</summary>
    /// <exception cref="ConversionException">The element does not fit the field's type.</exception>
    public Json Value(object? value) =>
        type switch
        {
            FieldType.String => String(value),
            FieldType.Int => Int(value),
            FieldType.BigInt => BigInt(value),
            FieldType.Byte => Byte(value),
            FieldType.Float => Float(value),
            FieldType.Boolean => Boolean(value),
            FieldType.Struct => Define.Parse(fields, value),
            FieldType.List => ParseList(value),
            FieldType.Map => Define.Map(value, Parse),
            FieldType.MapList => Define.Map(value, ParseList),
            FieldType.ListList => Define.List(value, ParseList),
            FieldType.Vector2 => Vector2(value),
            FieldType.Times => Times(value),
            FieldType.Timestamp => Timestamp(value),
            _ => Json.Null,
        };

    /// <summary>Reads one element of a list or map.</summary>
    public Json Parse(object? value) => parse is null ? Define.Parse(fields, value) : parse(value);

    /// <summary>The field's value in a sample record.</summary>
    public Json Mock()
    {
        if (mock.Flag)
            return mock;

        return type switch
        {
            FieldType.String => "123",
            FieldType.Int or FieldType.BigInt or FieldType.Byte => 0,
            FieldType.Float => 0.1f,
            FieldType.Boolean => true,
            FieldType.Struct => Define.Mock(fields ?? []),
            FieldType.List => Json.List(),
            FieldType.Map => Json.Object(),
            FieldType.Vector2 => "1,1",
            _ => Json.Null,
        };
    }

    private Json ParseList(object? value) => Define.List(value, Parse);
}
