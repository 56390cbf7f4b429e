namespace project.game.page;

using Game.Managers;
using Hexmarch;
using project.core.view;
using project.game.request;
using project.game.view;

/// <summary>The tasks and the next levels of achievements that pay diamonds.</summary>
public static class DiamondSources
{
    /// <summary>The type of achievements that need nobody else.</summary>
    private const string PlayedAlone = "1";

    /// <summary>Without an account, achievements that take other players are left out, unless the computer has helped to them.</summary>
    public static List<DiamondSource> Find(Menu menu, bool isOffline)
    {
        var sources = new List<DiamondSource>();
        GameRequest.GetTask(TaskKind.Daily, tasks => Add(tasks, RewardPage.Tasks, "每日任务"));
        GameRequest.GetTask(TaskKind.Beginner, tasks => Add(tasks, RewardPage.Tasks, "主线任务"));
        GameRequest.GetAchievementAll(
            "all",
            levels =>
            {
                var paying = levels.Where(level => Pays(level) && (!isOffline || CanBeReachedAlone(level)));
                foreach (var group in paying.GroupBy(level => level["define"].Text))
                    Add(group.OrderBy(level => level["level"].Int).Take(1), RewardPage.Achievements, "成就");
            }
        );
        return sources;

        void Add(IEnumerable<Json> records, string page, string kind)
        {
            foreach (var record in records.Where(Pays))
                sources.Add(DescribeSource(record, kind, () => menu.Get<Rewards>().Open(page)));
        }
    }

    private static bool Pays(Json record) => record["show"].Flag && !record["finish"].Flag && DiamondsOf(record) > 0;

    private static bool CanBeReachedAlone(Json level) => level["type"].Text == PlayedAlone || level["number"].Int > 0;

    private static int DiamondsOf(Json record) =>
        record["reward"]
            .Where(reward => reward["data"]["key"].Text == ProfileAttr.Diamonds)
            .Sum(reward => reward["number"].Int);

    private static DiamondSource DescribeSource(Json record, string kind, Action open) =>
        new(
            kind,
            record["desc"].Text,
            DiamondsOf(record),
            Math.Min(record["number"].Int, record["total"].Int),
            record["total"].Int,
            open
        );
}
