namespace Game.Managers;

using Game.Defines;
using Hexmarch;

// Tasks and achievements. The profile keeps the ids of those whose reward was claimed.
public sealed partial class GameSingleManager
{
    public Json GetFinishNewTaskIds() => ReadList(StoreKey.FinishedNewTasks);

    public void SetNewTaskIds(Json ids) => Write(StoreKey.FinishedNewTasks, ids);

    public Json GetFinishDailyTaskIds() => ReadList(StoreKey.FinishedDailyTasks);

    public void SetDailyTaskIds(Json ids) => Write(StoreKey.FinishedDailyTasks, ids);

    public void ClearDailyTaskIds() => SetDailyTaskIds(Json.List());

    public Json GetFinishAchievementIds() => ReadList(StoreKey.FinishedAchievements);

    public void SetAchievementIds(Json ids) => Write(StoreKey.FinishedAchievements, ids);

    /// <summary>The time of the last daily reset.</summary>
    public int GetDailyTaskTime() => ReadInt(StoreKey.DailyTaskTime);

    public void SetDailyTaskTime(int time) => Write(StoreKey.DailyTaskTime, time);

    public int GetAchievementScore() => ReadInt(StoreKey.AchievementScore);

    public void SetAchievementScore(int score) => Write(StoreKey.AchievementScore, score);

    public void AddAchievementScore(int score) => SetAchievementScore(GetAchievementScore() + score);

    public int[] GetFinishNewTask() => ToIds(GetFinishNewTaskIds());

    public int[] GetFinishDailyTask() => ToIds(GetFinishDailyTaskIds());

    public int[] GetFinishAchievement() => ToIds(GetFinishAchievementIds());

    public int[]? GetFinishTask(string type) =>
        type switch
        {
            TaskKind.Beginner => GetFinishNewTask(),
            TaskKind.Daily => GetFinishDailyTask(),
            "achievement" => GetFinishAchievement(),
            _ => null,
        };

    /// <summary>Claims every shown task of the kind that is done.</summary>
    public string ReceiveTask(string type)
    {
        if (TasksOf(type) is null)
            return Refusal.None;
        using var change = Change();
        HandleReward(ClaimReached(type));
        return Refusal.None;
    }

    public string ReceiveTask(string type, int taskId)
    {
        PlatformLog.Info($"ReceiveTask: {type} {taskId}");
        if (TasksOf(type) is not var (key, tasks))
            return Refusal.None;
        var task = tasks.FirstOrDefault(task => task.Id == taskId);
        if (task is null || !HandleRequire(task.Require))
            return Refusal.TaskNotDone;
        using var change = Change();
        if (!MarkClaimed(key, taskId))
            return Refusal.AlreadyClaimed;
        HandleReward(task.Reward ?? []);
        return Refusal.None;
    }

    /// <summary>Claims every shown achievement that is reached. This form adds no score.</summary>
    public string ReceiveAchievement()
    {
        using var change = Change();
        var shown = Tables.GetAchievementList().Where(row => row.Show);
        var goals = shown.Select(row => new Goal(row.Id, row.Require, row.Reward));
        HandleReward(ClaimReached(StoreKey.FinishedAchievements, goals));
        return Refusal.None;
    }

    public string ReceiveAchievement(int achievementId)
    {
        if (Tables.GetAchievement(achievementId) is not { } achievement)
            return Refusal.UnknownAchievement;
        if (!HandleRequire(achievement.Require))
            return Refusal.ConditionNotMet;
        using var change = Change();
        if (!MarkClaimed(StoreKey.FinishedAchievements, achievementId))
            return Refusal.AlreadyClaimed;
        AddAchievementScore(achievement.Score);
        HandleReward(achievement.Reward ?? []);
        return Refusal.None;
    }

    private static (string StoreKey, IReadOnlyList<DefineTask> Tasks)? TasksOf(string kind) =>
        kind switch
        {
            TaskKind.Beginner => (StoreKey.FinishedNewTasks, Tables.GetNewTaskList()),
            TaskKind.Daily => (StoreKey.FinishedDailyTasks, Tables.GetDailyTaskList()),
            _ => null,
        };

    private static int[] ToIds(Json list) => [.. list.Select(id => id.Int)];

    /// <summary>False when the id is in the list already.</summary>
    private static bool MarkClaimed(string key, int id)
    {
        var claimed = ReadList(key);
        if (Contains(claimed, id))
            return false;
        Write(key, claimed.Add(id));
        return true;
    }

    private object?[] ClaimReached(string kind)
    {
        if (TasksOf(kind) is not var (key, tasks))
            return [];
        var shown = tasks.Where(task => task.Show);
        return ClaimReached(key, shown.Select(task => new Goal(task.Id, task.Require, task.Reward)));
    }

    /// <summary>Marks everything that is reached as claimed. Returns the rewards, which the caller gives.</summary>
    private object?[] ClaimReached(string key, IEnumerable<Goal> goals)
    {
        var rewards = new List<object?>();
        foreach (var goal in goals)
        {
            if (HandleRequire(goal.Require) && MarkClaimed(key, goal.Id))
                rewards.AddRange(goal.Reward ?? []);
        }
        return [.. rewards];
    }

    private sealed record Goal(int Id, object?[]? Require, object?[]? Reward);
}
