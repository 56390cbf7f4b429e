/*
 * Describes a commander's order as a table of typed fields, and the notice that reports a change
 * to such an order. Plain fields hold what was received; computed ones are derived from the same
 * record and from the signed-in player. Object goes the other way and turns a record into a
 * positional argument array, so the order of its elements is part of the contract with the server.
 * The deadline text is built in two steps, from StartTime and SustainTime to EndTime, and from
 * there to DeadlineText.
 */
namespace project.game.define;

using global::Core;
using Hexmarch;
using Kiv;

/// <summary>An order of a legion's commander.</summary>
public static class LegionCommandInfo
{
    public const string UI_KEY = "LegionCommandInfo";
    public const string UI_LABEL = "军团命令信息";

    /// <summary>
    /// Has to stay above the fields: C# runs static initialisers in textual order, and each Field
    /// below is made by a call on this list.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Type = fields.Int("type", "命令类型");
    public static readonly Field StartTime = fields.Times("startTime", "开始时间");
    public static readonly Field SustainTime = fields.Int("sustainTime", "持续时间");
    public static readonly Field Position = fields.Vector2("position", "坐标");
    public static readonly Field Title = fields.String("title", "标题");
    public static readonly Field Description = fields.String("description", "描述");
    public static readonly Field TargetNumber = fields.Int("targetNumber", "目标数");
    public static readonly Field ResponseMap = fields.Map("responseMap", "响应", Field.String);
    public static readonly Field MasterId = fields.Int("masterId", "发送者id");
    public static readonly Field ResponseNumber = fields.Map("responoseNumber", "回复数", Field.Int);
    public static readonly Field Response = fields.Int("response", "回复");
    public static readonly Field UserIds = fields.List("userIds", "用户列表,").Ignore();
    /// <summary>
    /// False until somebody has signed in, because HasShowId first checks that the user record
    /// exists. The sender's id is compared with the player's show id, not with the user id.
    /// </summary>
    public static readonly Field IsMaster = fields
        .Boolean("isMaster", "是发送者")
        .Computed(record => SignedInUser.HasShowId(record[MasterId]));
    public static readonly Field Ok = fields.Boolean("ok", "收到").Computed(record => record[Response].Int > 0);
    public static readonly Field Edit = fields.Boolean("edit", "编辑").Ignore();
    public static readonly Field Confirm = fields.Boolean("confirm", "确认").Ignore();
    /// <summary>
    /// A start of 1000 and a duration of 600 give 1600. Both numbers, and the clock in
    /// DeadlineText, must be in the same unit.
    /// </summary>
    public static readonly Field EndTime = fields
        .Int("endTime", "结束时间")
        .Computed(record => record[StartTime].Int + record[SustainTime].Int);
    public static readonly Field Text = fields.Boolean("text", "文本").Computed(DeadlineText);

    /// <summary>The parameters with which the order is sent to the server.</summary>
    public static object?[] Object(Json record) =>
        [
            record[Type].Int,
            record[Position].Flag ? SerializeByte.String2Byte(record[Position].Text) : Array.Empty<byte>(),
            record[SustainTime].Int,
            record[UserIds].Select(id => id.Int).ToArray(),
            record[Title].Text,
            record[Description].Text,
            0,
            new Dictionary<string, string>(),
        ];

    private static Json DeadlineText(Json order)
    {
        // Must come before the comparison: with a duration of 0, EndTime equals StartTime, and an
        // unlimited order would read as expired once it had started.
        if (order[SustainTime].Int == 0)
            return "不限时";

        // The comparison is strict, so an order that ends at 1600 is still open at 1600 and
        // expired at 1601. An open order gets an empty text.
        return DateTools.GetNowTime() > order[EndTime].Int ? "已过期" : "";
    }
}

/// <summary>Tells that an order was added (1), changed (2) or deleted (3).</summary>
public static class LegionCommandNotice
{
    public const string UI_KEY = "LegionCommandNotice";
    public const string UI_LABEL = "军团命令通知";

    public static readonly FieldList fields = new();
    public static readonly Field Status = fields.Int("status", "状态：1:添加，2修改，3删除");
    public static readonly Field Response = fields.Int("response", "回复");
    /// <summary>
    /// Reuses the order's own field list, so a field added to LegionCommandInfo becomes part of the
    /// notice too.
    /// </summary>
    public static readonly Field Info = fields.Struct("info", "info", LegionCommandInfo.fields);
}
