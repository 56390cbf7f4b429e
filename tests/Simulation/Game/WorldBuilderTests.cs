/*
 * Turns stored maps, seat lists and configuration lists into worlds and checks what the builder
 * makes of good, odd and oversized input. Local is the path for JSON: it seats the players, hands
 * over the elements made by Element, and readies the match. Online, inside its own test, does the
 * same for positional lists made by Thing. Most tests then read the players, buildings and areas
 * of the finished world, and those about waves and limits also let it run.
 */
namespace Hexmarch.Tests;

using global::Game;
using global::Core.Defines;
using global::Game.Defines;

public class WorldBuilderTests
{
    private const int House = 106;
    private const int Base = 102;
    private const int Machine = 126;
    private const int GreatBase = 116;
    private const int Gate = 125;
    private const int Boulder = 61;
    private const int Flames = 63;
    private const int WraithGate = 68;
    private const int RaidersTent = 122;

    /// <summary>
    /// Only the cell is put in quotes. The detail goes in as raw JSON, so it must be a complete
    /// object; an empty one means that nothing is set.
    /// </summary>
    private static string Element(int id, string cell, string detail = "{}") =>
        $$"""{"id":{{id}},"offset":"{{cell}}","detail":{{detail}}}""";

    /// <summary>
    /// The steps depend on their order: seats first, then the players that elements call for, then
    /// the elements themselves, and Ready last. Elements are plain objects rather than strings so
    /// that a test can also pass null or broken text.
    /// </summary>
    private static Match Local(Action<Match.Map>? map, string seats, params object?[] elements)
    {
        var match = new Match(map: map, content: true);
        // These two roads form the only network, from 2,2 over 10,2 to 10,9. Routes in the tests
        // that should work run along it, and a route elsewhere finds no road.
        match.Road(2, 2, 10, 2).Road(10, 2, 10, 9);
        var render = match.Core.GetModule<RenderLocalModule>()!;
        render.MapInfoPlayer(
            match.Logic.Map!,
            Json.Parse(seats),
            new()
            {
                FormatBuildConfigFunc = config =>
                    config.Members.ToDictionary(entry => entry.Key, entry => entry.Value.Int),
                DefaultHeroInfo = new([new(3, new("3|1|0|0|0|0|0|0")), new(4, new("4|1|0|0|0|0|0|0"))]),
            }
        );
        render.MapInfoPlayer(elements);
        render.MapInfo(elements);
        match.Logic.Ready();
        return match;
    }

    /// <summary>A changed client may name what is made for a building: troops would defend 40 % better.</summary>
    [Theory]
    [InlineData(52, 52)]
    [InlineData(51, 0)]
    [InlineData(9, 0)]
    public void ACharacterWearsOnlyItsOwnSkin(int named, int worn)
    {
        // The seat plays character 2, and of the three skins named only 52 is kept. The others
        // become 0 instead of failing the seat.
        var match = Local(
            map: null,
            $$"""[{ "identity": 1, "isUser": true, "user": { "characterSkin": {{named}}, "characterId": 2 } }]"""
        );
        Assert.Equal(worn, match.Logic.GetPlayer(1)!.account.characterSkin);
    }

    /// <summary>Rooms send a seat without its brain, so only the campaign may use it.</summary>
    [Theory]
    [InlineData(AiMode.Easy, 1, 40)]
    [InlineData(AiMode.Hard, 1, 60)]
    [InlineData(AiMode.Hell, 1, 60)]
    [InlineData(AiMode.Custom, 1, 100)]
    [InlineData(AiMode.Custom, 2, 110)]
    public void OpponentsKnowLessInTheCampaignAndAreAlertInDuels(AiMode mode, int seats, int brain)
    {
        var ai = new GameAiModule();
        var match = new Match(map: map => map.AiMode = mode, content: true);
        // The module has to be known to the logic before the seats are read, since the agent asked
        // for at the end comes from it.
        match.Logic.SetAiModule(match.Core.RegisterModule(ai));
        match
            .Core.GetModule<RenderLocalModule>()!
            .MapInfoPlayer(
                match.Logic.Map!,
                Json.List(
                    Enumerable
                        .Range(1, seats)
                        .Select(side =>
                            Json.Parse(
                                $$"""{ "identity": {{side}}, "data": { "aiMode": "easy", "brain": 40, "hardBrain": 60 } }"""
                            )
                        )
                ),
                new()
            );
        // The seats all say easy, 40 and 60, so the differences come from the mode of the map and
        // the number of seats. Easy uses 40, Hard and Hell use 60, and Custom ignores both
        // numbers: 100 for a lone seat, 110 for two.
        Assert.Equal(brain, ai.GetAgent(1)!.brain);
    }

    /// <summary>Anybody may write a map, and the battle shows these names on the ground.</summary>
    [Fact]
    public void NamesOfAMapAreShortAndHaveOneLine()
    {
        const string name = "The Old Mill\nby the River\n\n\nand its miller";
        // One detail serves a building, an item and an area, so all three are held to the same
        // rule for names.
        var detail = Json.Object().With("name", name).With("templateId", 7).ToString();
        var match = Local(
            map: null,
            Json.List([Json.Object().With("identity", 1).With("name", name)]).ToString(),
            Element(House, "2,2", detail),
            Element(Boulder, "7,2", detail),
            Element(Flames, "6,2", detail)
        );
        var logic = match.Logic;
        // The line breaks vanish without a space in their place, hence "Millby". What is left has
        // 24 characters for a player and 14 for things on the map.
        Assert.Equal("The Old Millby the River", logic.GetPlayer(1)!.name);
        Assert.Equal("The Old Millby", logic.FindBuild("2,2")!.IdProp.Name);
        Assert.Equal("The Old Millby", logic.ItemList[0].IdProp.Name);
        Assert.Equal("The Old Millby", logic.AreaList[0].IdProp.Name);
    }

    [Fact]
    public void AStoredMapBecomesAWorld()
    {
        using var log = PlatformLog.Capture();
        var match = Local(
            map =>
            {
                map.AiMode = AiMode.Custom;
                map.MapConfig = new() { GoldSpeedMultiplier = 2 };
            },
            """
            [{"identity":1,"isUser":true,"user":{"name":"安娜","id":"u7","characterId":2,"characterLevel":5,"buildConfig":{"train":12}},"data":{"group":1}},
             {"identity":2,"data":{"group":2,"aiMode":"hell","difficulty":4}}, {"identity":3,"name":"石头","data":{"characterId":5}}]
            """,
            Element(Base, "2,2", """{"identity":1,"health":-40,"name":"家"}"""),
            Element(Base, "10,2", """{"identity":2,"health":30}"""),
            Element(House, "10,9", """{"identity":3,"health":20,"allHealth":77,"shieldHealth":-9,"notControl":true}"""),
            Element(Machine, "4,4"),
            Element(Machine, "5,5", """{"name":"大炮"}"""),
            Element(Machine, "6,6"),
            Element(House, "8,8", """{"defaultIdentity":99,"health":10,"templateId":1}"""),
            Element(House, "9,9", """{"group":2}"""),
            Element(Gate, "12,12", """{"allPositions":["1,1|2,2","3,3"]}"""),
            Element(Boulder, "7,7", """{"health":15}"""),
            Element(
                Flames,
                "6,2",
                """{"templateId":7,"actionType":4,"positions":"2,2|10,2|2,2","intervalTime":5,"number":3,"openSustainedTime":99}"""
            ),
            Element(Flames, "3,9", """{"templateId":7,"actionType":4,"positions":"1,9|3,9"}"""),
            Element(Flames, "3,3", """{"templateId":999}"""),
            Element(9999, "1,1"),
            "{",
            Element(House, "nowhere"),
            null
        );

        // Players 99 and 12 have no seat. The first comes from a defaultIdentity, the second from
        // a building that names only group 2, whose account is 10 plus the group.
        var logic = match.Logic;
        Assert.Equal(
            [
                (1, "安娜", "u7", 2, 5, 0),
                (2, "电脑-1", "2", 1, 11, 4),
                (3, "石头", "3", 5, 0, 0),
                (99, "叛军", "", 0, 0, 0),
                (12, "蓝队", "", 0, 0, 0),
            ],
            logic.PlayerList.Select(side =>
                (
                    side.id,
                    side.name,
                    side.userId,
                    side.account.characterId,
                    side.account.characterLevel,
                    side.account.Difficulty
                )
            )
        );
        Assert.Equal([AiMode.Easy, AiMode.Hell, AiMode.Easy], logic.PlayerList.Take(3).Select(side => side.aiMode));
        Assert.Equal(12, logic.GetPlayer(1)!.account.strengthenMap["train"]);
        // Computer players begin with different heroes, and do not share them.
        int[][] heroes =
        [
            [3, 4],
            [4, 3],
        ];
        // Sorted by the first hero, because the rule is only that the two orders differ, not which
        // seat gets which.
        Assert.Equal(
            heroes,
            new[] { 2, 3 }.Select(id => logic.GetPlayer(id)!.account.heroMap.Keys.ToArray()).OrderBy(ids => ids[0])
        );

        var home = logic.FindBuild("2,2")!;
        // The stored health is -40 and the building holds 40, so the sign is dropped. The shield
        // of -9 further down becomes 9 in the same way.
        Assert.Equal(
            ("家", true, 40, 1, 5000, home),
            (
                home.GetName(),
                home.CustomName,
                home.BattleProp.Health,
                home.ParentLevel,
                home.CoinInterval,
                logic.GetPlayer(1)!.baseBuild
            )
        );
        // Machines without a name are told apart by letters. The named one gets no mark and uses
        // up no letter, so the third machine is B and not C.
        Assert.Equal([" A", "", " B"], new[] { "4,4", "5,5", "6,6" }.Select(cell => logic.FindBuild(cell)!.mark));
        Assert.Equal(60, logic.FindBuild("12,12")!.BattleProp.ShieldHealth);
        var house = logic.FindBuild("10,9")!;
        // allHealth is added to the capacity from the table rather than replacing it. The house
        // marked notControl also keeps its parent key and its owner in the Fix values.
        Assert.Equal(
            (match.Tables.GetBuild("house")!.Levels[0].Attr.AllHealth + 77, 9, "train", 3),
            (house.BattleProp.AllHealth, house.BattleProp.AllShieldHealth, house.FixParentKey, house.FixIdentity)
        );
        // The gate names neither a player nor a group and so stays with account 0.
        Assert.Equal(
            [99, 12, 0],
            new[] { "8,8", "9,9", "12,12" }.Select(cell => logic.FindBuild(cell)!.GetAccountId())
        );
        // Each string is a route of its own and the bar separates the cells within it, so two
        // strings give two routes.
        Assert.Equal(
            [
                [new(1, 1), new(2, 2)],
                [new Vector2Int(3, 3)],
            ],
            logic.FindBuild("12,12")!.allPositions
        );
        Assert.Equal(("bigRock", 15), (Assert.Single(logic.ItemList).GetKey(), logic.ItemList[0].BattleProp.Health));

        // Only two of the three flames remain, as template 999 is unknown. For the first, 5
        // seconds times 3 gives 15000 ms, and the 99 in the detail does not count. It stands on
        // 6,2, four cells along the route from 2,2, so its index is 4. The second has no road from
        // 1,9 to 3,9 and cannot move.
        Assert.Equal(
            [(15000L, true, 4), (0L, false, 0)],
            logic.AreaList.Select(area => (area.OpenSustainedTime, area.CanMove, area.MoveProp.index))
        );
        string[] errors = ["area template 999", "damaged"];
        // The bad entries at the end of the list must be reported and passed over, not stop the
        // world from being built.
        Assert.All(errors, error => Assert.Contains(log.Lines, line => line.Text.Contains(error)));
        // The patrol is under way.
        match.Run(20_000);
        Assert.NotEqual(new(6, 2), logic.AreaList[0].GetPosition());
        Errors.Expect("left out");
    }

    /// <summary>Four corners, each with a great base beside its capital. The fourth side takes that of the first.</summary>
    [Theory]
    // the teams of the map, those of the room; who holds the great bases, and who is left
    [InlineData("1234", "1234", "11 12 13 14", "2 3 4")]
    [InlineData("1234", "1122", "11 11 12 12", "3 4")]
    [InlineData("1234", "2211", "12 12 11 11", "3 4")]
    [InlineData("1234", "2121", "12 11 12 11", "2 4")]
    [InlineData("1234", "0000", "1 2 3 4", "2 3 4")]
    [InlineData("1234", "0220", "1 12 12 4", "2 3 4")]
    [InlineData("0000", "1122", "11 11 12 12", "3 4")]
    public void ATeamsBuildingBelongsToTheTeamOfTheSeatInItsCorner(
        string ofMap,
        string ofRoom,
        string holders,
        string left
    )
    {
        (int X, int Y)[] corners = [(2, 2), (20, 2), (20, 20), (2, 20)];
        // Each character of ofRoom is the team of one seat, and 0 means no team. The spaces
        // between the closing braces keep them apart from the end of the interpolation.
        var seats = ofRoom.Select(
            (team, seat) => $$"""{"identity":{{seat + 1}},"data":{"aiMode":"easy","group":{{team}} } }"""
        );
        // Each corner gets a capital with the team of the map and, three cells to the right, a
        // great base whose group is the number of the corner. That number is no team: it has to be
        // translated through the seat in that corner.
        var elements = corners.SelectMany(
            (corner, seat) =>
                new[]
                {
                    Element(
                        Base,
                        $"{corner.X},{corner.Y}",
                        $$$"""{"identity":{{{seat + 1}}},"player":{"group":{{{ofMap[seat]}}} },"health":30}"""
                    ),
                    Element(
                        GreatBase,
                        $"{corner.X + 3},{corner.Y}",
                        $$"""{"group":{{seat + 1}},"groupOnly":1,"health":60}"""
                    ),
                }
        );
        var logic = Local(map: null, $"[{string.Join(',', seats)}]", [.. elements]).Logic;
        var bases = corners.Select(corner => logic.FindBuild(new Vector2Int(corner.X + 3, corner.Y))!).ToList();
        // A team's account is 10 plus its number, and a seat without a team holds the building
        // itself. With room teams 2121 the corners give 12 11 12 11, and with 0220 they give 1 12
        // 12 4. The team of the map makes no difference: 1234 and 0000 give the same holders for
        // 1122.
        Assert.Equal(holders, string.Join(' ', bases.Select(build => build.GetAccountId())));

        var captor = logic.MakeUnit(logic.GetPlayer(4)!.account, new(5, 2), 1, 1, 1, 50)!;
        // Losing the great base beats everyone who shared it. With 2121 the first base belongs to
        // team 2, which is seats 1 and 3, so 2 and 4 are left.
        logic.ChangeBuild(captor, bases[0]);
        Assert.Equal(
            left,
            string.Join(
                ' ',
                logic.PlayerList.Where(side => side is { isPlayer: true, live: true }).Select(side => side.id)
            )
        );
        // The building must have left the old owner's list when it joined the new one.
        Assert.Single(logic.PlayerList, side => side.buildList.Contains(bases[0]));
        var beaten = logic.PlayerList.Where(side => !side.live).ToList();
        Assert.All(beaten, side => Assert.Equal((4, true), (side.beatenBy?.id, side.hasLostGreatBase)));
        // One capture counts as a kill for each side that it beats, so two partners count as two.
        Assert.Equal(beaten.Count, logic.GetPlayer(4)!.totalKills);
    }

    /// <summary>Anybody can publish a map, and everybody in a room has to compute all that it sends.</summary>
    [Theory]
    // Hundreds of gates with no time between their waves, and buildings with hundreds of routes, which send twice a minute.
    [InlineData(WraithGate, 400, 1, 1000)]
    [InlineData(RaidersTent, 4, 400, 200)]
    public void AMapSendsOnlySoManyTroops(int kind, int senders, int routes, int troops)
    {
        // The route runs back and forth a hundred times, so that units are still under way when
        // they are counted after a minute.
        var way = string.Join('|', Enumerable.Repeat("2,2|10,2", 100));
        var ways = string.Join(',', Enumerable.Repeat($"\"{way}\"", routes));
        var template = kind == WraithGate ? 6 : 9;
        // The route is given both as positions and as allPositions, so the same text serves either
        // kind of sender. With a health of 1 the number of units is also the number of troops.
        var sender = Element(
            kind,
            "2,2",
            $$"""
            {"templateId":{{template}},"defaultIdentity":98,"actionType":7,"health":1,"intervalTime":0,"positions":"{{way}}","allPositions":[{{ways}}]}
            """
        );
        var match = Local(map: null, "[]", [.. Enumerable.Repeat(sender, senders)]);
        match.Run(60_000);
        // The tents come to 50 each, though one round over all routes would be 1600. For the
        // gates, 1000 is no equal share of 400, so the bound holds for them together and can cut a
        // wave short.
        Assert.Equal(troops, match.Logic.UnitList.Count);
    }

    /// <summary>What the editor says of its gates: the time between waves, the quiet at the start, the growth each minute.</summary>
    [Theory]
    [InlineData(50, 3, 30, 0, "30:50 60:53 90:53 120:56 150:56")]
    [InlineData(50, 3, 20, 50, "50:50 70:50 90:50 110:53 130:53 150:53")]
    [InlineData(80, 20, 60, 90, "90:80 150:100 210:120")]
    public void AGateSendsItsWavesOnTimeAndLargerOnesEachMinute(
        int troops,
        int growth,
        int interval,
        int quiet,
        string waves
    )
    {
        // With no quiet time the first wave comes after one interval, at 30 s; otherwise it comes
        // when the quiet ends. Growth counts full minutes from that end: with a quiet of 50 s, the
        // waves at 50, 70 and 90 have 50 troops and the one at 110 has 53.
        var gate = Element(
            WraithGate,
            "2,2",
            $$"""
            {"templateId":6,"defaultIdentity":98,"actionType":7,"health":{{troops}},"addHealth":{{growth}},"intervalTime":{{interval}},"delayTime":{{quiet}},"positions":"2,2|10,2"}
            """
        );
        var match = Local(map: null, "[]", gate);
        var sent = new Dictionary<string, string>();
        match.Run(
            (interval == 60 ? 215 : 155) * 1000,
            frame =>
            {
                foreach (var unit in match.Logic.UnitList)
                    sent.TryAdd(unit.IdProp.Id, $"{frame / 5}:{unit.BattleProp.Health}");
            }
        );
        Assert.Equal(waves, string.Join(' ', sent.Values));
    }

    /// <summary>
    /// The list is read by position, so the order inside it is the contract. The group comes last
    /// there, although it stands before the values among the parameters.
    /// </summary>
    private static object?[] Thing(
        int dataType,
        string cell,
        int type,
        int identity,
        int template,
        int group = 0,
        params (string, object?)[] values
    ) =>
        [
            dataType,
            cell,
            type,
            identity,
            template,
            values.ToDictionary(pair => (object)pair.Item1, pair => pair.Item2),
            group,
        ];

    [Fact]
    public void AConfigurationListBecomesAWorldWithItsHardModeFeatures()
    {
        // Online fills these two from the tables of the match that it builds, so that the checks
        // compare with the table and not with copied numbers.
        int template = 0;
        int row = 0;
        GameLogicModule Online(AiMode mode)
        {
            var match = new Match(
                content: true,
                map: map =>
                {
                    map.Ai = 60;
                    map.AiMode = mode;
                    // Both modes get the same features, so any difference between the two worlds
                    // comes from the mode alone.
                    map.FeatureList = [new("hardMore", "30"), new("hardRebel", "1.5"), new("hardAdd", "0.5")];
                }
            );
            match.Road(1, 1, 9, 1);
            var home = match
                .Tables.GetAll<DefineBuildTemplate>()
                .First(entry => match.Tables.GetBuild(entry.BuildId)?.ParentKey == "base");
            template = home.Health;
            row = match.Tables.GetBuild("outpost")!.Levels[1].Effect.Attrs["dispatchValue"];
            match.Logic.Map!.InitConfigList =
            [
                .. new[]
                {
                    Thing(5, "1,1", 0, 1, home.Id, 1),
                    Thing(5, "9,1", 0, 2, home.Id, 2),
                    Thing(5, "9,9", 7, 99, home.Id, 0, ("position", new object?[] { "1,1", "9,1" })),
                    Thing(5, "5,9", 0, 10, home.Id),
                    Thing(5, "6,9", 0, 0, 9999),
                    Thing(7, "4,4", 0, 0, 1),
                    Thing(8, "2,1", 4, 0, 7, 0, ("position", new object?[] { "1,1", "9,1" })),
                    Thing(8, "3,3", 7, 98, 6, 0, ("position", new object?[] { "1,1", "9,1" }), ("time", 12)),
                    Thing(8, "3,3", 7, 98, 0),
                }.Select(entry => new MapInitConfig(entry)),
            ];
            var render = match.Core.GetModule<RenderOnlineModule>()!;
            // The user id has to be known before the players are made, as it ends up on seat 1.
            render.SetUserId("u7");
            render.MapInitConfigPlayer(match.Logic.Map, new() { UserName = "安娜" });
            render.MapInitConfig(match.Logic.Map);
            return match.Logic;
        }

        using var log = PlatformLog.Capture();
        var easy = Online(AiMode.Easy);
        // The building of identity 10 appears in the world, yet no player 10 is made for it.
        Assert.Equal(
            [(1, "安娜", "u7"), (2, "电脑-1", "2"), (99, "叛军", ""), (98, "泯灭", "")],
            easy.PlayerList.Select(side => (side.id, side.name, side.userId))
        );
        Assert.Equal([template, template, template, template], easy.BuildList.Select(build => build.BattleProp.Health));
        // The third area has template 0 and is left out. The time of 12 is in seconds and becomes
        // 12000 ms.
        Assert.Equal(
            [(0, 0, 0L), (15, 3, 12000)],
            easy.AreaList.Select(area => (area.DefaultValue, area.AddValue, area.DelayTime))
        );
        // The patrolling area has its route closed by a way back to the start, whereas the
        // building that sends troops keeps just the two points.
        Assert.Equal([new(1, 1), new(9, 1), new Vector2Int(1, 1)], easy.AreaList[0].MoveProp.Plan);
        Assert.Equal([new(1, 1), new Vector2Int(9, 1)], Assert.Single(easy.FindBuild("9,9")!.allPositions));
        Assert.Empty(easy.CustomBuilds);

        var hard = Online(AiMode.Hard);
        // Only the computer's capital gets the 30 of hardMore; the player, the rebels and identity
        // 10 keep the value of the template.
        Assert.Equal(
            [template, template + 30, template, template],
            hard.BuildList.Select(build => build.BattleProp.Health)
        );
        // Half as much again as in easy mode: 22.5 and 4.5 lose their fraction and give 22 and 4.
        Assert.Equal((22, 4), (hard.AreaList[1].DefaultValue, hard.AreaList[1].AddValue));
        int Waves(BuildDefine define) => define.Levels[1].Effect.Attrs["dispatchValue"];
        // The stronger outpost lives in CustomBuilds, and the tables seen by the first building
        // still hold the plain row. If its provider were no table module, the null would make
        // Waves throw and the test fail.
        Assert.Equal(
            (row * 3 / 2, row),
            (
                Waves(hard.CustomBuilds["outpost"]),
                Waves(
                    hard.BuildList[0].AbilityProp.attrProvider is IDefineModule tables
                        ? tables.Get<BuildDefine>("outpost")!
                        : null!
                )
            )
        );
        Errors.Expect("building template 9999");
    }
}
