namespace project.game.view;

using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using project.game.request;

// The rows of the tasks and the cards of the achievements.
public sealed partial class RewardPage
{
    private static readonly string[] LevelKeys = ["bronze", "silver", "gold"];

    private void BuildTaskList(List<ItemData> tasks)
    {
        foreach (var task in tasks.OrderBy(GetTaskPriority).ThenBy(task => task.Id))
            _grid.Apply(_listContainer.Append(CreateTaskItem(task)));
    }

    private void BuildAchievementList(List<ItemData> levels)
    {
        var groups = levels
            .GroupBy(level => level.Group == "" ? $"{level.Id}" : level.Group)
            .Select(group => group.OrderBy(level => level.Level).ToList());
        foreach (var group in groups.OrderBy(GetGroupPriority).ThenBy(group => group[0].Id))
            _achieveGrid.Apply(_listContainer.Append(CreateAchievementCard(group)));
    }

    /// <summary>What can be claimed comes first, then what is under way, then what has been claimed.</summary>
    private static int GetTaskPriority(ItemData task) =>
        task switch
        {
            { IsClaimed: true } => 2,
            { IsReached: false } => 1,
            _ => 0,
        };

    private static int GetGroupPriority(List<ItemData> group) => group.Min(GetTaskPriority);

    private Element CreateTaskItem(ItemData task)
    {
        var item = new Element { Class = "reward-item" };
        item.SetClass("reward-item--completed", task.IsClaimed);
        item.Append("reward-item-deco");

        var info = item.Append("reward-info");
        var name = info.Append(new GameLabel(task.Name), "reward-name");
        var description = new GameLabel(task.Description);
        if (description.text != "" && description.text != name.text)
            info.Append(description, "reward-desc");
        AddProgress(info, task, "reward-number reward-number--mid").SetClass("reward-number--done", task.IsReached);

        var right = item.Append("reward-right");
        right.SetClass("reward-right--claimable", task.IsReached);
        AddRewards(right, task, "item-sm reward-item-icon");
        foreach (var title in task.Titles)
            info.Append(new Title(), "reward-title").SetReward(title);
        OfferClaim(right, task, () => GameRequest.ReceiveTask(_subCategory, task.Id, OnClaimed));
        return item;
    }

    private Element CreateAchievementCard(List<ItemData> group)
    {
        var card = new Element { Class = "achieve-card" };
        card.SetClass("achieve-card--completed", group.TrueForAll(level => level.IsClaimed));
        AddCardHeader(card.Append("achieve-card-header"), group);

        var current = group.Find(level => !level.IsReached && !level.IsClaimed);
        for (var rank = 0; rank < LevelKeys.Length; rank++)
        {
            var row = card.Append("achieve-level-row");
            row.Append($"achieve-level-badge achieve-level-badge--{LevelKeys[rank]}");
            if (group.FindLast(level => level.Level == rank) is { } level)
            {
                FillLevelRow(row, level, isCurrent: level == current);
            }
            else
            {
                row.AddClass("achieve-level--locked");
                row.Append(new GameLabel("???"), "achieve-level-desc");
            }
        }
        return card;
    }

    private static void AddCardHeader(Element header, List<ItemData> group)
    {
        var highestClaimed = group.FindLast(level => level.IsClaimed);
        var medal = Math.Clamp(highestClaimed?.Level ?? 0, 0, LevelKeys.Length - 1);
        header
            .Append($"reward-medal reward-medal--{LevelKeys[medal]}")
            .SetClass("reward-medal--open", highestClaimed is null);
        header.Append(new GameLabel(group[0].Name), "achieve-card-name");

        if (group.FindLast(level => level.Level == LevelKeys.Length - 1) is { Titles: [var reward, ..] } gold)
        {
            var title = header.Append(new Title(), "achieve-card-title");
            title.SetReward(reward);
            title.SetClass("achieve-card-title--locked", !gold.IsReached);
        }
    }

    private void FillLevelRow(Element row, ItemData level, bool isCurrent)
    {
        row.AddClass(
            level switch
            {
                { IsClaimed: true } => "achieve-level--done",
                { IsReached: true } => "achieve-level--claimable",
                _ => isCurrent ? "achieve-level--current" : "achieve-level--locked",
            }
        );
        var info = row.Append("achieve-level-info");
        info.Append(new GameLabel(level.Description), "achieve-level-desc");
        AddProgress(info, level, "achieve-level-progress").SetClass("achieve-level-progress--done", level.IsReached);

        var rewards = row.Append("achieve-level-rewards");
        rewards.SetClass("achieve-level-rewards--claimable", level.IsClaimable);
        AddRewards(rewards, level, "item-ssm");
        OfferClaim(rewards, level, () => GameRequest.ReceiveAchievement(level.Id, OnClaimed));
    }

    /// <summary>A bar and its numbers. Returns the label.</summary>
    private static GameLabel AddProgress(Element parent, ItemData data, string labelClasses)
    {
        var done = Math.Min(data.Progress, data.Goal);
        var line = parent.Append("reward-progress");
        var fill = line.Append("reward-bar").Append("reward-bar-fill");
        fill.SetClass("reward-bar-fill--done", data.IsReached);
        fill.Style.Width = Length.Percent(100f * done / Math.Max(1, data.Goal));
        return line.Append(GameLabel.Plain($"({done}/{data.Goal})"), labelClasses);
    }

    private static void AddRewards(Element parent, ItemData data, string classes)
    {
        foreach (var reward in data.Rewards.Except(data.Titles))
        {
            var item = parent.Append(new Item(), classes);
            item.SetReward(reward);
            item.SetClaimed(data.IsClaimed);
            item.SetClaimable(data.IsClaimable);
        }
    }

    /// <summary>The rewards themselves take the click too.</summary>
    private static void OfferClaim(Element rewards, ItemData data, Action claim)
    {
        if (data.IsClaimable)
        {
            rewards.Append(new GameLabel("REWARD_CLAIM"), "btn-action btn-confirm reward-claim");
            rewards.OnClick(SoundType.Click, claim);
        }
    }

    /// <summary>A task, or one level of an achievement.</summary>
    private sealed record ItemData(
        int Id,
        string Group,
        string Name,
        string Description,
        int Goal,
        int Progress,
        int Level,
        List<Json> Rewards,
        bool IsReached,
        bool IsClaimed
    )
    {
        public bool IsClaimable => IsReached && !IsClaimed;
        public List<Json> Titles => Rewards.FindAll(reward => reward["type"].Text == "title");

        public static ItemData From(Json record) =>
            new(
                record["id"].Int,
                TextOf(record["define"]),
                TextOf(record.Has("title") ? record["title"] : record["name"]),
                TextOf(record["desc"]),
                record["total"].Int,
                record["number"].Int,
                record["level"].Int,
                [.. record["reward"]],
                IsReached: record["receive"].Flag,
                IsClaimed: record["finish"].Flag
            );

        private static string TextOf(Json value) => value.Exists ? value.Text : "";
    }
}
