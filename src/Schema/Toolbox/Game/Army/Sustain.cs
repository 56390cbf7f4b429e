/*
 * Describes the lasting states of a unit, such as fighting, training or being repaired, and the
 * terms of a change like repair or training. A state is a number with a text derived from it. The
 * unit schemas call ReplaceIdle after parsing a status, to put a state that follows from the
 * unit's own record in place of idle.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;

/// <summary>A lasting state of a unit.</summary>
public static class Sustain
{
    public const string UI_KEY = "SustainInfo";
    public const string UI_LABEL = "持久化状态";

    /// <summary>
    /// These three states are named because code tests or sets them; the other numbers appear just
    /// in TextOf.
    /// </summary>
    internal const int Idle = 0;
    internal const int Preparing = 5;
    internal const int Broken = 99;

    public static readonly FieldList fields = new();
    public static readonly Field Type = fields.Byte("type", "类型");
    public static readonly Field Params = fields.List("params", "参数");
    public static readonly Field Start = fields.Timestamp("start", "开始");
    public static readonly Field Time = fields.Timestamp("time", "时间");
    public static readonly Field CanBreak = fields.Boolean("canBreak", "可打断");
    public static readonly Field Schedule = fields.String("schedule", "计划任务");
    /// <summary>
    /// Derived from Type, so code that changes the type of a parsed status must also set the text,
    /// as ReplaceIdle does.
    /// </summary>
    public static readonly Field Text = fields.String("text", "文字").Computed(record => TextOf(record[Type].Int));

    /// <summary>Gives an idle unit a state that the server does not send but that follows from its record.</summary>
    internal static void ReplaceIdle(Json status, int state)
    {
        // Leaves a missing status alone and never overrides a state the server did send: a unit of
        // type 4 stays under repair even if it also has no health.
        if (status.IsObject && status[Type].Int == Idle)
        {
            // Type and text change together. With the type alone, a text computed earlier for
            // idle, which is empty, would remain beside the new state.
            status[Type] = state;
            status[Text] = TextOf(state);
        }
    }

    /// <summary>
    /// States 4 and 7 share one text, so the text cannot be turned back into a number. Idle and
    /// unknown numbers give an empty text.
    /// </summary>
    private static string TextOf(int state) =>
        state switch
        {
            1 => "作战中",
            2 => "训练中",
            3 => "托管中",
            4 or 7 => "修理中",
            Preparing => "准备中",
            6 => "锁定中",
            8 => "已损毁",
            9 => "驻守中",
            Broken => "待修理",
            _ => "",
        };
}

/// <summary>The short form of a lasting state.</summary>
public static class SustainSingle
{
    /// <summary>
    /// Shares its key and label with Sustain, although it has fewer fields: no break flag, schedule
    /// or text.
    /// </summary>
    public const string UI_KEY = "SustainInfo";
    public const string UI_LABEL = "持久化状态";

    public static readonly FieldList fields = new();
    public static readonly Field Type = fields.Byte("type", "类型");
    public static readonly Field Params = fields.List("params", "参数").Ignore();
    public static readonly Field Start = fields.Timestamp("start", "开始");
    public static readonly Field Time = fields.Timestamp("time", "时间");
}

/// <summary>The time, yield and cost of a repair or a training.</summary>
public static class ChangeStatus
{
    public const string UI_KEY = "ChangeStatusInfo";
    public const string UI_LABEL = "变更状态信息";

    public static readonly FieldList fields = new();
    public static readonly Field Time = fields.Int("time", "时间");
    public static readonly Field Value = fields.Int("value", "值");
    /// <summary>
    /// UserUnitDetailInfo decides whether a repair or a training can be paid from the first entry
    /// of this list, so the order of the costs matters.
    /// </summary>
    public static readonly Field Consume = fields.List("consume", "消耗", DataRelationReachInfo.fields);
    public static readonly Field ChangeTime = fields.Int("changeTime", "调整时间比");
    public static readonly Field ChangeValue = fields.Int("changeValue", "调整获取值比");
    public static readonly Field ChangeConsume = fields.Int("changeConsume", "调整消耗比");
    public static readonly Field SpeedConsume = fields.List(
        "speedConsume",
        "加速消耗信息",
        DataRelationReachInfo.fields
    );
}
