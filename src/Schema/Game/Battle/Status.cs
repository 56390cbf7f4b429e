/*
 * Describes the live status of a running match: the local player's summary, the lines of the
 * ranking, number changes at a cell, and kill or capture messages. The four classes do not refer
 * to one another; each sets up its own field list, whose fields serve as keys into records. None
 * of the fields is computed or looked up in a table here, so the code that builds a record has to
 * supply the values and keep related ones in step.
 */
namespace project.game.define;

using Kiv;

/// <summary>The local player's summary in a running match.</summary>
public static class SelfInfo
{
    public const string UI_KEY = "SelfInfo";
    public const string UI_LABEL = "自身信息";
    public const string Siege = "Siege";
    public const string Aerial = "Aerial";
    public const string Blockade = "Blockade";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "ID");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Sort = fields.Int("sort", "排行");
    public static readonly Field Build = fields.Int("build", "建筑数");
    public static readonly Field Score = fields.Int("score", "分数");
    public static readonly Field Level = fields.Int("level", "等级");
    public static readonly Field Exp = fields.Int("exp", "经验");
    /// <summary>
    /// Stored on its own and not derived from Exp, so a change of Exp needs a new ratio with it.
    /// </summary>
    public static readonly Field ExpRatio = fields.Float("expRatio", "经验比例");
    public static readonly Field Gold = fields.Int("gold", "金币");
    public static readonly Field HeroNumber = fields.Int("heroNumber", "英雄数量");
    public static readonly Field AllHeroNumber = fields.Int("allHeroNumber", "所有英雄数量");
    /// <summary>
    /// Its values are declared as whole numbers, but the list of keys is left open: a new machine
    /// type needs no new field.
    /// </summary>
    public static readonly Field MachineTypeMap = fields.Map("machineTypeMap", "器械类型", Field.Int);
    public static readonly Field Position = fields.Vector2("position", "坐标");
}

/// <summary>A line of a match's ranking.</summary>
public static class SortInfo
{
    public const string UI_KEY = "SortInfo";
    public const string UI_LABEL = "排行信息";
    /// <summary>
    /// A bare key without a field in the list below, so no type is declared for it here.
    /// </summary>
    public const string Nationality = "nationality";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "ID");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Sort = fields.Int("sort", "排行");
    public static readonly Field Build = fields.Int("build", "建筑数");
    public static readonly Field Score = fields.Int("score", "分数");
}

/// <summary>A change of one of the local player's numbers, shown at a cell.</summary>
public static class ChangeMessageInfo
{
    public const string UI_KEY = "ChangeMessageInfo";
    public const string UI_LABEL = "变更消息";

    public static readonly FieldList fields = new();
    public static readonly Field Type = fields.String("type", "类型");
    /// <summary>
    /// Declared as text, so it has to be read as a number before any arithmetic.
    /// </summary>
    public static readonly Field Value = fields.String("value", "值");
    public static readonly Field Position = fields.Vector2("position", "坐标");
}

/// <summary>A kill or capture, with the names and colours of both sides.</summary>
public static class EventMessageInfo
{
    public const string UI_KEY = "EventMessageInfo";
    public const string UI_LABEL = "事件消息";

    public static readonly FieldList fields = new();
    public static readonly Field Origin = fields.String("origin", "源");
    /// <summary>
    /// Carried in the message itself, as are the names, so a message can be shown without looking
    /// up either side.
    /// </summary>
    public static readonly Field OriginColor = fields.String("originColor", "源颜色");
    public static readonly Field Target = fields.String("target", "目标");
    public static readonly Field TargetColor = fields.String("targetColor", "目标颜色");
    public static readonly Field Type = fields.String("type", "类型");
}
