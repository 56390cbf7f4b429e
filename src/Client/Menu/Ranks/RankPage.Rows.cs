namespace project.game.view;

using Game.Managers;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

// The rows of a board, and the player's own row below them.
public sealed partial class RankPage
{
    private const int LeastRows = 10;
    private const string DefaultAvatar = "adult_1";
    private const string Blank = "--";

    private static readonly string[] Medals = ["gold", "silver", "bronze"];

    /// <param name="board">none while it is on its way</param>
    private void ShowBoard(Board? board)
    {
        _listContainer.Clear();
        _selfInfo.Clear();
        _loadingHint = null;
        var entries = board is null ? [] : board.List.Select(RankEntry.From).ToList();
        var self = board is null ? null : FindSelf(board, entries);
        foreach (var entry in entries)
            AddRow(_listContainer, entry.Rank == self?.Rank ? self : entry);
        for (var rank = entries.Count + 1; rank <= LeastRows; rank++)
            AddPlaceholder(rank);

        if (self is not null)
        {
            AddRow(_selfInfo, self);
            return;
        }
        var hint = entries.Count == 0 ? "RANK_EMPTY" : "RANK_ABSENT";
        var label = _selfInfo.Append(new GameLabel(board is null ? "加载中" : hint), "rank-hint");
        if (board is null)
            _loadingHint = label;
    }

    /// <summary>Names are not unique, so the name counts only without a rank, and never the one that all guests have.</summary>
    private static RankEntry? FindSelf(Board board, List<RankEntry> entries)
    {
        var name = GameSingleManager.single.GetUserName();
        RankEntry? self = null;
        if (board.PlayerRank > 0)
        {
            self = entries.ElementAtOrDefault(board.PlayerRank - 1);
            self ??= new RankEntry(board.PlayerRank, name, Avatar: "", board.PlayerValue, Title: Json.Missing);
        }
        else if (name != "体验玩家" && name != ViewTools.L("体验玩家"))
        {
            self = entries.Find(entry => entry.Name == name);
        }

        return self is null ? null : self with { Avatar = GameSingleManager.single.GetUserAvatar(), IsSelf = true };
    }

    private static void AddRow(Element list, RankEntry entry)
    {
        var row = StartRow(list, entry.Rank);
        if (entry.UserId != "")
            row.OnClick(SoundType.Click, () => PlayerDialog.Show(entry.UserId));
        row.SetClass("rank-item--self", entry.IsSelf);
        row.SetClass($"rank-item--top{entry.Rank}", entry.Rank <= Medals.Length);
        var avatar = row.Append("rank-avatar-wrap").Append(new IconView(), "rank-avatar");
        if (entry.Avatar.StartsWith("http") || !avatar.Load("Avatar", entry.Avatar))
            avatar.Load("Avatar", DefaultAvatar);
        row.Append(GameLabel.Plain(entry.Name), "rank-name");
        if (entry.Title["key"] is { Exists: true, Text: { Length: > 0 } titleKey })
            row.Append(new Title(), "rank-title").SetData(titleKey, entry.Title["name"].Text);
        AddScore(row, $"{entry.Score}");
    }

    private void AddPlaceholder(int rank)
    {
        var row = StartRow(_listContainer, rank);
        row.AddClass("rank-item--placeholder");
        row.Append("rank-avatar-wrap").Append("rank-avatar");
        row.Append(new GameLabel(Blank), "rank-name");
        AddScore(row, Blank);
    }

    private static Element StartRow(Element list, int rank)
    {
        var row = list.Append("rank-item");
        var position = row.Append("rank-pos");
        if (rank <= Medals.Length)
            position = position.Append($"rank-medal rank-medal--{Medals[rank - 1]}");
        position.Append(new GameLabel($"{rank}"));
        return row;
    }

    private static void AddScore(Element row, string score)
    {
        var wrap = row.Append("rank-score-wrap");
        wrap.Append("rank-trophy");
        wrap.Append(new GameLabel(score), "rank-score");
    }

    private sealed record RankEntry(
        int Rank,
        string Name,
        string Avatar,
        int Score,
        Json Title,
        string UserId = "",
        bool IsSelf = false
    )
    {
        public static RankEntry From(Json record, int index) =>
            new(
                index + 1,
                record["nickName"].Exists ? record["nickName"].Text : "",
                record["avatar"].Text,
                record["score"].Int,
                record["titleRef"],
                record["userId"].Exists ? record["userId"].Text : ""
            );
    }
}
