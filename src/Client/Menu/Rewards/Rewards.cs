namespace project.game.page;

using Game.Managers;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;
using project.game.view;

/// <summary>Tasks and achievements, and the badges that count what can be claimed.</summary>
public sealed class Rewards : MenuPart
{
    [StateKey]
    private const string NEW_TASK_LIST = "newTaskList",
        DAILY_TASK_LIST = "dailyTaskList",
        TASK_TAB = "taskTab",
        TASK_NUMBER = "taskNumber";

    [EventKey]
    private const string SHOW_TASK_PAGE = "showTaskPage",
        SHOW_ACHIEVEMENT_PAGE = "showAchievementPage",
        RECEIVE_TASK = "receiveTask";

    private const string NewDay = "newDay";
    private const float DayCheckSeconds = 2;

    public Rewards(Menu menu)
        : base(menu)
    {
        Page.OnClick(SHOW_TASK_PAGE, () => Open(RewardPage.Tasks));
        Page.OnClick(SHOW_ACHIEVEMENT_PAGE, () => Open(RewardPage.Achievements));
        Page.OnClick(RECEIVE_TASK, (string kind, int index) => ClaimTask(kind, index));
        Page.OnClick(RECEIVE_TASK, () => GameRequest.ReceiveTask(State[TASK_TAB].Text, _ => { }));
    }

    /// <param name="category">one of <see cref="RewardPage"/></param>
    public void Open(string category) => View?.ShowReward(category);

    /// <summary>Shows what the last day has still paid, now and whenever a day ends while the menu is open.</summary>
    public void FollowDays()
    {
        FollowDay();
        Page.Every(NewDay, DayCheckSeconds, FollowDay);
    }

    protected internal override void OnProfileChange()
    {
        RefreshTask();
        View?.RefreshReward();
    }

    private static void FollowDay()
    {
        GameSingleManager.single.InitUserDaily();
        var rewards = GameSingleManager.single.TakePaidRewards();
        RewardDialog.Show(Define.ParseList(ShowDataInfo.fields, rewards, "rewards"), "REWARD_LATE");
    }

    /// <summary>Reads the tasks and achievements again, and counts on the badges what can be claimed.</summary>
    private void RefreshTask()
    {
        GameRequest.GetTask(TaskKind.Beginner, tasks => ShowTasks(TaskKind.Beginner, NEW_TASK_LIST, tasks));
        GameRequest.GetTask(TaskKind.Daily, tasks => ShowTasks(TaskKind.Daily, DAILY_TASK_LIST, tasks));
        GameRequest.GetAchievementAll(
            "all",
            rows => Guide.SetBadge("achievement", rows.Count(GameRequest.IsClaimable))
        );
    }

    /// <summary>What can be claimed comes first, and what has been claimed last.</summary>
    private void ShowTasks(string kind, string listKey, Json tasks)
    {
        var ordered = tasks.OrderBy(task => task[TaskInfo.Finish].Flag).ThenBy(task => !GameRequest.IsClaimable(task));
        var claimable = tasks.Count(GameRequest.IsClaimable);
        if (State[TASK_TAB].Text == kind)
            State[TASK_NUMBER] = claimable;
        Set(listKey, Json.List(ordered));
        Guide.SetBadge($"task-{kind}", claimable);
    }

    private void ClaimTask(string kind, int index)
    {
        var tasks = kind switch
        {
            TaskKind.Beginner => State[NEW_TASK_LIST],
            TaskKind.Daily => State[DAILY_TASK_LIST],
            _ => Json.Missing,
        };
        GameRequest.ReceiveTask(kind, tasks[index]["id"].Int, _ => { });
    }
}
