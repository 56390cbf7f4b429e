namespace Hexmarch.Tests;

using global::Game;
using global::Game.Basics;
using Kiv;

/// <summary>Computer players spend no troops that a building needs against the enemies around it.</summary>
public class UpgradeRiskTests
{
    private const int Rebels = 99;

    private readonly Match _match = new(content: true);
    private readonly GamePlayer _red;

    public UpgradeRiskTests() => _red = _match.Side(1, group: 1);

    private bool MaySpend(GameBuild build) => new NodeRunner(_match, _red, "UpgradeRisk storm=0").Ask(build) == "Safe";

    [Theory]
    // The flat costs 20 of the house's 40 troops. Attackers that the rest can hold off do not delay it.
    [InlineData(30, 3, false)]
    [InlineData(15, 3, true)]
    [InlineData(30, 8, true)]
    public void ABuildingNeedsItsTroopsAgainstAttackers(int attackers, int cellsAway, bool maySpend)
    {
        var house = _match.Build(2, 2, "house", _red, 40);
        var foe = _match.Side(3, group: 2);
        var enemy = _match.Build(2 + 12, 2, "house", foe, attackers);
        _match.Road(house, enemy).Logic.Ready();
        _match.Logic.GoTo(foe.id, enemy.IdProp.Id, house.IdProp.Id, 1, null);
        while (HexCube.Distance(_match.Logic.UnitList[0].GetPosition(), house.GetPosition()) > cellsAway)
            _match.Run(_match.Logic.GameTime + 200);
        house.BattleProp.Health = 40;

        Assert.Equal(maySpend, MaySpend(house));
    }

    [Theory]
    // The next level costs about half of the troops, and about as many come back before the neighbours are there.
    [InlineData("camp", 60, 45, true)]
    [InlineData("camp", 60, 90, false)]
    [InlineData("house", 40, 35, true)]
    [InlineData("house", 40, 60, false)]
    [InlineData("guard", 30, 12, true)]
    [InlineData("guard", 22, 12, false)]
    // A capital is never left empty.
    [InlineData("camp", 35, 1, false)]
    [InlineData("house", 25, 1, true)]
    public void ABuildingNeedsItsTroopsAgainstItsNeighbours(string kind, int troops, int neighbours, bool maySpend)
    {
        var build = _match.Build(2, 2, kind, _red, troops);
        var enemy = _match.Build(8, 2, "house", _match.Side(3, group: 2), neighbours);
        _match.Road(build, enemy).Logic.Ready();
        Assert.Equal(maySpend, MaySpend(build));
    }

    [Fact]
    public void TheGarrisonOfARebelsCampIsNoReasonToKeepTroops()
    {
        var house = _match.Build(2, 2, "house", _red, 40);
        var camp = _match.Build(8, 2, "rebel", troops: 5000);
        camp.MapProp.Identity = Rebels;
        _match.Road(house, camp).Logic.Ready();
        Assert.True(MaySpend(house));
    }

    [Fact]
    public void WithoutATroopLimitABuildingNeedsItsTroopsAgainstItsNeighboursToo()
    {
        var house = _match.Build(2, 2, "house", _red, 40);
        var enemy = _match.Build(8, 2, "house", _match.Side(3, group: 2), 60);
        house.MaxHealth = GameLogicModule.MaxTroops;
        _match.Logic.UpdateBuild(house, null);
        _match.Road(house, enemy).Logic.Ready();
        Assert.False(MaySpend(house));
    }
}
