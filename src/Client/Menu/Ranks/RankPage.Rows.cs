namespace project.game.view;

using Game.Managers;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using Kiv.Ashwyrm;
using project.core.view;

// The rows of a board, and the player's own row below them.
public sealed partial class RankPage
{
    private const int LeastRows = 10;
    private const string DefaultAvatar = "adult_1";
    private const int Avatars = 40;
    private const string Blank = "--";

    private static readonly string[] Medals = ["gold", "silver", "bronze"];

    /// <param name="board">none while it is on its way</param>
    private void ShowBoard(Board? board)
    {
        _listContainer.Clear();
        _selfInfo.Clear();
        _loadingHint = null;
        var entries = board is null ? [] : board.List.Select(RankEntry.From).ToList();
        foreach (var entry in entries)
            AddRow(_listContainer, entry);
        for (var rank = entries.Count + 1; rank <= LeastRows; rank++)
            AddPlaceholder(rank);

        var self = entries.Find(entry => entry.IsSelf);
        if (self is null && board is { PlayerRank: > 0 })
            self = RankEntry.BelowTheBoard(board);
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
        string UserId,
        bool IsSelf
    )
    {
        private static GameSingleManager Profile => GameSingleManager.single;

        public static RankEntry From(Json record, int index)
        {
            var avatar = record["avatar"] is { Exists: true, Text: { Length: > 0 } own }
                ? own
                : $"adult_{index % Avatars + 1}";
            var userId = record["userId"].Exists ? record["userId"].Text : "";
            var isSelf = userId != "" && userId == Auth.UserId;
            return new(
                index + 1,
                record["nickName"].Exists ? record["nickName"].Text : "",
                isSelf ? Profile.GetUserAvatar() : avatar,
                record["score"].Int,
                record["titleRef"],
                userId,
                isSelf
            );
        }

        /// <summary>The player's own row, which is not among those that the server sends.</summary>
        public static RankEntry BelowTheBoard(Board board) =>
            new(
                board.PlayerRank,
                Profile.GetUserName(),
                Profile.GetUserAvatar(),
                board.PlayerValue,
                Title: Json.Missing,
                UserId: "",
                IsSelf: true
            );
    }
}
