namespace Hexmarch.Tests;

using global::Core;
using Game.Defines;

public class MapDescriptionTests
{
    /// <summary>Cards 1 and 3, consumable 11 and badges 12 and 14 are visible; card 2 and item 13 are hidden.</summary>
    private static readonly DefineModule Tables = Load();

    private static DefineModule Load()
    {
        var tables = new DefineModule();
        Card[] cards = [new() { Id = 1, Show = true }, new() { Id = 2 }, new() { Id = 3, Show = true }];
        Tool[] tools =
        [
            new()
            {
                Id = 11,
                Type = "use",
                Show = true,
            },
            new()
            {
                Id = 12,
                Type = "install",
                Show = true,
            },
            new() { Id = 13, Type = "use" },
            new()
            {
                Id = 14,
                Type = "install",
                Show = true,
            },
        ];
        tables.Register([.. cards.Select((_, i) => new object?[] { i })], row => cards[(int)row[0]!]);
        tables.Register([.. tools.Select((_, i) => new object?[] { i })], row => tools[(int)row[0]!]);
        return tables;
    }

    [Theory]
    // the map file's data; the expected cards, consumables and badges
    [InlineData("{}", "1,3", "", "12,14")]
    [InlineData("""{"openItem":true}""", "1,3", "11", "12,14")]
    [InlineData("""{"mapConfig":{"itemCardMode":true}}""", "1,3", "11", "12,14")]
    [InlineData("""{"cardList":"2,1","openItem":true,"useList":"13","installList":""}""", "2,1", "13", "")]
    [InlineData("""{"cardList":"2,x","openItem":true,"useList":"y","installList":"12,"}""", "1,3", "11", "12,14")]
    // A closed shop sells nothing, and neither does an empty one. A room's record carries a list that is not there as null.
    [InlineData("""{"openItem":false,"useList":"11"}""", "1,3", "", "12,14")]
    [InlineData("""{"openItem":true,"useList":""}""", "1,3", "", "12,14")]
    [InlineData("""{"openItem":false,"useList":null,"installList":null,"cardList":null}""", "1,3", "", "12,14")]
    // What the author forbids.
    [InlineData("""{"openItem":true,"mapConfig":{"cardDisabled":true}}""", "", "11", "12,14")]
    [InlineData("""{"openItem":true,"useList":"11","mapConfig":{"itemDisabled":true}}""", "1,3", "", "12,14")]
    [InlineData("""{"mapConfig":{"itemDisabled":true,"itemCardMode":true}}""", "1,3", "", "12,14")]
    [InlineData("""{"openItem":true,"installList":"12","mapConfig":{"badgeDisabled":true}}""", "1,3", "11", "")]
    [InlineData("""{"openItem":true,"mapConfig":{"goldDisabled":true,"itemCardMode":true}}""", "1,3", "", "")]
    public void AMapAllowsTheSameInARoomAloneAndFromTheWorkshop(string file, string cards, string use, string install)
    {
        var info = Json.Object().With("classes", "battle").With("data", Json.Parse(file));
        var hasHand = use.Length > 0 && info["data"]["mapConfig"]["itemCardMode"].Flag;
        BaseMap[] doors = [new RoomMap(), new LocalMap(), new CustomMap()];
        foreach (var map in doors)
        {
            map.Module = Tables;
            map.SetData(map is RoomMap ? Json.Object().With("mapInfo", info) : info);
            Assert.Equal(
                (cards, use, install),
                (string.Join(',', map.CardList), string.Join(',', map.UseList), string.Join(',', map.InstallList))
            );
            Assert.Equal((use.Length > 0, install.Length > 0), (map.OpenUse, map.OpenInstall));
            Assert.Equal(hasHand, map.MapConfig is { ItemCardMode: true });
        }
    }

    /// <summary>The editor does not show the rules of a versus map once it has become a stage.</summary>
    [Fact]
    public void AStageHasNoRulesOfItsOwn()
    {
        var map = new LocalMap { Module = Tables };
        map.SetData(Json.Parse("""{"classes":"stage","data":{"mapConfig":{"cardDisabled":true}}}"""));
        Assert.Null(map.MapConfig);
    }

    /// <summary>Its author sends them with the map's record, which any client may have written.</summary>
    [Fact]
    public void AMapWithTooManySidesIsRefused()
    {
        var sides = Json.List(Enumerable.Range(1, 9).Select(side => Json.Object().With("identity", side)));
        var record = Json.Object().With("data", Json.Object().With("playerList", sides));
        Assert.Throws<InvalidDataException>(() => new CustomMap { Module = Tables }.SetData(record));
    }

    [Fact]
    public void TheNextMatchOnAMapBeginsWithTheMapsOwnRules()
    {
        var map = new ChallengeMap { Module = Tables };
        map.SetData(Json.Parse("""{"cardList":"2","mapConfig":{"goldMultiplier":3,"rankRule":"score"}}"""));
        Assert.Equal((3, RankRule.Score), (map.MapConfig!.GoldMultiplier, map.MapConfig.RankRule));
        map.SetData(Json.Parse("{}"));
        Assert.Null(map.MapConfig);
        Assert.Equal([1, 3], map.CardList);
    }

    [Fact]
    public void AMatchMapFillsMissingFieldsFromTheMapFile()
    {
        var map = new MatchMap("101", "match") { Module = Tables };
        map.SetData(Json.Parse("""{"id":"","mapInfo":{"id":101}}"""));
        map.ApplyMapData(
            Json.Parse("""{"seed":7,"playerList":[{},{},{}],"type":"defend","mapConfig":{"rankRule":"buildCount"}}""")
        );
        Assert.Equal(
            (true, 7, 3, "countdown", 1f),
            (map.IsPreview, map.Seed, map.PlayerNumber, map.EndType, map.MapConfig!.GoldMultiplier)
        );
    }

    [Theory]
    [InlineData("1202", "single/1202")]
    [InlineData("a:b", "single/a_b")]
    [InlineData("../../secret", "single/__")]
    public void AnIdCannotEscapeItsFolder(string id, string expected)
    {
        var path = Path.GetFullPath(Game.Global.SingleMapWithId(id));
        Assert.StartsWith(Path.Combine(Path.GetFullPath(Machine.ContentFolder), expected), path);
    }
}
