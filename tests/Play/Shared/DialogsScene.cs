namespace Hexmarch.Tests;

using Game.Managers;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using project.game.view;

/// <summary>The shared dialogs of the main menu: input, rewards, the shop, zones, replays and titles.</summary>
public sealed class DialogsScene : ViewScene
{
    private const string Rewards = """
        [{"type": "user", "id": 1, "number": 300, "data": {"key": "gold"}},
         {"type": "title", "titleRef": {"key": "veteran", "name": "title.veteran"}},
         {"type": "Item", "id": "cannon", "number": 0},
         {"type": "user", "id": 1, "number": 50, "data": {"key": "gold"}}]
        """;

    private const string Zones = """
        [{"name": "East", "signal": 200}, {"name": "West", "signal": 201.9}, {"name": "South", "signal": 501}, {"name": "North", "signal": -1}]
        """;

    private static readonly int[] Packs = [60, 300, 680, 980, 1980, 3280, 6480];

    private readonly List<string> _answers = [];

    protected override DocumentTemplate DefaultView =>
        GalleryView.Template(
            "InputDialog",
            "DiamondBuyDialog",
            "RechargePage",
            "NetworkDialog",
            "RecordDialog",
            "TitleDialog"
        );

    protected override void Build()
    {
        base.Build();
        CacheTools.LoadPlayer("gallery");
        var input = Root.Append(new InputDialog());
        var buy = Root.Append(new DiamondBuyDialog());
        var recharge = Root.Append(new RechargePage());
        var zones = Root.Append(new NetworkDialog());
        var records = Root.Append(new RecordDialog());
        var product = new DiamondProductInfo(
            "slot",
            ViewTools.L("购买地图"),
            "Data",
            "customMapNum",
            DiamondPrice: 120
        );
        var packs = Packs.Select(amount => new RechargePackInfo($"pack{amount}", amount, $"¥{amount / 10}"));

        GalleryView.Offer("input", () => input.Show(ViewTools.L("输入昵称"), "Mara", Answer));
        GalleryView.Offer("reward", () => RewardDialog.Show(Json.Parse(Rewards)));
        GalleryView.Offer("buy", () => buy.Show(product, 120, () => Answer("bought"), () => Answer("recharge")));
        GalleryView.Offer("too poor", () => buy.Show(product, 119, () => Answer("bought"), () => Answer("recharge")));
        GalleryView.Offer(
            "recharge",
            () => recharge.Show(119, packs, pack => Answer(pack.PackId), () => Answer("closed"))
        );
        GalleryView.Offer("zones", () => zones.Show(Json.Parse(Zones), selectedIndex: 0, Answer));
        GalleryView.Offer("save replays", () => SaveRecords(12));
        GalleryView.Offer("replays", () => records.Show(Answer));
        GalleryView.Offer("titles", () => TitleDialog.ShowTitle(Json.Parse("[1, 2]"), currentTitleId: 1, Answer));
    }

    private void Answer<T>(T answer) => _answers.Add($"{answer}");

    private static void SaveRecords(int count)
    {
        string[] types = ["challenge", "room", "endless", "match"];
        string[] results = ["success", "fail", "finish"];
        for (var id = 1; id <= count; id++)
        {
            var type = types[id % types.Length];
            var record = Json.Object().With("id", id).With("mapType", type).With("mapClasses", "battle");
            record["mapName"] = type == "room" ? "<b>BTN_DONE" : $"Three Rivers {id}";
            record["result"] = results[id % results.Length];
            record["duration"] = 65 + 60 * id;
            record["score"] = type == "endless" ? 1200 : 0;
            record["timestamp"] = 1_798_000_000 + 4000 * id;
            GameSingleManager.single.SaveRecord(record);
        }
    }

    private void OpenDialog(string button)
    {
        Settle();
        Click(button);
        Settle();
    }

    [Theory]
    [InlineData(Chinese)]
    [InlineData(English)]
    public void InputIsTrimmedAndBlankInputCannotBeConfirmed(string language)
    {
        Open(language);
        OpenDialog("input");
        Type(" 将军 ");
        Look("input");
        Click("BTN_CONFIRM");
        Assert.Null(Panel.Focus);

        OpenDialog("input");
        Assert.Equal("Mara", Root.Find<TextField>()!.Value);
        for (var i = 0; i < 4; i++)
            Press(Key.Backspace);
        Type("  ");
        Click("BTN_CONFIRM");
        Click(Root.Find<TextField>()!);
        Press(Key.Enter);
        Type("Ode");
        Press(Key.Enter);

        OpenDialog("input");
        Click("BTN_CANCEL");
        Assert.Equal(["Mara 将军", "Ode"], _answers);
    }

    [Fact]
    public void AShowDuringTheExitFadeKeepsTheDialogAndOneWithoutItsTemplateIsRefused()
    {
        Open(Chinese);
        OpenDialog("input");
        Click("BTN_CANCEL");
        Root.Find<InputDialog>()!.Show("Again", "", Answer);
        Settle();
        Assert.Equal(1, Shown("dialog-panel").Computed.Opacity);
        Assert.Equal(1, Shown("dialog-panel").Computed.Scale.X);

        var error = Assert.Throws<InvalidOperationException>(() => new CodeInputDialog());
        Assert.Contains("<Uses template=\"CodeInputDialog\" />", error.Message);
    }

    [Theory]
    [InlineData(Chinese)]
    [InlineData(English)]
    public void RewardsAreShownInTheirOrderUntilTheyAreConfirmed(string language)
    {
        Open(language);
        RewardDialog.Show(Json.List());
        OpenDialog("reward");
        Look("reward");
        var dialog = Assert.Single(Root.FindAll<RewardDialog>());
        Assert.Equal(["300", language == English ? "Veteran" : "老兵", "50"], ShownTexts(Shown("reward-dialog-body")));
        Assert.All(dialog.FindAll<IconView>(), icon => Assert.NotNull(icon.Style.BackgroundImage));
        Click("BTN_CONFIRM");
        Settle();
        Assert.Null(dialog.Parent);
    }

    [Theory]
    [InlineData(Chinese)]
    [InlineData(English)]
    public void APurchaseNeedsItsPriceAndOtherwiseLeadsToTheRecharge(string language)
    {
        Open(language);
        OpenDialog("buy");
        Look("buy");
        Assert.Empty(AllShown("diamond-buy-price--insufficient"));
        Click("COLLECTION_BUY");
        OpenDialog("buy");
        ClickBeside();

        OpenDialog("too poor");
        Look("too-poor");
        Saying("DIAMOND_INSUFFICIENT");
        Click("DIAMOND_GET");
        Saying("DIAMOND_INSUFFICIENT_TIP", Shown("toast"));

        Run(2.5f);
        OpenDialog("recharge");
        Look("recharge");
        Assert.Equal(4, AllShown("recharge-icon--chest").Count);
        Scroll(-20);
        Settle();
        Click("¥648");
        Click(Shown("page-back-btn"));
        Assert.Equal(["bought", "recharge", "pack6480", "closed"], _answers);
    }

    [Theory]
    [InlineData(Chinese)]
    [InlineData(English)]
    public void OnlyAReachableZoneOtherThanTheOneInUseCanBeConfirmed(string language)
    {
        Open(language);
        OpenDialog("zones");
        Assert.Equal(["200ms", "201ms", "501ms", "--"], AllShown("network-latency").SelectMany(ShownTexts));
        Assert.Equal(4, AllShown("signal-dot").DistinctBy(dot => dot.Computed.BackgroundColor).Count());
        foreach (var zone in new[] { "North", "East", "West" })
        {
            Click(zone);
            Look("zones");
            Click("BTN_CONFIRM");
        }
        Assert.Equal(["1"], _answers);
    }

    [Theory]
    [InlineData(Chinese)]
    [InlineData(English)]
    public void ReplaysAreListedNewestFirstAndCanBeDeleted(string language)
    {
        // A map's name is shown as it is, also when it looks like a key.
        AllowLayoutFault(">BTN_DONE");
        Open(language);
        SaveRecords(12);
        OpenDialog("replays");
        string[] texts =
        [
            ViewTools.L("MAP_TYPE_BATTLE"),
            "<b>BTN_DONE",
            ViewTools.L("RESULT_SUCCESS"),
            "10:05",
            $"{new DateTime(2026, 12, 23, 14, 26, 40, DateTimeKind.Utc).ToLocalTime():yyyy-MM-dd HH:mm:ss}",
        ];
        Assert.Equal(texts, ShownTexts(AllShown("record-item")[3]));
        Click("BTN_WATCH_REPLAY");
        Click("Three Rivers 11");
        Look("replays");
        DeleteFirst();
        Click(AllShown("record-delete-btn")[0]);
        Click("BTN_WATCH_REPLAY");
        Assert.Null(GameSingleManager.single.GetRecord(12));

        OpenDialog("replays");
        Click("Three Rivers 11");
        DeleteFirst();
        Click("BTN_WATCH_REPLAY");
        Assert.Equal(["11"], _answers);
        while (AllShown("record-delete-btn").Count > 0)
            DeleteFirst();
        Look("no-replays");
        Saying("RECORD_EMPTY");

        void DeleteFirst()
        {
            Settle();
            Click(AllShown("record-delete-btn")[0]);
        }
    }

    [Theory]
    [InlineData(Chinese)]
    [InlineData(English)]
    public void OnlyAnOwnedTitleOtherThanTheOneWornCanBeConfirmed(string language)
    {
        Open(language);
        OpenDialog("titles");
        Look("titles");
        Saying("TAG_CURRENT", Shown("list-item--selected"));
        Click("BTN_CONFIRM");
        Click(AllShown("list-item--locked")[0]);
        Click("BTN_CONFIRM");
        Click(language == English ? "Conqueror" : "征服者");
        Click("BTN_CONFIRM");
        OpenDialog("titles");
        Click("TAG_NO_TITLE");
        Click("BTN_CONFIRM");
        Assert.Equal(["2", "0"], _answers);
    }

    [Theory]
    [InlineData("zones")]
    [InlineData("replays")]
    [InlineData("titles")]
    [InlineData("recharge")]
    public void TheWheelScrollsEveryList(string button)
    {
        Open(Chinese);
        SaveRecords(12);
        OpenDialog(button);
        var list = Root.FindAll<ScrollView>().Single(IsShown);
        list.Style.MaxHeight = 200;
        MoveTo(Centre);
        MoveTo(Middle(list));
        Scroll(-1);
        Settle();
        Assert.Equal(100, list.Offset.Y, 0.01f);
    }
}
