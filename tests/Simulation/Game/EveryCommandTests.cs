namespace Hexmarch.Tests;

using global::Core;
using global::Game;
using global::Core.Defines;
using global::Game.Basics;
using global::Game.Defines;
using MessagePack;

/// <summary>
/// Two peers apply the same commands, decoded from bytes, and must stay in sync whatever the commands contain.
/// </summary>
public class EveryCommandTests
{
    private const int HeroId = 1;
    private const int HeroLevel = 1;
    private const int DefaultSkin = 0;
    private const int FirstSlot = 0;
    private const int Empty = 0;

    private readonly Match[] _peers = [World(), World()];
    private readonly HashSet<GameAction> _tried = [];

    private Match Peer => _peers[0];
    private GamePlayer Anna => Peer.Logic.GetPlayer(1)!;

    /// <summary>
    /// A row of buildings three cells apart: Anna's camp, house, mansion, siege works and gate, then a neutral house
    /// and Ben's camp.
    /// </summary>
    private static Match World()
    {
        var match = new Match(content: true, map: map => map.UseList = [33]);
        var anna = match.Side(1);
        var ben = match.Side(2);
        anna.gold = 1000;
        anna.account.strengthenMap = new Dictionary<string, int> { ["mansion"] = 3 };
        var noItems = string.Join('|', new int[5]);
        anna.account.heroMap.Add(HeroId, new($"{HeroId}|{HeroLevel}|{noItems}|{DefaultSkin}"));
        (string Key, GamePlayer? Owner)[] land =
        [
            ("camp", anna),
            ("house", anna),
            ("mansion", anna),
            ("machine", anna),
            ("gate", anna),
            ("house", null),
            ("camp", ben),
        ];
        var builds = land.Select((place, i) => match.Build(3 * i, 2, place.Key, place.Owner, troops: 60)).ToArray();
        for (var i = 1; i < builds.Length; i++)
            match.Road(builds[i - 1], builds[i]);
        match.Logic.Ready();
        return match;
    }

    private string Do(GameAction code, params object?[] data) => Send(1, (byte)code, data);

    private string Send(int side, byte code, object?[]? data, string client = "")
    {
        _tried.Add((GameAction)code);
        object?[] frame = [new PlayerAction(side, (GameAction)code, data) { clientId = client, index = 7 }.ToObject()];
        var bytes = MessagePackSerializer.Serialize(frame);
        var texts = Array.ConvertAll(
            _peers,
            peer => peer.Logic.HandleAction((object?[])MessagePackSerializer.Deserialize<object?[]>(bytes)[0]!)
        );
        Assert.Equal(texts[0], texts[1]);
        Assert.Equal(_peers[0].Logic.ComputeStateHash(), _peers[1].Logic.ComputeStateHash());
        return texts[0];
    }

    private void Run(int time)
    {
        foreach (var peer in _peers)
            peer.Run(peer.Logic.GameTime + time);
        Assert.Equal(States(_peers[0]), States(_peers[1]));
    }

    private static string States(Match match) =>
        $"{match.Logic.ComputeStateHash()} {string.Join(' ', match.Logic.UnitList.Select(unit => $"{unit.IdProp.Id}:{unit.GetPosition()}:{unit.BattleProp.Health}"))}";

    private static byte[] Cell(int x) => SerializeByte.Int2Byte(x, 2);

    private static object?[] Path(params int[] columns) => [.. columns.Select(Cell)];

    private GameBuild At(int x) => Peer.Logic.FindBuild(new Vector2Int(x, 2))!;

    /// <summary>The units that departed since the last call: origin, size and destination.</summary>
    private string SetOut()
    {
        var troops = Peer.Logic.UnitList.Where(unit => unit.MoveProp is { Moving: true, progress: 0, index: 0 });
        var told = string.Join(
            ", ",
            troops.Select(unit => $"{unit.MoveProp.Plan[0].X}: {unit.BattleProp.Health} to {unit.MoveProp.Plan[^1].X}")
        );
        Run(200);
        return told;
    }

    [Fact]
    public void EveryCommandHasItsEffect()
    {
        Marches();
        StandingOrders();
        Buildings();
        Machines();
        Heroes();
        Shop();
        Assert.Equal("", Do(GameAction.GiveUp));
        Assert.Equal((false, 0), (Anna.live, Anna.buildList.Count));
        Assert.Equal(Enum.GetValues<GameAction>(), _tried.Order());
        Errors.Expect("HandleGameAction: MoreMoveByPath");
        Errors.Expect("HandleGameAction: ChangeBuild");
        Errors.Expect("HandleGameAction: UnitRecruit");
    }

    private void Marches()
    {
        Assert.Equal("", Do(GameAction.Move, "0,2", Cell(3), 0.5f));
        Assert.Equal("0: 30 to 3", SetOut());
        Assert.Equal("", Do(GameAction.MoreMove, new object?[] { "0,2", "3,2" }, "6,2", 0.1f));
        Assert.Equal("0: 3 to 6, 3: 6 to 6", SetOut());
        Assert.Equal("", Do(GameAction.MoveByPath, Cell(3), "9,2", 0.1f, Path(0, 3, 6, 9)));
        Assert.Equal("3: 5 to 9", SetOut());
        Assert.Equal("", Do(GameAction.MoreMoveByPath, Path(0, 6), "9,2", 0.1f, Path(0, 3, 6, 9)));
        Assert.Equal("0: 2 to 9, 6: 6 to 9", SetOut());
        // Against the path's order the first one leaves and the second one cannot.
        Assert.Equal("执行错误：操作码:15", Do(GameAction.MoreMoveByPath, Path(6, 0), "9,2", 0.1f, Path(0, 3, 6, 9)));
        Assert.Equal("6: 5 to 9", SetOut());
        Assert.Equal("", Do(GameAction.AllMove, "6,2", 0.5f));
        Assert.Equal("0: 12 to 6, 3: 24 to 6, 9: 30 to 6, 12: 30 to 6", SetOut());
        // Neutral buildings are attacked first.
        Assert.Equal("", Do(GameAction.AttackTarget, "12,2", 0.1f));
        Assert.Equal("12: 3 to 15", SetOut());
        // A building that is named again and again sets out once.
        Assert.Equal("", Do(GameAction.MoreMoveByPath, Path(12, 12, 12), "9,2", 0.1f, Path(12, 9)));
        Assert.Equal("12: 2 to 9", SetOut());
    }

    private void StandingOrders()
    {
        Assert.Equal("", Do(GameAction.AutoMove, "0,2", "3,2", "timer", 50));
        Assert.Equal("", Do(GameAction.AutoMoveByPath, "6,2", "12,2", "retain", 10, Path(3, 6, 9, 12)));
        Assert.Equal("", Do(GameAction.AutoMoreMove, new object?[] { "9,2", "12,2" }, "0,2", "number", 20));
        Assert.Equal("", Do(GameAction.AutoMoreMoveByPath, Path(3), "0,2", "number", 1000, Path(3, 0)));
        Assert.Equal("", Do(GameAction.SetAuto, "12,2", "timer", 30));
        string Orders() =>
            string.Join(
                ", ",
                Peer.Logic.BuildList.SelectMany(
                    build => build.autoMaps.Values,
                    (build, order) =>
                        $"{build.GetPosition().X}: {order.autoType} {order.autoValue} to {order.autoTarget!.GetPosition().X}"
                )
            );
        Assert.Equal(
            "0: Timer 50 to 3, 3: Number 1000 to 0, 6: Retain 10 to 12, 9: Number 20 to 0, 12: Timer 30 to 0",
            Orders()
        );
        // Ben's building ignores the command.
        Do(GameAction.SetAuto, "18,2", "timer", 30);
        foreach (var x in new[] { 0, 3, 6, 9, 12 })
            Assert.Equal("", Do(GameAction.CancelAuto, Cell(x)));
        Assert.Equal("", Orders());
    }

    private void Buildings()
    {
        foreach (var peer in _peers)
        {
            foreach (var build in peer.Logic.BuildList)
                build.BattleProp.Health = 100;
        }

        void SetWalls(int health)
        {
            foreach (var peer in _peers)
                peer.Logic.FindBuild("12,2")!.BattleProp.ShieldHealth = health;
        }

        // Nobody pays for walls that are whole, nor twice for the same repair.
        SetWalls(Peer.Logic.FindBuild("12,2")!.BattleProp.AllShieldHealth);
        Assert.Equal(
            ["禁止维修", "禁止维修", "操作被拒绝"],
            [Do(GameAction.Repair, "12,2"), Do(GameAction.Repair, "0,2"), Do(GameAction.Repair, "18,2")]
        );
        SetWalls(5);
        Assert.Equal(["", "正在维修"], [Do(GameAction.Repair, "12,2"), Do(GameAction.Repair, "12,2")]);
        Assert.Equal(100 - Peer.Price("gate"), Peer.Logic.FindBuild("12,2")!.BattleProp.Health);
        Run(30_000);
        Assert.NotEqual(5, Peer.Logic.FindBuild("12,2")!.BattleProp.ShieldHealth);
        Assert.Equal(
            ["", "执行错误：操作码:24"],
            [Do(GameAction.ChangeBuild, "3,2", "guard"), Do(GameAction.ChangeBuild, "3,2", "palace")]
        );
        Assert.Equal(
            ["", "操作异常", "禁止强化"],
            [Do(GameAction.PowerBuild, "6,2"), Do(GameAction.PowerBuild, "6,2"), Do(GameAction.PowerBuild, "0,2")]
        );
        Assert.Equal(["", "已达最高等级"], [Do(GameAction.LevelUpBuild, "0,2"), Do(GameAction.LevelUpBuild, "6,2")]);
        Assert.Equal(
            ("guard", 3, "fort", 2),
            (At(3).MapProp.Key, At(6).strengthenId, At(0).MapProp.Key, Anna.account.baseLevel)
        );
        // The capital keeps some of its men.
        foreach (var peer in _peers)
            peer.Logic.FindBuild("0,2")!.BattleProp.Health = 100;
        Assert.Equal("", Do(GameAction.AutoUpgradeBuilds));
        Assert.Equal(("watch", "castle"), (At(3).MapProp.Key, At(0).MapProp.Key));
    }

    private void Machines()
    {
        string Aim() => $"{At(9).machineAutoType} {At(9).machineTarget?.GetPosition().X}";
        Assert.Equal("", Do(GameAction.SetMachineTarget, "9,2", "18,2"));
        Assert.Equal("Deploy 18", Aim());
        Assert.Equal("", Do(GameAction.CancelMachineTarget, "9,2"));
        Assert.Equal("NearestEnemy ", Aim());
        Assert.Equal("", Do(GameAction.SetMachinesTarget, Path(9), "15,2"));
        Assert.Equal("Deploy 15", Aim());
        // It waits for an order.
        Assert.Equal("", Do(GameAction.SetMachineAutoType, "9,2", "0"));
        Assert.Equal("Deploy ", Aim());
        foreach (
            var (code, from) in new (GameAction, object?)[]
            {
                (GameAction.MoveMachine, Cell(9)),
                (GameAction.MoveMachines, Path(9, 0)),
            }
        )
        {
            Run(60_000);
            Assert.True(At(9).build);
            Assert.Equal("", Do(code, from, "18,2"));
            Assert.Equal(("catapult", false), (Peer.Logic.UnitList[^1].MapProp.Key, At(9).build));
        }
    }

    private void Heroes()
    {
        foreach (var peer in _peers)
            peer.Logic.GetPlayer(1)!.baseBuild = peer.Logic.FindBuild("0,2");
        Assert.Equal(
            ["执行错误：操作码:32", "", "超过最大上限"],
            [Do(GameAction.UnitRecruit, 99), Do(GameAction.UnitRecruit, HeroId), Do(GameAction.UnitRecruit, HeroId)]
        );
        var hero = Assert.Single(Anna.heroUnit);
        var id = hero.IdProp.Id;
        var lonely = Array.ConvertAll(_peers, peer => peer.Build(30, 30, "house", peer.Logic.GetPlayer(1), 60));
        Assert.Equal(
            ["已经抵达", "没有英雄可走的道路", "状态异常"],
            [Do(GameAction.UnitMove, id, "0,2"), Do(GameAction.UnitMove, id, "30,30"), Do(GameAction.UnitRetreat, id)]
        );
        // Troops that cannot march stay in their building.
        Assert.Equal((GameUnitStatus.Free, hero), (hero.status, Assert.Single(At(0).Units)));
        Assert.Equal(("", "状态异常"), (Do(GameAction.UnitMove, id, "6,2"), Do(GameAction.UnitMove, id, "6,2")));
        Run(3000);
        Assert.Equal(("", "状态异常"), (Do(GameAction.UnitRetreat, id), Do(GameAction.UnitMove, id, "6,2")));
        Run(5000);
        Assert.Equal(
            (GameUnitStatus.Free, At(0), "状态异常"),
            (hero.status, hero.inBuild, Do(GameAction.UnitRevive, id))
        );
        Assert.Equal("数据异常", Do(GameAction.UnitRevive, "nobody"));

        Do(GameAction.UnitMove, id, "6,2");
        Run(30_000);
        foreach (var peer in _peers)
            peer.Logic.OutBuild(peer.Logic.GetPlayer(1)!.heroUnit[0]);
        Run(30_000);
        Assert.Equal((GameUnitStatus.Free, At(0)), (hero.status, hero.inBuild));
    }

    private void Shop()
    {
        const int cheer = 33;
        const int badge = 1;
        const int betterBadge = 2;
        foreach (var peer in _peers)
            peer.Logic.GetPlayer(1)!.level = 1;
        Assert.Equal(["", "操作异常"], [Do(GameAction.SelectCard, 1), Do(GameAction.SelectCard, 1)]);
        Assert.All(
            [GameAction.LevelUpShop, GameAction.PayRefreshShop, GameAction.PayRefreshCard, GameAction.DrawCard],
            code => Assert.Equal("", Do(code))
        );
        Assert.Equal([cheer, Empty, Empty, Empty, Empty], Anna.account.itemList);
        Assert.Equal("", Do(GameAction.UseItem, FirstSlot, DefineType.BuildByte, "0,2"));
        Assert.Equal("", Do(GameAction.BuyItem, badge));
        Assert.Equal("", Do(GameAction.LevelUpItemByList, FirstSlot));
        Assert.Equal([betterBadge, Empty, Empty, Empty, Empty], Anna.account.itemList);
        Assert.Equal("", Do(GameAction.SellItem, FirstSlot));
        Assert.Equal("", Do(GameAction.BuyItemToBuild, badge, "0,2"));
        Assert.Equal("", Do(GameAction.LevelUpItemByBuild, "0,2"));
        Assert.Equal("", Do(GameAction.RemoveItem, "0,2"));
        Assert.Equal((Empty, betterBadge), (At(0).toolId, Anna.account.installList[0]));
        Assert.Equal("", Do(GameAction.SwitchItem, FirstSlot, "3,2"));
        Assert.Equal("", Do(GameAction.UseCard, badge, DefineType.BuildByte, "0,2"));
        Assert.Equal((badge, betterBadge), (At(0).toolId, At(3).toolId));
        Assert.Equal("", Do(GameAction.UseSkill, Peer.Tables.GetCharacter(1)!.DirectId, DefineType.BuildByte, "0,2"));
    }

    [Fact]
    public void RandomCommandsCauseNoDesync() => Babble(3000);

    [LongFact]
    public void ALongRunOfRandomCommandsCausesNoDesync() => Babble(100_000);

    private enum Kind
    {
        Number,
        Building,
        Buildings,
        Share,
        Word,
        Path,
        DataType,
        Hero,
    }

    /// <summary>The argument types of each command.</summary>
    private static readonly Dictionary<GameAction, Kind[]> Arguments = new()
    {
        [GameAction.SelectCard] = [Kind.Number],
        [GameAction.LevelUpShop] = [],
        [GameAction.PayRefreshShop] = [],
        [GameAction.PayRefreshCard] = [],
        [GameAction.BuyItem] = [Kind.Number],
        [GameAction.SellItem] = [Kind.Number],
        [GameAction.BuyItemToBuild] = [Kind.Number, Kind.Building],
        [GameAction.LevelUpItemByBuild] = [Kind.Building],
        [GameAction.LevelUpItemByList] = [Kind.Number],
        [GameAction.UseItem] = [Kind.Number, Kind.DataType, Kind.Building],
        [GameAction.RemoveItem] = [Kind.Building],
        [GameAction.SwitchItem] = [Kind.Number, Kind.Building],
        [GameAction.Move] = [Kind.Building, Kind.Building, Kind.Share],
        [GameAction.MoveByPath] = [Kind.Building, Kind.Building, Kind.Share, Kind.Path],
        [GameAction.MoreMove] = [Kind.Buildings, Kind.Building, Kind.Share],
        [GameAction.MoreMoveByPath] = [Kind.Buildings, Kind.Building, Kind.Share, Kind.Path],
        [GameAction.AutoMove] = [Kind.Building, Kind.Building, Kind.Word, Kind.Number],
        [GameAction.AutoMoveByPath] = [Kind.Building, Kind.Building, Kind.Word, Kind.Number, Kind.Path],
        [GameAction.AutoMoreMove] = [Kind.Buildings, Kind.Building, Kind.Word, Kind.Number],
        [GameAction.AutoMoreMoveByPath] = [Kind.Buildings, Kind.Building, Kind.Word, Kind.Number, Kind.Path],
        [GameAction.CancelAuto] = [Kind.Building],
        [GameAction.SetAuto] = [Kind.Building, Kind.Word, Kind.Number],
        [GameAction.Repair] = [Kind.Building],
        [GameAction.AllMove] = [Kind.Building, Kind.Share],
        [GameAction.ChangeBuild] = [Kind.Building, Kind.Word],
        [GameAction.PowerBuild] = [Kind.Building],
        [GameAction.UseSkill] = [Kind.Number, Kind.DataType, Kind.Building],
        [GameAction.AttackTarget] = [Kind.Building, Kind.Share],
        [GameAction.GiveUp] = [],
        [GameAction.UnitMove] = [Kind.Hero, Kind.Building],
        [GameAction.UnitRevive] = [Kind.Hero],
        [GameAction.UnitRetreat] = [Kind.Hero],
        [GameAction.UnitRecruit] = [Kind.Number],
        [GameAction.MoveMachine] = [Kind.Building, Kind.Building],
        [GameAction.MoveMachines] = [Kind.Buildings, Kind.Building],
        [GameAction.SetMachinesTarget] = [Kind.Buildings, Kind.Building],
        [GameAction.SetMachineTarget] = [Kind.Building, Kind.Building],
        [GameAction.CancelMachineTarget] = [Kind.Building],
        [GameAction.SetMachineAutoType] = [Kind.Building, Kind.Number],
        [GameAction.LevelUpBuild] = [Kind.Building],
        [GameAction.AutoUpgradeBuilds] = [],
        [GameAction.DrawCard] = [],
        [GameAction.UseCard] = [Kind.Number, Kind.DataType, Kind.Building],
    };

    /// <summary>
    /// Random commands, as a broken or malicious client would send them. Most arguments are valid; some have the wrong
    /// type.
    /// </summary>
    private void Babble(int commands)
    {
        Errors.Allow("HandleGameAction");
        using var log = PlatformLog.Capture();
        var random = new SeededRandom(5);
        for (var i = 0; i < commands; i++)
        {
            var code = random.Next(0, Arguments.Count);
            // No surrender: it would end the match early.
            if (code == (int)GameAction.GiveUp)
                continue;
            object?[] data =
            [
                .. Arguments[(GameAction)code].Select(kind => random.Next(0, 20) == 0 ? Nonsense(2) : Sense(kind)),
            ];
            Send(
                random.Next(0, 30) == 0 ? 7 : random.Next(1, 3),
                (byte)code,
                data,
                client: random.Next(0, 2) == 0 ? "anna" : ""
            );
            if (i % 20 == 0)
                Run(200);
        }
        Assert.All(Peer.Logic.BuildList, build => Assert.True(build.BattleProp.Health >= 0));
        Assert.DoesNotContain(
            log.Lines,
            line => line.Text.Contains("CheckBuildError") || line.Text.Contains("CheckUnitError")
        );

        object? Sense(Kind kind) =>
            kind switch
            {
                Kind.Number => random.Next(-1, 60),
                Kind.Building => random.Next(0, 2) == 0 ? $"{3 * random.Next(0, 7)},2" : Cell(3 * random.Next(0, 7)),
                Kind.Buildings => Enumerable.Range(0, random.Next(0, 4)).Select(_ => Sense(Kind.Building)).ToArray(),
                Kind.Share => random.Next(-20, 120) / 100f,
                Kind.Word => new[] { "timer", "number", "retain", "flat", "guard", "palace" }[random.Next(0, 6)],
                Kind.Path => Path([.. Enumerable.Range(0, random.Next(2, 7)).Select(i => 3 * i)]),
                Kind.DataType => (byte)random.Next(1, 9),
                _ => random.Next(1, 20).ToString(),
            };

        object? Nonsense(int depth) =>
            random.Next(0, depth > 0 ? 9 : 7) switch
            {
                0 => null,
                1 => random.Next(int.MinValue, int.MaxValue),
                2 => (long)random.Next(0, 9),
                3 => new[] { float.NaN, float.PositiveInfinity, float.MinValue, float.MaxValue }[random.Next(0, 4)],
                4 => new[] { "", "1", "nowhere", "9999999999,2", "3,3" }[random.Next(0, 5)],
                5 => new byte[random.Next(0, 10)],
                6 => random.Next(0, 2) == 0,
                _ => Enumerable.Range(0, random.Next(0, 5)).Select(_ => Nonsense(depth - 1)).ToArray(),
            };
    }
}
