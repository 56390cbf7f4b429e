namespace project.game.request;

using Game.Managers;
using Hexmarch;
using Kiv;
using project.game.define;

// Tasks and achievements. A row's "finish" says that its reward was claimed.
public sealed partial class GameRequest
{
    private const string Achievements = "achievement";

    /// <param name="type">one of <see cref="TaskKind"/></param>
    public static void GetTask(string type, Action<Json> callback)
    {
        var table = type.Length == 0 ? "task" : $"task{char.ToUpperInvariant(type[0])}{type[1..]}";
        callback(MarkClaimed(Define.LoadData(table, TaskInfo.fields), type));
    }

    public static void ReceiveTask(string type, Action<bool> callback) =>
        Trade("receiveTaskBatch", [type], () => Profile.ReceiveTask(type), callback);

    /// <summary>Claims the finished tasks of several kinds. The player sees all their rewards together.</summary>
    public static void ReceiveTasks(string[] types, Action<bool> callback)
    {
        var succeeded = true;
        Profile.ShowRewardsTogether(() =>
        {
            foreach (var type in types)
                ReceiveTask(type, worked => succeeded &= worked);
        });
        callback(succeeded);
    }

    public static void ReceiveTask(string type, int taskId, Action<bool> callback) =>
        Trade("receiveTask", [type, taskId], () => Profile.ReceiveTask(type, taskId), callback);

    /// <summary>
    /// One row of each achievement of a type, or of "all": its lowest level not yet claimed, else its highest.
    /// </summary>
    public static void GetAchievement(string type, Action<Json> callback)
    {
        var groups = ShownAchievements(type).GroupBy(GroupOf);
        callback(Json.List(groups.Select(CurrentLevel)));
    }

    /// <summary>Every level of the achievements of a type, or of "all".</summary>
    public static void GetAchievementAll(string type, Action<Json> callback) =>
        callback(Json.List(ShownAchievements(type)));

    public static void ReceiveAchievement(Action<bool> callback) =>
        Trade("receiveAchievementBatch", [], Profile.ReceiveAchievement, callback);

    public static void ReceiveAchievement(int achievementId, Action<bool> callback) =>
        Trade("receiveAchievement", [achievementId], () => Profile.ReceiveAchievement(achievementId), callback);

    /// <summary>For a row of a task or an achievement, in which "receive" means reached and "finish" means claimed.</summary>
    public static bool IsClaimable(Json row) => row["show"].Flag && row["receive"].Flag && !row["finish"].Flag;

    /// <summary>Whether the reward of a task or an achievement waits to be claimed.</summary>
    public static bool HasClaims()
    {
        var hasClaims = false;
        GetTask(TaskKind.Beginner, Look);
        GetTask(TaskKind.Daily, Look);
        GetAchievement("all", Look);
        return hasClaims;

        void Look(Json rows) => hasClaims |= rows.Any(IsClaimable);
    }

    private static Json MarkClaimed(Json rows, string kind)
    {
        var claimed = Profile.GetFinishTask(kind) ?? [];
        foreach (var row in rows)
            row["finish"] = claimed.Contains(row["id"].Int);
        return rows;
    }

    private static IEnumerable<Json> ShownAchievements(string type) =>
        MarkClaimed(LoadAchievements(), Achievements)
            .Where(row => row["show"].Flag && (type == "all" || row["type"].Text == type));

    private static Json LoadAchievements()
    {
        try
        {
            return Define.LoadData(Achievements, AchievementInfo.fields);
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, "The achievement table cannot be read");
            return Json.List();
        }
    }

    private static string GroupOf(Json row) =>
        row["define"] is { Exists: true, Text.Length: > 0 } group ? group.Text : $"id_{row["id"].Text}";

    private static Json CurrentLevel(IEnumerable<Json> group)
    {
        var levels = group.OrderBy(row => row["level"].Int).ToList();
        return levels.Find(row => !row["finish"].Flag) ?? levels[^1];
    }
}
