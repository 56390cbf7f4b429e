/*
 * Uses skills and items of the real content in a running match and checks which way they change
 * buildings and troops. The constructor lays out one road along y = 6: the camp and house of
 * player 1, then the flat and camp of player 2. Deed finds what a name does, first among the
 * characters and then among the tools, at the lowest of levels 1 to 3 that exists. Aim carries it
 * out for player 1, and Run lets the match go on until the effect shows. The tests compare signs,
 * keys and owners, so new balance numbers need not break them.
 */
namespace Hexmarch.Tests;

using global::Core;
using global::Core.Defines;
using global::Game.Basics;
using global::Game.Defines;

/// <summary>
/// Skills and items change their targets as their descriptions say, whatever the current balance numbers are.
/// </summary>
public class DeedTests
{
    private static readonly Vector2Int House = new(10, 6);
    private static readonly Vector2Int Flat = new(20, 6);
    /// <summary>
    /// Halfway between the house and the flat, so that troops going from one to the other must
    /// cross it.
    /// </summary>
    private static readonly Vector2Int Road = new(15, 6);

    private readonly Match _match = new(content: true);
    private readonly GamePlayer _me;
    private readonly GamePlayer _foe;
    private readonly GameBuild _house;
    private readonly GameBuild _flat;

    public DeedTests()
    {
        _me = _match.Side(1);
        _foe = _match.Side(2, character: 10);
        var home = _match.Build(2, 6, "camp", _me, 30);
        var away = _match.Build(28, 6, "camp", _foe, 30);
        _house = _match.Build(House.X, House.Y, "house", _me, 10);
        _flat = _match.Build(Flat.X, Flat.Y, "flat", _foe, 40);
        _match.Road(home, _house).Road(_house, _flat).Road(_flat, away).Logic.Ready();
        _match.Run(200);
    }

    /// <summary>By the character whose skill it is, or by the category of the item.</summary>
    private DirectDefine Deed(string name) =>
        _match.Tables.GetDirect(
            _match.Tables.GetCharacterList().FirstOrDefault(character => character.Key == name)?.DirectId
                ?? new[] { 1, 2, 3 }
                    .Select(level => _match.Tables.GetTool(name, level))
                    .First(tool => tool is not null)!
                    .DirectId
        )!;

    /// <summary>
    /// Deeds with the key EA or PA take a place and get the cell in serialized form. The others
    /// take a building, named by its position: the flat is "20,6".
    /// </summary>
    private void Aim(string name, Vector2Int cell)
    {
        var deed = Deed(name);
        var isPlace = deed.Key is "EA" or "PA";
        _match.Logic.ExecuteDirect(
            1,
            deed.Id,
            isPlace ? DefineType.NodeByte : DefineType.BuildByte,
            isPlace ? SerializeByte.Vector2Byte(cell) : $"{cell.X},{cell.Y}"
        );
    }

    [Theory]
    [InlineData("marshal", "house", "recoverySpeedChange", -1)]
    [InlineData("architect", "house", "defense", 1)]
    [InlineData("spymaster", "flat", "defense", -1)]
    [InlineData("spreadRumours", "flat", "defense", -1)]
    [InlineData("boostMorale", "house", "defense", 1)]
    [InlineData("publicOpinion", "flat", "recoverySpeedChange", 1)]
    [InlineData("resonance", "house", "recoverySpeedChange", -1)]
    [InlineData("marksman", "flat", "health", -1)]
    [InlineData("starsFall", "flat", "health", -1)]
    [InlineData("merchant", "house", "health", 1)]
    public void ABuffChangesABuildingTemporarily(string name, string building, string attribute, int change)
    {
        var build = building == "house" ? _house : _flat;
        // Nothing grows meanwhile.
        build.LastRecoveryTime = int.MaxValue / 2;
        // Health is kept apart from the other attributes. This is a function because the value is
        // read before and after the deed.
        int Value() => attribute == "health" ? build.BattleProp.Health : build.AbilityProp.AttrAbility[attribute];
        var before = Value();
        Aim(name, build.GetPosition());
        _match.Run(4000);
        // Only the direction counts: a defense going from 0 to 5 or to 50 gives 1 either way.
        Assert.Equal(change, Math.Sign(Value() - before));
    }

    /// <summary>
    /// The text gives position, key and owner of both buildings, so it also shows that the one not
    /// aimed at stays as it was. Defection changes only the owner of the flat, reduceLevel only its
    /// key.
    /// </summary>
    [Theory]
    [InlineData("druid", "10,6 hyTree 1, 20,6 flat 2")]
    [InlineData("movingCity", "10,6 camp 1, 20,6 flat 2")]
    [InlineData("spymaster", "10,6 house 1, 20,6 custom 2")]
    [InlineData("instigateDefection", "10,6 house 1, 20,6 flat 1")]
    [InlineData("reduceLevel", "10,6 house 1, 20,6 house 2")]
    public void ABuildingBecomesAnother(string name, string after)
    {
        // A deed with the key PB works on one's own building, the others here on the opponent's.
        Aim(name, Deed(name).Key == "PB" ? House : Flat);
        _match.Run(1000);
        Assert.Equal(
            after,
            string.Join(
                ", ",
                new[] { _house, _flat }.Select(build =>
                    $"{build.IdProp.Id} {build.MapProp.Key} {build.MapProp.Identity}"
                )
            )
        );
    }

    [Fact]
    public void ACapturedBuildingLosesItsTemporaryForm()
    {
        _flat.toolId = 1;
        // Enough troops to take the flat, which was built with 40.
        _house.BattleProp.Health = 200;
        Aim("spymaster", Flat);
        _match.Logic.GoTo(1, "10,6", "20,6", 1f, null);
        _match.Run(40000);
        // The captured flat is neither custom nor a flat but a house, the same step down that
        // reduceLevel gives. Its tool is taken off and is found in the list of the player who lost
        // it.
        Assert.Equal(
            ("house", 1, 0, 1),
            (_flat.MapProp.Key, _flat.GetAccountId(), _flat.toolId, _foe.account.installList[0])
        );
    }

    [Theory]
    [InlineData("pyromancer", "fewer")]
    [InlineData("obstacleStone", "fewer")]
    [InlineData("winterWitch", "slower")]
    [InlineData("quagmire", "slower")]
    [InlineData("windforce", "faster")]
    public void AreasAndItemsOnARoadAffectTroops(string name, string what)
    {
        Aim(name, Road);
        _match.Logic.GoTo(2, "20,6", "10,6", 1f, null);
        // The newest unit is the one that GoTo has just sent out.
        var troops = _match.Logic.UnitList[^1];
        var number = troops.BattleProp.Health;
        var speeds = new List<int>();
        // Stops one cell before the house, so that a loss of troops comes from the road and not
        // from the fight at its end. The speed is noted at each step because the effect may act on
        // a part of the way only.
        for (var time = 1000; troops.live && troops.GetPosition().X > House.X + 1; time += 1000)
        {
            _match.Run(time);
            speeds.Add(troops.AbilityProp.AttrAbility["speedChange"]);
        }
        // Losses are looked at first, and speed only decides if nobody was lost. A positive
        // speedChange means slower and a negative one faster.
        var seen = "nothing";
        if (troops.BattleProp.Health < number)
            seen = "fewer";
        else if (speeds.Max() > 0)
            seen = "slower";
        else if (speeds.Min() < 0)
            seen = "faster";
        Assert.Equal(what, seen);
    }

    /// <summary>
    /// The strengthening must belong to the building's own category and have no price: the pattern
    /// accepts a Buy that is null or empty. Ordinal sorting keeps the order of the table out of the
    /// comparison.
    /// </summary>
    [Fact]
    public void TopLevelBuildingsHaveADefaultStrengthening() =>
        Assert.Equal(
            ["arrow", "bunker", "cannon", "castle", "ground", "mansion"],
            _match
                .Tables.GetBuildList()
                .Where(build =>
                    _match.Tables.GetStrengthen(build.DefaultStrengthen) is { } best
                    && best.Category == build.Key
                    && best.Buy is not { Length: > 0 }
                )
                .Select(build => build.Key)
                .Order(StringComparer.Ordinal)
        );
}
