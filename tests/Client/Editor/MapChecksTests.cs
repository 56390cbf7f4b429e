namespace Hexmarch.Tests;

using Kiv;

/// <summary>Each case breaks a valid map: capitals at 0,-6 and 0,6 and a house between them, on one road.</summary>
public sealed class MapChecksTests : WithDraft
{
    private readonly Json _data = Json.Object();
    private readonly Json _own,
        _enemy,
        _house;

    public MapChecksTests()
    {
        _own = Place("camp", 0, -6, identity: 1);
        _house = Place("house", 0, 0);
        _enemy = Place("camp", 0, 6, identity: 2);
        Draw("road", (0, -6), (0, 6));
    }

    [Theory]
    [InlineData("nothing", "battle", null, null)]
    [InlineData("a gate in the open", "battle", null, null)]
    [InlineData("a lone house", "battle", "该建筑未链接其他建筑，请检查", "5,0")]
    [InlineData("a capital of nobody", "battle", "该基地未设置身份，请检查", "0,6")]
    [InlineData("a capital of nobody", "unknown", null, null)]
    [InlineData("two capitals of the player", "battle", "一个玩家不可设置多个基地，请检查", "0,6")]
    [InlineData("computers only", "battle", "未设置玩家基地，请检查", null)]
    [InlineData("a computer with a house only", "battle", "未设置电脑{0}基地，请检查", "0,0")]
    [InlineData("alone", "battle", "非单人模式需设置敌对势力，请检查", null)]
    [InlineData("alone, for one", "battle", "单人模式需设置叛军或敌对势力，请检查", null)]
    [InlineData("alone, rebels", "battle", null, null)]
    [InlineData("alone in a team", "battle", "非单人模式需设置敌对势力，请检查", null)]
    [InlineData("alone in a team, for one", "battle", "单人模式需设置叛军或敌对势力，请检查", null)]
    [InlineData("alone in a team, for one, rebels", "battle", null, null)]
    [InlineData("partners", "battle", "非单人模式需设置敌对势力，请检查", null)]
    [InlineData("partners, for one", "battle", "单人模式需设置叛军或敌对势力，请检查", null)]
    [InlineData("partners, rebels", "battle", null, null)]
    [InlineData("partners, a third side", "battle", null, null)]
    [InlineData("alone, rebels, versus", "battle", "非单人模式需设置其他势力，请检查", null)]
    [InlineData("partners, rebels, versus", "battle", null, null)]
    [InlineData("a gap in the road", "battle", "EDITOR_OUT_OF_REACH", "0,6")]
    [InlineData("rebels apart", "battle", "EDITOR_OUT_OF_REACH", "5,0")]
    [InlineData("houses apart", "battle", null, null)]
    [InlineData("houses apart, a rebellion there", "battle", "EDITOR_OUT_OF_REACH", "5,0")]
    [InlineData("an event", "battle", null, null)]
    [InlineData("an event, its house gone", "battle", "EDITOR_EVENT_WITHOUT_TARGET", null)]
    [InlineData("an event, its house gone, another house", "battle", "EDITOR_EVENT_WITHOUT_TARGET", null)]
    [InlineData("a great base without a team", "battle", "该建筑必须选择队伍，请检查", "0,3")]
    [InlineData("two great bases of a team", "battle", "该建筑同队伍只能有一个，请检查", "0,-3")]
    [InlineData("waves without a path", "battle", "基地路径设置错误，请检查", "0,3")]
    [InlineData("waves off the roads", "battle", "基地路径有变动，请重新设置", "0,3")]
    [InlineData("waves to a house", "battle", "基地的路径终点必须是基地，请重新设置", "0,3")]
    [InlineData("a harbour inland", "battle", "该建筑需放置在海岸指定位置，请检查", "0,0")]
    [InlineData("a wharf on land", "battle", "该建筑需放置在河道指定位置，请检查", "0,0")]
    [InlineData("a storm without a path", "battle", "该元素未设置路径，请检查", "0,2")]
    [InlineData("a storm whose road is gone", "battle", "该元素路径有变动，请重新设置", "0,2")]
    [InlineData("a storm beside its path", "battle", "该元素需要放置在路径上，请检查", "0,2")]
    [InlineData("nothing", "fight", "争夺战未设置目标，请检查", null)]
    [InlineData("an empty goal", "fight", "争夺战目标设置错误，请检查", null)]
    [InlineData("the house as goal", "fight", "目标需设置为叛军，请检查", "0,0")]
    [InlineData("rebels as goal", "fight", null, null)]
    [InlineData("nothing", "defend", "防守战未设置召唤点，请检查", null)]
    [InlineData("wraiths", "defend", null, null)]
    [InlineData("wraiths, alone in a team", "defend", "非单人模式需设置其他势力，请检查", null)]
    [InlineData("wraiths, alone, for one", "defend", null, null)]
    [InlineData("wraiths to the house", "defend", null, null)]
    [InlineData("wraiths to the house, alone, for one", "defend", "EDITOR_WAVES_MISS_CAPITAL", "0,-3")]
    public void TheFirstFaultIsNamedWithItsPlace(string changes, string type, string? expected, string? cell)
    {
        foreach (var change in changes.Split(", "))
            Change(change);

        var fault = new MapChecks(Draft, type, _data) { IsVersus = changes.Contains("versus") }.Check();

        Assert.Equal(expected, fault?.Key);
        Assert.Equal(cell, fault?.Cell is { } place ? MathTools.ToString(place) : null);
    }

    [Fact]
    public void SeatsFollowTheOwnersOfTheCapitals()
    {
        Assert.Equal(
            """[{"identity":1,"name":"","data":{"group":0}},"""
                + """{"identity":2,"name":"","data":{"aiMode":"easy","characterId":0,"group":0,"difficulty":0}}]""",
            Draft.GetPlayerList().ToString()
        );

        _enemy["player"]["aiMode"] = "hell";
        GiveTo(new(0, 6), 5);
        GiveTo(new(0, -6), 0);
        var seat = Assert.Single(Draft.GetPlayerList());
        Assert.Equal((5, "hell"), (seat["identity"].Int, seat["data"]["aiMode"].Text));

        GiveTo(new(0, 6), 1);
        Assert.False(_enemy["player"].Has("aiMode"));
    }

    [Theory]
    [InlineData(499, "easy", 0, "9 1 4")]
    [InlineData(500, "normal", 0, "9 2")]
    [InlineData(2000, "hard", 0, "9 2 5")]
    [InlineData(2001, "hell", 3, "9 3 6 7")]
    public void AutomaticTagsAreRenewedAndChosenOnesStay(int blocks, string aiMode, int difficulty, string expected)
    {
        _enemy["player"].With("aiMode", aiMode).With("difficulty", difficulty);
        var map = Json.Object().With("tags", Json.List(["3", "9", "6"]));
        map.ObjectAt("data")["playerList"] = Draft.GetPlayerList();

        MapTags.SaveTags(map, blocks);

        Assert.Equal(expected, string.Join(' ', map["tags"].Select(tag => tag.Text)));
    }

    private void GiveTo(Vector2Int cell, int identity)
    {
        var record = Draft.Elements.GetElementInfo(cell)!;
        record["detail"]["identity"] = identity;
        Draft.Elements.SaveElement(record);
    }

    private void Change(string change)
    {
        Action apply = change switch
        {
            "a gate in the open" => () =>
            {
                Draw("road", (5, -1), (5, 1));
                Draw("wall", (4, -1), (6, 0));
            },
            "a lone house" => () => Place("house", 5, 0),
            "a capital of nobody" => () => GiveTo(new(0, 6), 0),
            "two capitals of the player" => () => GiveTo(new(0, 6), 1),
            "computers only" => () => GiveTo(new(0, -6), 3),
            "a computer with a house only" => () => GiveTo(new(0, 0), 3),
            "alone" => () => Draft.Erase("Builds", new(0, 6)),
            "alone in a team" => () =>
            {
                Draft.Erase("Builds", new(0, 6));
                _own["player"]["group"] = 1;
            },
            "partners" => () => _own["player"]["group"] = _enemy["player"]["group"] = 1,
            "a third side" => () => Place("camp", 0, 3, identity: 3),
            "for one" => () => _data["single"] = true,
            "rebels" => () => Place("outpost", 0, -3),
            "a gap in the road" => () =>
            {
                Place("house", 0, 3);
                Draft.Erase("Roads", new(0, 1));
            },
            "rebels apart" => () =>
            {
                Place("outpost", 5, 0);
                Place("house", 5, 3);
                Draw("road", (5, 0), (5, 3));
            },
            "houses apart" => () =>
            {
                Place("house", 5, 0);
                Place("house", 5, 3);
                Draw("road", (5, 0), (5, 3));
            },
            "a rebellion there" => () => AddEvent("Rebellion", "5,0"),
            "an event" => () => AddEvent("TypeChange", "0,0"),
            "its house gone" => () => Draft.Erase("Builds", new(0, 0)),
            "another house" => () => Place("house", 0, 0),
            "a great base without a team" => () => Place("bigBase", 0, 3),
            "two great bases of a team" => () =>
            {
                Place("bigBase", 0, 3)["group"] = 1;
                Place("bigBase", 0, -3)["group"] = 1;
            },
            "waves without a path" => () => SendWaves(""),
            "waves off the roads" => () => SendWaves("0,3|4,4"),
            "waves to a house" => () => SendWaves("0,3|0,0"),
            "a harbour inland" => () => Draft.Elements.GetElementInfo(new(0, 0))!["id"] = Element("shipyard").Id,
            "a wharf on land" => () => Draft.Elements.GetElementInfo(new(0, 0))!["id"] = Element("wharf").Id,
            "a storm without a path" => () => Place("storm", 0, 2),
            "a storm whose road is gone" => () => Place("storm", 0, 2)["positions"] = "0,-6|0,6|0,-6",
            "a storm beside its path" => () => Place("storm", 0, 2)["positions"] = "0,-6|0,0|0,-6",
            "an empty goal" => () => _data["target"] = "3,3",
            "the house as goal" => () => _data["target"] = "0,0",
            "rebels as goal" => () =>
            {
                _house["defaultIdentity"] = 99;
                _data["target"] = "0,0";
            },
            "wraiths" => () => Place("call", 0, -3)["positions"] = "0,-3|0,-6",
            "wraiths to the house" => () => Place("call", 0, -3)["positions"] = "0,-3|0,0",
            "nothing" or "versus" => () => { },
            _ => throw new ArgumentException(change),
        };
        apply();

        void AddEvent(string action, string target) =>
            Draft.Events.AddEvent(
                Json.Object()
                    .With("actionParams", Json.List([action]))
                    .With("target", Json.Object().With("position", target))
            );

        void SendWaves(string path) => Place("bigBase", 0, 3).With("group", 1).With("allPositions", Json.List([path]));
    }
}
