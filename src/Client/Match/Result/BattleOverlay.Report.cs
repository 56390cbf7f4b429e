namespace project.core.view;

using System.Numerics;
using Game;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;

// The report after a battle: a podium for a match, two teams, or a grid of all sides.
public sealed partial class BattleOverlay
{
    private const int Stars = 10;
    private const int StarCycleMs = 2000;
    private const int NoRank = 99;

    /// <summary>A fourth only fits beside them when all names are short.</summary>
    private const int CardsInRow = 3;

    private static readonly Colour Gold = new(1, 0.84f, 0),
        Silver = new(0.75f, 0.75f, 0.8f),
        Bronze = new(0.8f, 0.5f, 0.2f),
        Steel = new(0.5f, 0.6f, 0.8f);

    /// <param name="data">has the result's "playerList"</param>
    /// <param name="config">the kind of report, and its cards</param>
    /// <param name="onLeave">the leave button does nothing else: the report stays until it is hidden</param>
    public static void ShowReport(Json? data, Config? config, Action? onLeave)
    {
        if (data is { Exists: true })
            Replace(config, isDimmed: config is { IsMatch: true })?.BuildReport([.. data["playerList"]], onLeave);
    }

    /// <summary>The grid of all sides alone, for a dialog to hold. It is not the current overlay.</summary>
    public static BattleOverlay Summary(Json data, Func<Json, Element> createCard)
    {
        var summary = new BattleOverlay
        {
            _config = new() { CreateDefaultCard = createCard },
            TakesPointer = true,
        };
        summary.AddClass("report-root");
        summary.BuildDefaultReport([.. data["playerList"]]);
        return summary;
    }

    private void BuildReport(List<Json> players, Action? onLeave)
    {
        AddClass(_config.IsMatch ? "report-root report-root--match" : "report-root");
        TakesPointer = true;
        if (!_config.IsMatch)
            BuildRoomReport(players);
        else if (_config.TeamMode)
            BuildTeamReport(players);
        else
            BuildMatchReport(players);
        if (_config.ReportNote.Length > 0)
            this.Append(GameLabel.Plain(Texts.Translate(_config.ReportNote, _config.ReportNoteValue)), "report-note");
        AddLeaveButton(onLeave);
    }

    /// <summary>Seats with a team each fight alone.</summary>
    public static bool HasTeams(IEnumerable<Json> players) =>
        players
            .Select(player => player["data"]["group"].Int)
            .Where(team => team > 0)
            .CountBy(team => team)
            .Any(team => team.Value > 1);

    /// <summary>The player's own result, among many the place, above the cards of all sides.</summary>
    private void BuildRoomReport(List<Json> players)
    {
        var own = players.Find(IsSelf) ?? players.Find(player => player["isUser"].Flag);
        var (look, tint, caption) = MatchSettlementHelper.ResultOf(own ?? Json.Missing) switch
        {
            SideResult.Won => ("win", Gold, "胜利"),
            SideResult.Lost when HasTeams(players) => ("lose", Silver, "失败"),
            SideResult.Lost => ("lose", Silver, RankCaption(FindSelfRank(InOrderOfResults(players)), players.Count)),
            _ => ("draw", Steel, "BATTLE_OVER"),
        };
        SetClass("report-root--crowded", players.Count > CardsInRow);
        AddTitle(this, look, tint, isWinner: look == "win", caption);
        AddEndReason(this);
        BuildDefaultReport(players);
    }

    /// <summary>Two teams stand in a row each, if they fit. All others fill the rows.</summary>
    private void BuildDefaultReport(List<Json> players)
    {
        var ordered = InOrderOfResults(players);
        var teams = ordered.GroupBy(player => player["data"]["group"].Int).ToList();
        if (teams.Count == 2 && teams.TrueForAll(team => team.Key > 0 && team.Count() <= CardsInRow))
            teams.ForEach(team => AddCards(this.Append("report-grid"), team, _config.CreateDefaultCard));
        else
            AddCards(this.Append("report-grid"), ordered, _config.CreateDefaultCard);
    }

    /// <summary>
    /// The winners, then those who still fight, then the losers (longest survival first; a host who has left held out to the
    /// end). Among equals, partners stand side by side.
    /// </summary>
    private static List<Json> InOrderOfResults(List<Json> players) =>
        [
            .. players
                .OrderBy(player =>
                    MatchSettlementHelper.ResultOf(player) switch
                    {
                        SideResult.Won => 0,
                        SideResult.Undecided => 1,
                        _ => 2,
                    }
                )
                .ThenByDescending(player =>
                    player["detail"]["die"].Flag ? player["detail"]["dieTime"].Int : int.MaxValue
                )
                .ThenBy(player => player["data"]["group"].Int),
        ];

    private void BuildMatchReport(List<Json> players)
    {
        var ranked = players
            .OrderBy(player => player["detail"]["rank"] is { Exists: true } rank ? rank.Int : NoRank)
            .ToList();
        var ownRank = FindSelfRank(ranked);
        var tint = ownRank switch
        {
            1 => Gold,
            2 => Silver,
            3 => Bronze,
            _ => Steel,
        };
        var container = this.Append("report-match-container");
        AddTitle(
            container,
            $"{Math.Clamp(ownRank, 1, 3)}",
            tint,
            isWinner: ownRank == 1,
            RankCaption(ownRank, players.Count)
        );
        AddEndReason(container);
        var cards = container.Append("report-match-cards");
        if (players.Count <= 2)
        {
            AddCards(cards, ranked, _config.CreateReportCard);
            return;
        }
        AddCards(cards, ranked.Where(IsSelf), _config.CreateReportCard);
        if (_config.CreateStandings is { } createStandings)
            cards.Add(createStandings(ranked));
    }

    private static string RankCaption(int rank, int sides)
    {
        if (rank == 1)
            return "胜利";
        return sides <= 2 ? "失败" : Texts.Translate("BATTLE_PLACE", rank);
    }

    private int FindSelfRank(List<Json> ranked)
    {
        if ((ranked.Find(IsSelf) ?? ranked.Find(player => player["isUser"].Flag)) is not { } own)
            return 1;
        return own["detail"]["rank"].Int is > 0 and var rank ? rank : ranked.IndexOf(own) + 1;
    }

    private bool IsSelf(Json player) => player["isUser"].Flag && player["user"]["id"].Text == _config.SelfUserId;

    private void BuildTeamReport(List<Json> players)
    {
        var first = players.FindAll(player => player["data"]["group"].Int <= 1);
        var second = players.FindAll(player => player["data"]["group"].Int > 1);
        // Players are ranked one by one, so only the best of the winning team has won.
        var firstWon = first.Exists(player => MatchSettlementHelper.ResultOf(player) == SideResult.Won);
        var row = this.Append("report-match-container").Append("report-team-row");
        AddTeamSide(row, first, firstWon);
        row.Append(new GameLabel("VS"), "report-team-vs");
        AddTeamSide(row, second, !firstWon);
        AddEndReason(this);
    }

    private void AddTeamSide(Element row, List<Json> team, bool isWin)
    {
        var side = row.Append("report-team-side");
        AddTitle(side, isWin ? "win" : "lose", isWin ? Gold : Silver, isWinner: true, isWin ? "胜利" : "失败");
        AddCards(side.Append("report-team-cards"), team, _config.CreateReportCard);
    }

    private void AddEndReason(Element parent)
    {
        if (_config.EndReason.Length > 0)
            parent.Append(GameLabel.Plain(_config.EndReason), "report-reason");
    }

    private static void AddTitle(Element parent, string look, Colour tint, bool isWinner, string caption)
    {
        var wrap = parent.Append("report-match-title-wrap");
        AddGlowAndRotate(wrap, tint, isWinner);
        wrap.Append($"report-match-title-img report-match-title-img--{look}");
        wrap.Append(new GameLabel(caption), "report-match-title-text");
    }

    private static void AddGlowAndRotate(Element parent, Colour color, bool isWinner)
    {
        parent.Append("report-match-glow").Style.BackgroundTint = color;
        if (!isWinner)
            return;
        for (var i = 0; i < Stars; i++)
            SpawnStar(parent);
        var rays = parent.Append("report-match-rotate");
        rays.Style.BackgroundTint = color;
        rays.Every(ViewTools.TickInterval, () => rays.Style.Rotate = ((rays.Style.Rotate ?? 0) + 0.5f) % 360);
    }

    /// <summary>It flies out from the middle, shrinks and fades, again and again.</summary>
    private static void SpawnStar(Element parent)
    {
        var (sin, cos) = MathF.SinCos(Between(0, MathF.Tau));
        var way = new Vector2(cos, sin) * Between(60, 150) * 2;
        var spin = Between(-180, 180);
        var clock = -Between(0, 500);
        var star = parent.Append("report-match-star");
        star.Style.Width = star.Style.Height = Between(35, 65);
        star.Style.Opacity = 0;
        star.Every(
            ViewTools.TickInterval,
            () =>
            {
                clock += ViewTools.TickInterval;
                var part = Math.Max(0, clock) % StarCycleMs / StarCycleMs;
                star.Style.Translate = (way.X * part, way.Y * part);
                star.Style.Opacity = 0.8f * Math.Min(1, Math.Min(part / 0.2f, (1 - part) / 0.3f));
                star.Style.Scale = new(1 - 0.7f * part);
                star.Style.Rotate = part * spin;
            }
        );

        static float Between(float least, float most) => float.Lerp(least, most, Random.Shared.NextSingle());
    }

    private void AddLeaveButton(Action? onLeave)
    {
        var row = this.Append("report-match-leave-wrap themed");
        foreach (var (key, onClick) in _config.ReportActions)
            AddButton(key, "btn-cancel report-action", onClick);
        var leave = AddButton(_config.LeaveKey, "btn-confirm", () => onLeave?.Invoke());
        leave.AnswersEscape = true;

        Button AddButton(string key, string classes, Action onClick)
        {
            var button = row.Append(new Button(), $"btn-action {classes}");
            button.Append(new GameLabel(key), "btn-action-text");
            button.OnClick(SoundType.Click, onClick);
            return button;
        }
    }
}
