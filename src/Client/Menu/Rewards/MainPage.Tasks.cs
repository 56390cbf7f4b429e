namespace project.game.page;

using Hexmarch;
using project.game.define;
using project.game.request;
using project.game.view;

// Tasks and achievements with their badges, and the ways to the ranks and to the loadout.
public sealed partial class MainPage
{
    private const string BeginnerTasks = "new";
    private const string DailyTasks = "daily";

    /// <summary>The list in which "goTask" looks for its task.</summary>
    private const string TaskListKey = "taskList";

    /// <summary>Reads the tasks and achievements again, and counts on the badges what can be claimed.</summary>
    public void RefreshTask()
    {
        GameRequest.GetTask(BeginnerTasks, tasks => ShowTasks(BeginnerTasks, NEW_TASK_LIST, tasks));
        GameRequest.GetTask(DailyTasks, tasks => ShowTasks(DailyTasks, DAILY_TASK_LIST, tasks));
        GameRequest.GetAchievement("all", rows => Guide.SetBadge("achievement", rows.Count(RewardPage.IsClaimable)));
    }

    public void RefreshRankPageView() =>
        View
            ?.GetRankPage()
            ?.UpdateRankData(
                Rank.CurrentRankKey,
                Rank.CurrentRankList,
                Rank.CurrentPlayerRank,
                Rank.CurrentPlayerValue
            );

    private void InitTaskRankEvents()
    {
        Page.OnClick(SHOW_TASK_PAGE, () => View?.ShowReward(RewardPage.Tasks, RefreshTask));
        Page.OnClick(SHOW_ACHIEVEMENT_PAGE, () => View?.ShowReward(RewardPage.Achievements, RefreshTask));
        Page.OnClick(RECEIVE_TASK, (string kind, int index) => ClaimTask(kind, index));
        Page.OnClick(RECEIVE_TASK, () => GameRequest.ReceiveTask(state[TASK_TAB].Text, _ => RefreshTask()));
        Page.OnClick(GO_TASK, (int index) => GoToTask(index));
        Page.OnClick(SHOW_RANK_PAGE, () => View?.ShowRank(QueryBoard, Rank.GetPlayerRank));
        Page.OnClick(SHOW_PRE_SELECT_PAGE, () => View?.ShowPreSelect(onClose: null));
    }

    private void QueryBoard(string key)
    {
        Rank.SetCurrentRankKey(key);
        Rank.GetRank(key);
    }

    /// <summary>What can be claimed comes first, and what has been claimed last.</summary>
    private void ShowTasks(string kind, string listKey, Json tasks)
    {
        var ordered = tasks.OrderBy(task => task[TaskInfo.Finish].Flag).ThenBy(task => !RewardPage.IsClaimable(task));
        var claimable = tasks.Count(RewardPage.IsClaimable);
        if (state[TASK_TAB].Text == kind)
            state[TASK_NUMBER] = claimable;
        Set(listKey, Json.List(ordered));
        Guide.SetBadge($"task-{kind}", claimable);
    }

    private void ClaimTask(string kind, int index)
    {
        var tasks = kind switch
        {
            BeginnerTasks => state[NEW_TASK_LIST],
            DailyTasks => state[DAILY_TASK_LIST],
            _ => Json.Missing,
        };
        GameRequest.ReceiveTask(kind, tasks[index]["id"].Int, _ => RefreshTask());
    }

    private void GoToTask(int index)
    {
        if (state[TaskListKey][index]["key"] is { Exists: true, Text.Length: > 0 })
            Set(TASK_PAGE, false);
    }
}
