/*
 * Declares the record layouts of the map editor: maps kept on the device, palette entries, placed
 * elements and map tags. Each class creates an empty list in fields and then registers its members
 * on it; a registering call takes the record key and a display label and returns the Field by
 * which a record is indexed. C# runs static initialisers from top to bottom, so fields has to stay
 * above the members that call it. Records are addressed by the string keys, so a key is part of
 * the data while the C# name is not.
 */
namespace project.game.define;

using Kiv;

/// <summary>A map that is kept on this device.</summary>
public static class LocalMapInfo
{
    public const string UI_KEY = "LocalMapInfo";
    public const string UI_LABEL = "本地地图信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "ID");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Type = fields.String("type", "类型");
    /// <summary>
    /// The record key is "classes", not the member's name, so data written by hand or read by text
    /// must use that key.
    /// </summary>
    public static readonly Field Category = fields.String("classes", "分类");
    public static readonly Field Success = fields.Boolean("success", "完成");
    public static readonly Field Check = fields.Boolean("check", "检查");
    /// <summary>
    /// No field list is passed, so the layout of the contents is not declared here.
    /// </summary>
    public static readonly Field Data = fields.Struct("data", "数据");
    public static readonly Field No = fields.String("no", "编号");
    public static readonly Field Tags = fields.List("tags", "标签", Field.Int);
}

/// <summary>A row of the element table: an entry of the editor's palettes.</summary>
public static class ElementInfo
{
    public const string UI_KEY = "ElementInfo";
    public const string UI_LABEL = "元素信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "ID");
    public static readonly Field Key = fields.String("key", "KEY");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Type = fields.String("type", "类型");
    public static readonly Field DataType = fields.String("dataType", "数据类型").Ignore();
    public static readonly Field DataId = fields.String("dataId", "数据id").Ignore();
    public static readonly Field Feature = fields.String("feature", "功能").Ignore();
    public static readonly Field Show = fields.Boolean("show", "显示");
}

/// <summary>An element that is placed on a map.</summary>
public static class ElementDetail
{
    public const string UI_KEY = "ElementDetail";
    public const string UI_LABEL = "元素详情";
    /// <summary>
    /// A bare key, not a Field: it is not registered in fields, so code that walks that list does
    /// not meet it.
    /// </summary>
    public const string Info = "info";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "ID");
    public static readonly Field Offset = fields.String("offset", "坐标");
    /// <summary>
    /// The keys are open and the values are text, so a number kept here has to be parsed by its
    /// reader.
    /// </summary>
    public static readonly Field Detail = fields.Map("detail", "详情", Field.String);
}

/// <summary>A tag by which players describe their maps.</summary>
public static class MapTagInfo
{
    public const string UI_KEY = "MapTagInfo";
    public const string UI_LABEL = "地图标签信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "ID");
    public static readonly Field Label = fields.String("label", "名称");
    public static readonly Field Show = fields.Boolean("show", "显示");
    public static readonly Field Select = fields.Boolean("select", "选择");
}
