/*
 * Describes what a player works through for rewards: tasks, achievements and sign-in sequences.
 * Tasks and achievements share one calculation in TaskInfo, which copies target and progress from
 * the first condition and compares them. Sign-in days carry their own complete and receive flags
 * instead, from which their status text and the state of their rewards follow. SignTaskWrap picks
 * the current day out of the list of days.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>A beginner's or daily task. Its first condition is its progress.</summary>
public static class TaskInfo
{
    public const string UI_KEY = "TaskInfo";
    public const string UI_LABEL = "任务信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "Id");
    public static readonly Field Title = fields.String("title", "标题");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Key = fields.String("key", "key");
    /// <summary>
    /// The order matters: only the first condition feeds total, number and receive.
    /// </summary>
    public static readonly Field Require = fields.List("require", "条件", CompareDataRelationTextInfo.fields);
    public static readonly Field Reward = fields.List("reward", "奖励", ShowDataInfo.fields);
    public static readonly Field Show = fields.Boolean("show", "显示");
    public static readonly Field Total = fields.Int("total", "总数").Computed(TotalOf);
    public static readonly Field Number = fields.Int("number", "数量").Computed(NumberOf);
    public static readonly Field Receive = fields.Boolean("receive", "领取").Computed(IsReached);
    public static readonly Field Finish = fields.Boolean("finish", "完成").Ignore();

    /// <summary>
    /// A first condition with number 10 and value 7 gives a total of 10 here and a number of 7 in
    /// NumberOf.
    /// </summary>
    internal static Json TotalOf(Json record) => FirstCondition(record)[DataRelationInfo.Number].Int;

    internal static Json NumberOf(Json record) => FirstCondition(record)[DataRelationInfo.Value].Int;

    /// <summary>
    /// Reads the computed number and total, not the condition itself. With 7 of 10 the result is
    /// false, with 10 of 10 it is true, and a shown task with a total of 0 counts as reached at
    /// once. A hidden one is never reached, whatever its numbers.
    /// </summary>
    internal static Json IsReached(Json record) => record[Show].Flag && record[Number].Int >= record[Total].Int;

    /// <summary>
    /// Guards both readers: while the record is hidden its conditions are not touched, and they get
    /// the missing value instead.
    /// </summary>
    private static Json FirstCondition(Json record) => record[Show].Flag ? record[Require][0] : Json.Missing;
}

/// <summary>An achievement. Its first condition is its progress.</summary>
public static class AchievementInfo
{
    public const string UI_KEY = "AchievementInfo";
    public const string UI_LABEL = "成就数据结构";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Define = fields.String("define", "分组");
    public static readonly Field Type = fields.String("type", "类型");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Icon = fields.String("icon", "图标");
    public static readonly Field Score = fields.Int("score", "积分");
    public static readonly Field Sort = fields.Int("sort", "排序");
    public static readonly Field Level = fields.Int("level", "等级");
    public static readonly Field Show = fields.Boolean("show", "显示");
    public static readonly Field Require = fields.List("require", "条件", CompareDataRelationTextInfo.fields);
    public static readonly Field Reward = fields.List("reward", "奖励", ShowDataInfo.fields);
    /// <summary>
    /// These three methods read an achievement through the fields of TaskInfo, so show, require,
    /// number and total must keep the same keys in both schemas.
    /// </summary>
    public static readonly Field Total = fields.Int("total", "总数").Computed(TaskInfo.TotalOf);
    public static readonly Field Number = fields.Int("number", "数量").Computed(TaskInfo.NumberOf);
    public static readonly Field Receive = fields.Boolean("receive", "可领取").Computed(TaskInfo.IsReached);
    public static readonly Field Finish = fields.Boolean("finish", "已领取").Ignore();
}

/// <summary>One day of a sign-in sequence.</summary>
public static class SignTaskInfo
{
    public const string UI_KEY = "SignTaskInfo";
    public const string UI_LABEL = "签到任务信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "Id");
    public static readonly Field Day = fields.Int("day", "天");
    public static readonly Field Complete = fields.Boolean("complete", "是否完成");
    public static readonly Field Receive = fields.Boolean("receive", "是否领取");
    /// <summary>
    /// Once the rewards are parsed, each gets the receive flag of its day, which replaces a flag
    /// the reward brought along. The reward list has no say in whether it was collected.
    /// </summary>
    public static readonly Field RewardInfo = fields
        .List("reward", "奖励", ShowDataInfo.fields)
        .After((day, rewards) => ShowDataInfo.Handle(rewards, day[Receive].Flag));
    public static readonly Field Status = fields.String("status", "状态").Computed(StatusOf);

    /// <summary>
    /// Completed and received days show as signed, completed ones alone as ready to collect. Any
    /// other pair, including received but not completed, shows the day number: day 3 gives "第3天".
    /// </summary>
    private static Json StatusOf(Json day) =>
        (day[Complete].Flag, day[Receive].Flag) switch
        {
            (true, true) => "已签到",
            (true, false) => "可领取",
            _ => $"第{day[Day].Int}天",
        };
}

/// <summary>A sign-in sequence.</summary>
public static class SignTaskWrap
{
    public const string UI_KEY = "SignTaskWrap";
    public const string UI_LABEL = "签到任务结构";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "签到id");
    /// <summary>
    /// Must be in day order, because current goes by position and not by the day number. With the
    /// first two of three days completed, current is the second; with none completed, it is the
    /// first.
    /// </summary>
    public static readonly Field List = fields.List("list", "列表", SignTaskInfo.fields);
    public static readonly Field Day = fields.Int("day", "连续天数");

    /// <summary>The last completed day, or the first day.</summary>
    public static readonly Field Current = fields
        .Struct("current", "当前日期", SignTaskInfo.fields)
        .Computed(record => record[List].LastOrDefault(day => day[SignTaskInfo.Complete].Flag, record[List][0]));
}
