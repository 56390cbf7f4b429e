/*
 * Checks the order in which a building merges effects, and how a requirement tests an object. The
 * nested Match stands in for the game: Generate keeps one AbilityOwner per object, which calls
 * back into FillOwner for its sources and GetSourceEffect for the effect of each. Both callbacks
 * read the Grants table, so a test fills it before it first generates an object. Parents have to
 * be generated before their children, because inherited effects are looked up through the owner of
 * the parent.
 */
namespace Hexmarch.Tests;

using global::Core.Defines;

/// <summary>A building merges its own sources first, then the effects that its parents grant to buildings.</summary>
public class AbilityTests
{
    private const int CardSource = 1;

    [Fact]
    public void OwnEffectsComeBeforeInheritedOnesAndTheOwnKeyBeforeEveryRow()
    {
        var side = new TestObject(DefineType.AccountByte, "side");
        var house = new TestObject(DefineType.BuildByte, "house", side);
        var match = new Match();
        match.Grants[side] =
        [
            (DefineType.BuildByte, "", 30),
            (DefineType.BuildByte, "house", 20),
            (DefineType.BuildByte, "tower", 99),
        ];
        match.Grants[house] =
        [
            (DefineType.BuildByte, "house", 10),
            (DefineType.BuildByte, "", 11),
            (DefineType.UnitByte, "", 98),
            (DefineType.BuildByte, "house", 30),
        ];
        // The side goes first so that its owner exists when the house looks for inherited effects.
        foreach (var thing in new[] { side, house })
            match.Generate(thing);

        // The house's own grants come in their order, 10 11 30. The side then adds 20 from the
        // "house" row and 30 from the row for every building; 30 is already there and is not
        // repeated. The "tower" row does not apply, and 98 is for units.
        Assert.Equal([10, 11, 30, 20], match.Generate(house)!.GetIds("direct")!);
        Assert.Equal([20, 30], match.Owners[house].InheritEffect!.GetIds("direct")!);
        // What the house grants to units is kept apart from its own effects. TargetType holds
        // positions counted from 1, hence the subtraction.
        Assert.Equal(
            [98],
            match
                .Owners[house]
                .TargetList[match.Owners[house].TargetType[DefineType.UnitByte] - 1]
                .FromKey("")!
                .GetIds("direct")!
        );

        // The sources are not queried again until something changes.
        Assert.Same(match.Generate(house), match.Generate(house));
        Assert.Equal(2, match.Filled);
        // Only the changed house is filled again, which takes the count from 2 to 3; the side
        // keeps its effects.
        match.Owners[house].Change();
        Assert.Equal([10, 11, 30, 20], match.Generate(house)!.GetIds("direct")!);
        Assert.Equal(3, match.Filled);
    }

    [Fact]
    public void RequirementsTestTheFieldsOfTheKindTheyName()
    {
        var require = new StrategyRequire(new object[] { new object[] { "area", "level", 2, 3 } });
        TestObject Area(int? level) => new(DefineType.AreaByte, "") { Level = level };
        // Level 3 meets the requirement and level 1 does not; a missing level counts as not met.
        Assert.Equal((true, false, false), (require.Valid(Area(3)), require.Valid(Area(1)), require.Valid(Area(null))));
        // The requirement names areas, so a building passes without being tested.
        Assert.True(require.Valid(new TestObject(DefineType.BuildByte, "")));
    }

    private sealed class TestObject(byte type, string key, params DefineData[] above) : CoreData
    {
        public int? Level;

        public byte GetDataType() => type;

        public object? GetId() => key;

        public string? GetKey() => key;

        public int GetIdentity() => 0;

        public int GetGroup() => 0;

        public int GetAccountId() => 0;

        public Vector2Int GetPosition() => default;

        public object? GetField(string field) => field == DefineType.Level ? Level : null;

        public IReadOnlyList<DefineData> Inherits() => above;
    }

    private sealed class Match : AbilityData
    {
        public readonly Dictionary<DefineData, (int Type, string Key, int Direct)[]> Grants = [];
        public readonly Dictionary<DefineData, AbilityOwner> Owners = [];
        public int Filled;

        public AbilityEffect? Generate(TestObject thing)
        {
            // A new owner starts with NeedChange set, so that its first Generate fetches the
            // sources.
            if (!Owners.TryGetValue(thing, out var owner))
                Owners[thing] = owner = new() { NeedChange = true };
            return owner.Generate(thing, this);
        }

        public AbilityOwner? GetAbilityInstance(DefineData data) => Owners.GetValueOrDefault(data);

        public AbilityEffect BaseEffect() => new StrategyEffect(null);

        public void ProcessEffect(CoreData instance, AbilityEffect effect) { }

        public void FillOwner(CoreData instance, AbilityOwner owner)
        {
            Filled++;
            // Each grant becomes a source item of two numbers: its index in the list, and the
            // position of its object in Owners. The second grant of the house becomes 1 and 1.
            for (var i = 0; i < Grants[instance].Length; i++)
                owner.ChangeSource(CardSource, [new(i, Owners.Keys.ToList().IndexOf(instance))]);
        }

        public TargetEffects<string> GetSourceEffect(int dataType, string key, int source, AbilityItem[] items)
        {
            // Turns the two numbers back into the grant: 1 and 1 lead to the house and its row for
            // every building, 11. This relies on Owners keeping its insertion order, so nothing
            // may be removed from it.
            var (type, row, direct) = Grants[Owners.Keys.ElementAt(items[0].Value)][items[0].Key];
            var effects = new TargetEffects<string>();
            effects.Of(type)[row] = new StrategyEffect(new object[] { new object[] { "direct", direct, 0 } }, null);
            return effects;
        }
    }
}
