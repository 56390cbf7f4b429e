/*
 * Describes short notices about a running game: counters, texts, events, marked cells and ready
 * players. The shapes are independent flat records that nest nothing and compute nothing, so each
 * can change without touching the others. The player's counters and a group's counters differ only
 * in the group entry. Each list is declared before its entries because static initializers run in
 * textual order.
 */
namespace project.game.define;

using Kiv;

/// <summary>The new value of one of the player's counters.</summary>
public static class MapSelfInfo
{
    public const string UI_KEY = "MapSelfInfo";
    public const string UI_LABEL = "地图个人进度信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "关系组id");
    /// <summary>
    /// Labelled as the latest value, so it replaces the old count and is not an amount to add: 5
    /// followed by 7 means 7, not 12.
    /// </summary>
    public static readonly Field Value = fields.Int("value", "最新值");
}

/// <summary>The new value of one of a group's counters.</summary>
public static class MapProcessInfo
{
    public const string UI_KEY = "MapProcessInfo";
    public const string UI_LABEL = "地图进度信息";

    public static readonly FieldList fields = new();
    /// <summary>
    /// Needed together with id to tell counters apart, since two groups can report the same id.
    /// </summary>
    public static readonly Field Group = fields.Int("group", "分组");
    public static readonly Field Id = fields.Int("id", "关系组id");
    public static readonly Field Value = fields.Int("value", "最新值");
}

/// <summary>A text that the server shows.</summary>
public static class MapTextInfo
{
    public const string UI_KEY = "MapTextInfo";
    public const string UI_LABEL = "地图文字信息";

    public static readonly FieldList fields = new();
    public static readonly Field Text = fields.String("text", "文字");
    /// <summary>
    /// A text, whereas the type of MapTargetInfo is a number.
    /// </summary>
    public static readonly Field Type = fields.String("type", "类型");
}

/// <summary>Something that happened at a cell.</summary>
public static class MapEventInfo
{
    public const string UI_KEY = "MapEventInfo";
    public const string UI_LABEL = "地图消息信息";

    public static readonly FieldList fields = new();
    public static readonly Field Text = fields.String("text", "文字");
    public static readonly Field Position = fields.Vector2("position", "坐标");
    /// <summary>
    /// One text for the event's parameter; its form is not described by this list.
    /// </summary>
    public static readonly Field Param = fields.String("param", "参数");
}

/// <summary>A cell that a player has marked.</summary>
public static class MapTargetInfo
{
    public const string UI_KEY = "MapTargetInfo";
    /// <summary>
    /// The label is the same as that of MapEventInfo, so only the key tells the two apart.
    /// </summary>
    public const string UI_LABEL = "地图消息信息";

    public static readonly FieldList fields = new();
    public static readonly Field UserId = fields.String("userId", "用户");
    public static readonly Field Position = fields.Vector2("position", "坐标");
    public static readonly Field Type = fields.Int("type", "类型");
}

/// <summary>A player who is ready.</summary>
public static class MapReadyInfo
{
    public const string UI_KEY = "MapReadyInfo";
    public const string UI_LABEL = "地图准备信息";

    public static readonly FieldList fields = new();
    /// <summary>
    /// The record has no flag: it names the player, and its arrival is itself the news.
    /// </summary>
    public static readonly Field UserId = fields.String("userId", "用户");
}
