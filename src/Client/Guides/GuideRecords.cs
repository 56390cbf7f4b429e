namespace project.core.component;

using Kiv;

/// <summary>One step of a guide in the node tree.</summary>
public static class GuideItem
{
    public static readonly FieldList fields = new();
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
}

/// <summary>A whole guide as a record.</summary>
public static class GuideInfo
{
    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "ID");
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Type = fields.String("type", "类型");
    public static readonly Field List = fields.List("list", "列表", GuideItem.fields);
}

public static class GuideData
{
    public const string type = "guide";
    public const string Id = "key";
    public static FieldList fields => GuideInfo.fields;
}
