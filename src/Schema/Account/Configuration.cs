namespace project.core.define;

using Hexmarch;
using Kiv;

/// <summary>The configuration table as one record. It is empty until the game installs its schemas.</summary>
public static class ConfigInfo
{
    public const string UI_KEY = "ConfigInfo";
    public const string UI_LABEL = "配置信息";

    public static FieldList fields = new();
    public static Func<string, FieldList> GetFieldsFunc = _ => new();

    /// <summary>The schema of the row with that key.</summary>
    public static FieldList GetFields(string key) => GetFieldsFunc(key);
}

/// <summary>The kinds of rows in the configuration table. Each is a key and a list.</summary>
public static class ConfigItemInfo
{
    public const string Key = "key";
    public const string Value = "value";

    /// <summary>The experience at which each level is reached.</summary>
    public static readonly FieldList XPFields = RowOf(parse: Field.Int);

    /// <summary>The cost of each level.</summary>
    public static readonly FieldList LevelConsumeFields = RowOf(LevelConsume.fields);

    /// <summary>A single cost.</summary>
    public static readonly FieldList ConsumeFields = RowOf(DataRelationReachInfo.fields);

    private static FieldList RowOf(FieldList? elements = null, Func<object?, Json>? parse = null)
    {
        var row = new FieldList();
        row.String(Key, "Key");
        row.List(Value, "Value", elements).parse = parse;
        return row;
    }
}

/// <summary>The cost of one level.</summary>
public static class LevelConsume
{
    public const string UI_KEY = "LevelConsume";
    public const string UI_LABEL = "等级消耗";

    public static readonly FieldList fields = new();
    public static readonly Field Level = fields.String("level", "等级");
    public static readonly Field Consume = fields.List("consume", "消耗", DataRelationReachInfo.fields);
}
