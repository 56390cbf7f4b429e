/*
 * Describes the areas, points and items of a map as static field lists, which hold no logic of
 * their own. The four area classes are independent and repeat their common entries, such as id,
 * name and color, so a change to one does not reach the others. The point classes come in two
 * forms, with the position as a text or as a vector, and MapNoInfo nests the vector form for its
 * buildings. Each list stands above its entries because static initializers run in textual order.
 */
namespace project.game.define;

using Kiv;

/// <summary>An area that yields a resource.</summary>
public static class ResourceArea
{
    /// <summary>
    /// The text differs from the class name, as it does for the other areas, so a search for one
    /// does not find every use of the other.
    /// </summary>
    public const string UI_KEY = "ResourceAreaInfo";
    public const string UI_LABEL = "资源区域信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    /// <summary>
    /// A resource is named by a text key, where MonsterArea and BuildArea refer to a template by
    /// number.
    /// </summary>
    public static readonly Field Key = fields.String("key", "资源key");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Color = fields.String("color", "颜色");
    public static readonly Field Range = fields.Int("range", "范围");
    public static readonly Field Number = fields.Int("number", "数量");
    public static readonly Field Level = fields.Int("level", "等级");
}

/// <summary>An area that spawns monsters.</summary>
public static class MonsterArea
{
    public const string UI_KEY = "MonsterAreaInfo";
    public const string UI_LABEL = "怪物区域信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    /// <summary>
    /// The number of the monster template, separate from id, which numbers the area itself.
    /// </summary>
    public static readonly Field Template = fields.Int("template", "怪物模版");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Color = fields.String("color", "颜色");
    public static readonly Field Range = fields.Int("range", "范围");
    public static readonly Field Number = fields.Int("number", "数量");
    public static readonly Field Level = fields.Int("level", "等级");
}

/// <summary>An area that holds a building.</summary>
public static class BuildArea
{
    public const string UI_KEY = "BuildAreaInfo";
    public const string UI_LABEL = "建筑区域信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Template = fields.Int("template", "建筑模版");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Color = fields.String("color", "颜色");
}

/// <summary>An area that blocks the way.</summary>
public static class RoadblockArea
{
    public const string UI_KEY = "RoadblockAreaInfo";
    public const string UI_LABEL = "障碍";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    /// <summary>
    /// A roadblock carries a type number in place of the template number that a building area has.
    /// </summary>
    public static readonly Field Type = fields.Int("type", "类型");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Color = fields.String("color", "颜色");
}

/// <summary>A numbered point of a map, as a text.</summary>
public static class DefinePosition
{
    public const string UI_KEY = "DefinePositionInfo";
    public const string UI_LABEL = "全地图地图的点信息";

    public static readonly FieldList fields = new();
    /// <summary>
    /// The position is a plain text here, so it can't be read in the way of KeyPosition.Position,
    /// which is a vector.
    /// </summary>
    public static readonly Field Position = fields.String("position", "坐标");
    public static readonly Field Key = fields.Int("key", "索引");
}

/// <summary>A point of a map and the id of what belongs there.</summary>
public static class KeyPosition
{
    public const string UI_KEY = "KeyPositionInfo";
    public const string UI_LABEL = "全地图地图的点信息";

    public static readonly FieldList fields = new();
    public static readonly Field Position = fields.Vector2("position", "坐标");
    /// <summary>
    /// The id of the thing that belongs at the point, whereas the key of DefinePosition is an
    /// index.
    /// </summary>
    public static readonly Field Key = fields.Int("key", "对应id");
}

/// <summary>The building points of a map instance.</summary>
public static class MapNoInfo
{
    public const string UI_KEY = "MapNoInfo";
    public const string UI_LABEL = "全地图地图信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "id");
    /// <summary>
    /// The key is written with an underscore, unlike its neighbours, and must keep that spelling to
    /// match the data. Each element has the shape of KeyPosition.
    /// </summary>
    public static readonly Field BuildPositions = fields.List("build_positions", "建筑点", KeyPosition.fields);
}

/// <summary>A thing on a map, by id and data type.</summary>
public static class MapItem
{
    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "id");
    public static readonly Field DataType = fields.Byte("dataType", "类型");
    /// <summary>
    /// A text, although MapNode declares an entry with the same key as a struct; the two records
    /// can't share a reader for it.
    /// </summary>
    public static readonly Field DataInfo = fields.String("dataInfo", "信息");
}
