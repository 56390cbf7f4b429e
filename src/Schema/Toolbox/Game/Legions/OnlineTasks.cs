/*
 * Describes tasks that many players work on together, with their progress, head count, rewards and
 * optional place on the map. OnlineTaskInfo is the core record; the two detail tables wrap it with
 * a list of contributions, by member for a legion's task and by legion for a force's task.
 * Templates and progress reports are separate, smaller tables that share the task's id and type
 * keys but not its field list.
 */
namespace project.game.define;

using Kiv;
using project.core.define;

/// <summary>A task that the server runs for a legion or a force.</summary>
public static class OnlineTaskInfo
{
    /// <summary>
    /// Differs from the class name, so a lookup by UI key has to use TaskInfo.
    /// </summary>
    public const string UI_KEY = "TaskInfo";
    public const string UI_LABEL = "任务信息";

    /// <summary>The only type of task that has a target.</summary>
    private const int AtCell = 0;

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "Id");
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Title = fields.String("title", "标题");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Type = fields.Int("type", "类型");
    public static readonly Field Num = fields.Int("num", "完成数");
    public static readonly Field Total = fields.Int("total", "任务总数");
    public static readonly Field Current = fields.Int("current", "当前人数");
    public static readonly Field People = fields.Int("people", "任务总人数");
    public static readonly Field CompleteText = fields.String("completeText", "完成文字");
    public static readonly Field UnCompleteText = fields.String("uncompleteText", "未完成文字");
    /// <summary>
    /// Received as it is and not worked out from Num and Total, so the three can change
    /// independently.
    /// </summary>
    public static readonly Field Complete = fields.Boolean("complete", "是否完成");
    /// <summary>
    /// The key is reward, without the Info of the member's name. Each entry is a ShowDataInfo row,
    /// as in LegionMessage.Receive.
    /// </summary>
    public static readonly Field RewardInfo = fields.List("reward", "奖励", ShowDataInfo.fields);
    public static readonly Field EndTime = fields.Int("endTime", "结束时间");
    /// <summary>
    /// The type of this value depends on the task: with type 0 it is read as a coordinate, with
    /// another type, such as 2, it gets FieldType.None. Type must therefore be known before the
    /// target is read.
    /// </summary>
    public static readonly Field Target = fields
        .String("target", "目标")
        .TypeFrom(task => task[Type].Int == AtCell ? FieldType.Vector2 : FieldType.None);
    public static readonly Field Assist = fields.Struct("assist", "辅助系统", UnitNode.fields).Ignore();
    public static readonly Field MapKey = fields.String("mapKey", "地图查询key");
    public static readonly Field Status = fields.Boolean("status", "显示");
    public static readonly Field Sort = fields.Int("sort", "排序");
    /// <summary>
    /// Tests for equality: 4 of 5 people is not full, 5 of 5 is.
    /// </summary>
    public static readonly Field Full = fields
        .Boolean("full", "是否满员")
        .Computed(record => record[Current].Int == record[People].Int);
    /// <summary>
    /// Joins the finished and the total count into one text with a comma and no space, so 3 of 10
    /// becomes "3,10". Whoever reads it must keep to that order.
    /// </summary>
    public static readonly Field Value = fields
        .String("value", "值")
        .Computed(record => $"{record[Num].Text},{record[Total].Text}");
    /// <summary>
    /// Has the same form as Value but counts people: 4 present out of 5 gives "4,5".
    /// </summary>
    public static readonly Field PeopleValue = fields
        .String("peopleValue", "人员值")
        .Computed(record => $"{record[Current].Text},{record[People].Text}");
    /// <summary>
    /// Hands on Target under a name and type meant for coordinates. It holds a place just for tasks
    /// of type 0, since other types have no target, so check the type before using it.
    /// </summary>
    public static readonly Field Position = fields.Vector2("position", "坐标").Computed(record => record[Target]);
    public static readonly Field Tag = fields.String("tag", "标签").Ignore();
}

/// <summary>A player's contribution to a task.</summary>
public static class TaskUserInfo
{
    public const string UI_KEY = "TaskUserInfo";
    public const string UI_LABEL = "军团用户信息";

    public static readonly FieldList fields = new();
    /// <summary>
    /// Uses the same user table as the member lists, so SignedInUser.Is can be asked about this
    /// user as well.
    /// </summary>
    public static readonly Field User = fields.Struct("user", "用户信息", OtherUser.fields);
    public static readonly Field Contribute = fields.Int("contribute", "贡献");
}

/// <summary>A legion's contribution to a task.</summary>
public static class TaskLegionInfo
{
    public const string UI_KEY = "TaskLegionInfo";
    public const string UI_LABEL = "军团信息";

    public static readonly FieldList fields = new();
    /// <summary>
    /// Built on the short legion form, whose sciences, data and total are marked for publishing as
    /// relation data. Keep that in mind when parsing a list of other legions.
    /// </summary>
    public static readonly Field Legion = fields.Struct("legion", "军团信息", LegionInfo.fields);
    public static readonly Field Contribute = fields.Int("contribute", "贡献");
}

/// <summary>A legion's task with the contributions of its members.</summary>
public static class TaskLegionDetail
{
    public const string UI_KEY = "TaskLegionDetail";
    public const string UI_LABEL = "军团任务详情";

    public static readonly FieldList fields = new();
    /// <summary>
    /// The same table serves TaskForceDetail, so a change to OnlineTaskInfo shows up in both kinds
    /// of detail.
    /// </summary>
    public static readonly Field Info = fields.Struct("info", "任务信息", OnlineTaskInfo.fields);
    public static readonly Field Users = fields.List("users", "用户", TaskUserInfo.fields);
}

/// <summary>A force's task with the contributions of its legions.</summary>
public static class TaskForceDetail
{
    public const string UI_KEY = "TaskForceDetail";
    public const string UI_LABEL = "势力任务详情";

    public static readonly FieldList fields = new();
    public static readonly Field Info = fields.Struct("info", "任务信息", OnlineTaskInfo.fields);
    /// <summary>
    /// One row per legion, where TaskLegionDetail has one per member. The contributions are
    /// received as they are and not summed up from members here.
    /// </summary>
    public static readonly Field Legions = fields.List("legions", "军团", TaskLegionInfo.fields);
}

/// <summary>A template from which tasks are made.</summary>
public static class TaskTemplateInfo
{
    public const string UI_KEY = "TaskTemplateInfo";
    public const string UI_LABEL = "任务信息";

    /// <summary>
    /// Holds no progress, people or rewards; those belong to the task in OnlineTaskInfo. The keys
    /// id, type, title and desc are the same in both.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "Id");
    public static readonly Field Type = fields.Int("type", "类型");
    public static readonly Field Title = fields.String("title", "标题");
    public static readonly Field Desc = fields.String("desc", "描述");
}

/// <summary>The progress of a task.</summary>
public static class TaskProcessInfo
{
    public const string UI_KEY = "TaskProcessInfo";
    public const string UI_LABEL = "任务进度信息";

    /// <summary>
    /// Carries no total or texts. To show progress as a share, match the id with an OnlineTaskInfo
    /// record and take its Total.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field Type = fields.Int("type", "任务类型");
    public static readonly Field Id = fields.String("id", "id");
    public static readonly Field Process = fields.Int("process", "process");
}
