namespace Hexmarch.Tests.Match;

using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using project.game.page;
using project.game.view;

/// <summary>The ready sequence and the report of a match of two teams, which only online play reaches.</summary>
public sealed class BattleOverlayScene : ViewScene
{
    private readonly List<string> _heard = [];

    protected override DocumentTemplate DefaultView => GalleryView.Template();
    protected override string ThemeSheet => "match-views";

    /// <summary>Anna, who watches, and General Ironwall lose against Carl and Dora; Dora is the best of all.</summary>
    private static Json Seats =>
        Json.List([
            Seat(1, "Anna", 1, 3),
            Seat(2, "General Ironwall", 1, 4),
            Seat(3, "Carl", 2, 2),
            Seat(4, "Dora", 2, 1),
        ]);

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TheCountdownEndsOnceAndTheReportNamesTheWinningTeam(string language)
    {
        Open(language);
        ShowReady();
        Run(1.2f);
        Look("teams-ready");
        Run(4.3f);
        Assert.Equal(["Ready", "Clock", "Clock", "Clock", "Start"], _heard);
        Run(2);
        Assert.Equal(["done"], _heard[5..]);

        ShowReport();
        Run(0.6f);
        Look("teams-report");
        Assert.All(
            AllShown("ready-player-wrap"),
            card => Assert.True(card.Find(withClass: "ready-player-name")!.WorldRect.Right < card.WorldRect.Right - 10)
        );
        var sides = AllShown("report-team-side");
        Assert.Equal([ViewTools.L("失败"), ViewTools.L("胜利")], sides.Select(side => ShownTexts(side)[0]));
        Assert.Superset(
            new HashSet<string>
            {
                "+12",
                Localization.Pair(ViewTools.L("STAT_RANK"), "+7"),
                Localization.Pair(ViewTools.L("STAT_BONUS"), "+5"),
            },
            ShownTexts(sides[1]).ToHashSet()
        );
        Assert.Contains(Localization.Pair(ViewTools.L("STAT_RANK"), "-5"), ShownTexts(sides[0]));
        Assert.DoesNotContain(ShownTexts(sides[0]), text => text.Contains(ViewTools.L("STAT_BONUS")));
        ExpectLeaveOnScreen();
        Click("BATTLE_LEAVE");
        Assert.Equal("left", _heard[^1]);
    }

    [Fact]
    public void AReportThatInterruptsTheCountdownEndsItWithoutAStart()
    {
        Open(English);
        ShowReady();
        Run(1.5f);
        ShowReport();
        Run(6);
        Assert.Equal(["Ready", "Clock"], _heard);
    }

    [Theory]
    [InlineData(4)]
    [InlineData(6)]
    [InlineData(8)]
    public void ARoomsReportHasAHeadingAndFitsTheScreen(int sides)
    {
        Open(English);
        ShowRoomReport(sides, side => Seat(side, $"The Sand Company {side}", group: 0, rank: side, isUser: side <= 2));

        Look($"room-report-{sides}");
        var place = ViewTools.L("BATTLE_PLACE").Replace("{0}", "2");
        Assert.Equal([place], ShownTexts(AllShown("report-match-title-wrap").Single()));
        ExpectLeaveOnScreen();
        Click("BATTLE_LEAVE");
        Assert.Equal(["left"], _heard);
    }

    [Fact]
    public void PartnersStandSideBySideInARoomsReport()
    {
        Open(English);
        ShowRoomReport(4, side => Seat(side, $"{side}", group: 1 + side % 2, rank: 2, isUser: side <= 2));

        Look("room-report-teams");
        Assert.Equal(["2", "4", "1", "3"], AllShown("ready-player-name").Select(name => ShownTexts(name).Single()));
        string[] notes = ["Team 1", "Team 1 · Nightmare +9", "Team 2", "Team 2 · Nightmare +9"];
        Assert.Equal(notes, AllShown("ready-player-note").Select(note => ShownTexts(note).Single()));
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ADuelsReportFitsTheScreenWithAllThatItCanSay(string language)
    {
        Open(language);
        var seats = Json.List([Seat(1, "Anna", group: 0, rank: 1), Seat(2, "General Ironwall", group: 0, rank: 2)]);
        BattleOverlay.ShowReport(Json.Object().With("playerList", seats), Config(isTeams: false), onLeave: null);
        Run(0.6f);
        Look("duel-report");
        Assert.Equal(2, AllShown("report-match-tag").Count());
        ExpectLeaveOnScreen();
    }

    private void ShowRoomReport(int sides, Func<int, Json> seat)
    {
        var config = new BattleOverlay.Config
        {
            SelfUserId = "The Sand Company 2",
            CreateDefaultCard = BattleCards.CreateDefaultCard,
            ReportActions = [("BATTLE_AGAIN", () => { })],
            EndReason = "The Sand Company 1 took your capital after 06:37",
            ReportNote = "BATTLE_UNPAID_ROOM",
        };
        var seats = Enumerable.Range(1, sides).Select(seat);
        BattleOverlay.ShowReport(Json.Object().With("playerList", Json.List(seats)), config, () => _heard.Add("left"));
        Run(0.6f);
    }

    /// <summary>Any player may write a report of a workshop map.</summary>
    [Fact]
    public void AReportThatSaysNothingOfItsPlayersIsShown()
    {
        Open(English);
        var report = Json.Parse("""{"playerList":[{},{"isUser":true},7]}""");
        Root.Add(BattleOverlay.Summary(report, BattleCards.CreateDefaultCard));
        Run(0.6f);
        Assert.Equal(3, AllShown("report-result").Count());
    }

    private void ExpectLeaveOnScreen()
    {
        var leave = Saying("BATTLE_LEAVE").SelfAndAncestors().OfType<Button>().First();
        Assert.InRange(leave.WorldRect.Bottom, 0, Root.Height - 20);
    }

    protected override void Build()
    {
        base.Build();
        GalleryView.Offer("ready", ShowReady);
        GalleryView.Offer("report", ShowReport);
    }

    private static Json Seat(int identity, string name, int group, int rank, bool isUser = true)
    {
        var detail = Json.Object()
            .With("rank", rank)
            .With("result", rank == 1 ? 1 : 2)
            .With("maxBuildCount", 14 - 2 * rank)
            .With("totalAttacks", 900 / rank)
            .With("totalDefends", 70 * rank)
            .With("trophy", rank == 1 ? 12 : -5)
            .With("bonusScore", rank == 1 ? 5 : 0)
            .With("bonusTags", Json.List(rank == 1 ? ["FIRST_CAPTURE", "FIRST_KILL"] : []));
        return Json.Object()
            .With("identity", identity)
            .With("isUser", isUser)
            .With("name", name)
            .With("group", group)
            .With("colorR", group == 1 ? 0.9f : 0.2f)
            .With("colorG", 0.3f)
            .With("colorB", group == 1 ? 0.2f : 0.9f)
            .With("user", Json.Object().With("id", name).With("name", name))
            .With("data", Json.Object().With("group", group).With("aiMode", "hell").With("difficulty", 9))
            .With("detail", detail);
    }

    private BattleOverlay.Config Config(bool isTeams = true) =>
        new()
        {
            IsMatch = true,
            TeamMode = isTeams,
            SelfUserId = "Anna",
            PlayerList = Seats,
            RuleTags = [("MATCH_TAG_NO_SKILL", false), ("MATCH_TAG_EXP", true)],
            PlaySound = _heard.Add,
            CreateCard = BattleCards.CreateCard,
            CreateReportCard = seat => BattleCards.CreateReportCard(seat, hasTrophies: true),
            ReportActions = [("BATTLE_REPLAY", () => { })],
            EndReason = "General Ironwall lost the capital after 07:43",
            ReportNote = "BATTLE_TROPHIES_KEPT",
        };

    private void ShowReady() => BattleOverlay.ShowReady(isMatch: true, () => _heard.Add("done"), Config());

    private void ShowReport() =>
        BattleOverlay.ShowReport(
            Json.Object().With("playerList", Seats),
            Config(),
            () =>
            {
                _heard.Add("left");
                BattleOverlay.Hide();
            }
        );
}
