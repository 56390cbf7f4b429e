namespace Hexmarch.Tests;

using global::Game;
using Game.Defines;
using global::Game.Basics;
using Kiv;

public class MarchTests
{
    private const int Cells = 5;

    private readonly Match _match = new(content: true);
    private readonly GamePlayer _player;
    private readonly GameBuild _from;
    private readonly GameBuild _to;
    private readonly List<string> _heard;

    public MarchTests()
    {
        _player = _match.Side(1, group: 1);
        _match.Side(2, group: 1);
        _from = _match.Build(2, 2, "gate", _player, 40);
        _to = _match.Build(2 + Cells, 2, "gate", _player, 0);
        _match.Road(_from, _to).Logic.Ready();
        _heard = Listener.On(_match);
    }

    private GameUnit Send(int troops = 10)
    {
        _match.Logic.GoToMove(_player.account, _from, _to, troops, null);
        return _match.Logic.UnitList[^1];
    }

    private int When(string what) => int.Parse(_heard.First(line => line.EndsWith($"00 {what}")).Split(' ')[0]);

    [Fact]
    public void AStopDelaysTheMarchAndNothingElseDoes()
    {
        var speed = Send().MoveProp.Speed;
        _match.Run(30000);
        Assert.InRange(When("1 Arrive"), Cells * speed, Cells * speed + 199);
        var steps = _heard.Where(line => line.EndsWith("1 position")).Select(line => int.Parse(line.Split(' ')[0]));
        Assert.All(steps.Select((time, i) => time - speed / 2 - i * speed), late => Assert.InRange(late, 0, 199));

        var held = Send();
        _match.Run(_match.Logic.GameTime + 1000).Logic.StopUnitMove(held);
        _match.Run(_match.Logic.GameTime + 1000).Logic.ContinueUnitMove(held);
        _match.Run(60000);
        Assert.InRange(When("2 Arrive"), 30000 + 1000 + Cells * speed, 30000 + 1000 + Cells * speed + 199);
    }

    [Fact]
    public void TheWayBackTakesAsLongAsTheWayThere()
    {
        var time = 0;
        var toLastCell = (2 * Cells - 1) * Send(1).MoveProp.Speed / 2;
        for (var out_ = 200; out_ < toLastCell; out_ += 200)
        {
            _heard.Clear();
            var unit = Send(1);
            _match.Run(time += out_).Logic.MoveUnit(unit, [_to.GetPosition(), _from.GetPosition()], unit.GetPosition());
            _match.Run(time + out_ - 200);
            Assert.True(unit.live, $"turned after {out_}, it is home too soon");
            _match.Run(time += out_ + 200);
            Assert.False(unit.live, $"turned after {out_}, it is not home yet");
        }
    }

    [Theory]
    // Given: the garrison of a gate with capacity 50, the arriving troops and an optional standing order. Expected: the
    // garrison, the partner's share and the surplus that marches on.
    [InlineData(0, 1, 30, null, 30, 0, 0, "")]
    [InlineData(30, 1, 30, null, 50, 0, 10, "超出兵力上限 原路返回")]
    [InlineData(30, 1, 30, "to camp", 50, 0, 10, "超出兵力上限 自动派遣")]
    [InlineData(30, 1, 30, "to nowhere", 50, 0, 10, "超出兵力上限 自动派遣")]
    [InlineData(20, 2, 20, null, 20, 20, 0, "")]
    [InlineData(20, 2, 40, null, 20, 25, 15, "超出兵力上限 原路返回")]
    public void SurplusTroopsFollowTheStandingOrderOrTurnBack(
        int held,
        int side,
        int coming,
        string? order,
        int holds,
        int share,
        int left,
        string text
    )
    {
        _to.MaxHealth = 50;
        _match.Logic.UpdateBuild(_to, null);
        _to.BattleProp.Health = held;
        _from.BattleProp.Health = 0;
        _from.BattleProp.GroupHealth.Append(new(2, coming));
        if (side == 1)
            _from.BattleProp.Health = coming;
        var camp = _match.Build(12, 2, "gate", _player);
        _match.Road(_to, camp);
        if (order is not null)
            _to.autoMaps.Add(1, new() { autoTarget = order == "to camp" ? camp : null, autoType = (AutoMoveType)9 });

        _match.Logic.GoTo(side, "2,2", "7,2", 1, null);
        var unit = _match.Logic.UnitList[0];
        _match.Run(8000);
        Assert.Equal(
            (holds, share, left),
            (
                _to.BattleProp.Health,
                (int)_to.BattleProp.GroupHealth.GetValue(2)!,
                unit.live ? unit.BattleProp.Health : 0
            )
        );
        Assert.Equal(
            text,
            _heard.Where(line => line.Contains("7,2 Text")).Select(line => line.Split(' ', 4)[3]).FirstOrDefault("")
        );
        if (left > 0)
            Assert.Equal(order == "to camp" ? camp.GetPosition() : _from.GetPosition(), unit.MoveProp.Plan[^1]);
    }

    /// <summary>Both hold 50 men and 25 of a partner.</summary>
    private void FillGates()
    {
        foreach (var gate in (GameBuild[])[_from, _to])
        {
            gate.MaxHealth = 50;
            _match.Logic.UpdateBuild(gate, null);
            gate.BattleProp.Health = 50;
            gate.BattleProp.GroupHealth.Append(new(2, 25));
        }
    }

    [Theory]
    // Given: whose men set out, and which gates pass men on to the other by an order. Expected: the men at home and the partner's.
    [InlineData(1, "", 60, 25)]
    [InlineData(1, "home", 60, 25)]
    [InlineData(1, "home target", 60, 25)]
    [InlineData(2, "", 50, 35)]
    public void WhoeverFindsNoRoomAtHomeEitherStaysThere(int side, string orders, int held, int share)
    {
        FillGates();
        if (orders.Contains("home"))
            _from.autoMaps.Add(1, new() { autoTarget = _to, autoType = (AutoMoveType)9 });
        if (orders.Contains("target"))
            _to.autoMaps.Add(1, new() { autoTarget = _from, autoType = (AutoMoveType)9 });
        _match.Logic.GoToMove(_match.Logic.GetPlayer(side)!.account, _from, _to, 10, null);
        // Others have filled the room meanwhile.
        _from.BattleProp.Health = 50;
        _from.BattleProp.GroupHealth.Get(2)!.Value = 25;

        _match.Run(60000);
        Assert.Empty(_match.Logic.UnitList);
        Assert.Equal((held, share), (_from.BattleProp.Health, (int)_from.BattleProp.GroupHealth.GetValue(2)!));
    }

    [Theory]
    [InlineData(1, 50, false)]
    [InlineData(1, 50, true)]
    [InlineData(2, 25, true)]
    public void AStandingOrderWaitsUntilAFriendlyBuildingHasRoom(int side, int sent, bool isMutual)
    {
        FillGates();
        _match.Logic.AutoGoTo(side, "2,2", "7,2", "retain", 0, null);
        if (isMutual)
            _match.Logic.AutoGoTo(side, "7,2", "2,2", "retain", 0, null);
        _match.Run(30000);
        Assert.Empty(_match.Logic.UnitList);

        if (side == 1)
            _to.BattleProp.Health = 20;
        else
            _to.BattleProp.GroupHealth.Get(2)!.Value = 20;
        _match.Run(30200);
        Assert.Equal(sent, _match.Logic.UnitList[0].BattleProp.Health);
    }

    [Fact]
    public void EnemiesAlsoMeetOnRoadsBeyondTheLand()
    {
        var match = new Match(content: true, map: land => land.x = land.y = 5);
        match.Road(2, 2, 12, 2).Logic.SetMap(match.Board);
        var (red, blue) = (match.Side(1, group: 1), match.Side(2, group: 2));
        var (west, east) = (match.Build(2, 2, "gate", red, 20), match.Build(12, 2, "gate", blue, 20));
        match.Logic.Ready();

        match.Logic.GoToMove(red.account, west, east, 20, null);
        match.Logic.GoToMove(blue.account, east, west, 20, null);
        match.Run(10 * match.Logic.UnitList[0].MoveProp.Speed * 3 / 4);
        Assert.InRange(match.Logic.UnitList.Sum(unit => unit.BattleProp.Health), 0, 20);
    }

    private GameUnit Recruit(string hero)
    {
        _player.baseBuild = _from;
        _player.heroNumber = 1;
        _player.account.heroMap.Add(1, new(hero));
        Assert.Equal("", _match.Logic.HandleGameAction(new(_player.id, GameAction.UnitRecruit, [1])));
        return _player.heroUnit[0];
    }

    [Theory]
    [InlineData("1|1|0|0|0|0|0|0", 0)]
    [InlineData("1|1|26|0|0|0|0|0", 6)]
    public void AHeroComesWithTheHealthOfHisLevelAndHisTricks(string hero, int more)
    {
        var recruited = Recruit(hero).BattleProp;
        var health = _match.Tables.GetUnit(_match.Tables.GetHero(1)!.UnitId)!.Levels[1].Attr.AllHealth + more;
        Assert.Equal((health, health), (recruited.Health, recruited.AllHealth));
    }

    [Fact]
    public void AnAllOutAttackTakesAllMen()
    {
        var gate = _match.Build(2, 4, "gate", _player, troops: 40);
        var capital = _match.Build(2, 6, "base", _player, troops: 90);
        _match.Road(_from, gate).Road(gate, capital);

        _match.Logic.HandleGameAction(new(_player.id, GameAction.AllMove, ["7,2", 1f]));
        Assert.Equal([0, 0, 0], new[] { _from, gate, capital }.Select(build => build.BattleProp.Health));
        Assert.Equal([40, 40, 90], _match.Logic.UnitList.Select(unit => unit.BattleProp.Health));
    }

    [Theory]
    // Given: the garrison of the building to which 40 troops march past another one. Expected: all three garrisons.
    [InlineData(0, 0, 30, 40)]
    [InlineData(40, 30, 30, 50)]
    public void TroopsFillAnOwnBuildingOnlyAtTheEndOfTheirMarch(int held, int home, int passed, int target)
    {
        var camp = _match.Build(12, 2, "gate", _player);
        _match.Road(_to, camp);
        foreach (var build in (GameBuild[])[_from, _to, camp])
        {
            build.MaxHealth = 50;
            _match.Logic.UpdateBuild(build, null);
        }
        _to.BattleProp.Health = 30;
        camp.BattleProp.Health = held;

        _match.Logic.GoToMove(_player.account, _from, camp, 40, null);
        _match.Run(60000);
        Assert.Equal((home, passed, target), (_from.BattleProp.Health, _to.BattleProp.Health, camp.BattleProp.Health));
    }

    [Fact]
    public void TroopsWithoutAUsablePathStayInTheirBuilding()
    {
        var far = _match.Build(20, 20, "gate", _player);
        var sky = _match.Build(2, 9, "gate", _player);
        _match.Road(_from, sky, TerrainRoadTypeTools.Get("sky"));
        void Stays(GameBuild to, float share = 1, Vector2Int[]? way = null)
        {
            _match.Logic.GoTo(1, "2,2", to.IdProp.Id, share, way);
            Assert.Equal((40, 0), (_from.BattleProp.Health, _match.Logic.UnitList.Count));
        }
        Stays(far);
        Stays(sky);
        Stays(_from);
        Stays(_to, 0.01f);
        Stays(_to, 1, [new(2, 2), new(3, 3), new(7, 2)]);
        Stays(_to, 1, [new(7, 2), new(2, 2)]);
        using var log = PlatformLog.Capture();
        _player.account.characterId = 77;
        Stays(_to);
        Assert.Contains(
            "[GameLogicModule.MakeUnit] GetCharacter(77) returned null! account=1, accountCharId=77",
            log.Lines[^1].Text
        );
        _match.Logic.GoTo(3, "2,2", "7,2", 1, null);
        _match.Logic.GoTo(1, "2,2", "nowhere", 1, null);
        Errors.Expect("GetCharacter(77)");
    }

    [Fact]
    public void OverWaterTroopsTakeABoat()
    {
        var shore = _match.Build(12, 2, "gate", _player, 10);
        _match.Road(_to, shore, TerrainRoadTypeTools.Get("sea"));
        _match.Logic.GoTo(1, "2,2", "12,2", 1, null);
        var unit = _match.Logic.UnitList[0];
        var looks = new List<string>();
        _match.Run(20000, _ => looks.Add($"{unit.MapProp.Key} {unit.AbilityProp.Level} {unit.MoveProp.RoadType}"));
        var troops = _match.Tables.GetUnit(_match.Tables.GetCharacter(1)!.UnitId)!.Key;
        Assert.Equal([$"{troops} 1 road", "boat 0 sea"], looks.Distinct());
        Assert.Equal(50, shore.BattleProp.Health);
    }

    [Fact]
    public void ASeaRoadMayHaveMoreThan255Cells()
    {
        var match = new Match(content: true, map: map => (map.x, map.y) = (800, 3));
        var player = match.Side(1);
        var from = match.Build(0, 0, "wharf", player, 10);
        var to = match.Build(390, 0, "wharf", player, 0);
        match.Road(from, to, TerrainRoadTypeTools.Get("sea")).Logic.Ready();
        match.Logic.GoTo(1, "0,0", "390,0", 1, null);
        match.Run(390 * 1500);
        Assert.Equal((0, 10), (match.Logic.UnitList.Count, to.BattleProp.Health));
    }
}
