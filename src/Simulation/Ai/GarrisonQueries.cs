namespace Game.Basics;

using Core.Defines;
using Game.Defines;
using Kiv;

/// <summary>
/// What a garrison has to expect. Computer players ask before they spend its troops on an upgrade, or send them away.
/// </summary>
internal static class GarrisonQueries
{
    /// <summary>Enemies at this distance are seen from every building.</summary>
    private const int NearbyCells = 3;

    extension(GameLogicModule rules)
    {
        /// <summary>
        /// After the next upgrade the garrison would be smaller than the enemies that the building sees coming, or than those who
        /// might set out. During a siege all are needed.
        /// </summary>
        public bool NeedsItsTroops(GameBuild b)
        {
            var price = rules.DefaultNextOf(b) is { } next
                ? GameLogicModule.Price(rules.Tables.GetBuild(next)!)
                : rules.Tables.GetStrengthenConsume(GameLogicModule.StrengtheningFor(b));
            var left = b.Troops - price;
            // Not even a scout may find the capital empty.
            var watch = b.ParentKey == BuildFamily.Base ? b.Capacity / 4 : 0;
            // The attackers come last: they are looked for among all troops of the map.
            return left < watch
                || !HoldsAgainstNeighbours(b, left)
                || rules.IsBesieged(b)
                || left < rules.CountAttackers(b);
        }

        /// <summary>A hero or machine is at the gates or nearly there. It costs men for as long as it stays.</summary>
        public bool IsBesieged(GameBuild b) => rules.AttackersInSight(b).Any(unit => unit.UnitCategory != 0);

        public int CountAttackers(GameBuild b) => rules.AttackersInSight(b).Sum(unit => unit.BattleProp.Health);

        /// <summary>The enemies near by who march to a building, or whose road leads through it next.</summary>
        private IEnumerable<GameUnit> AttackersInSight(GameBuild b)
        {
            var place = b.GetPosition();
            var sight = Math.Max(NearbyCells, b.AbilityProp.View);
            return rules.UnitList.Where(unit =>
                unit
                    is {
                        live: true,
                        status: GameUnitStatus.Moving,
                        MoveProp: { Positions: [.., var next], Plan: [.., var last] }
                    }
                && (next == place || last == place)
                && b.IsEnemy(unit)
                && HexCube.Distance(unit.GetPosition(), place) <= sight
            );
        }
    }

    /// <summary>Whether a garrison of this size could stand any single one of those who might set out against it.</summary>
    public static bool HoldsAgainstNeighbours(GameBuild b, int troops) =>
        troops + TroopsMadeInTime(b) >= LargestArmyNear(b);

    /// <summary>About what a building makes while enemies of the neighbourhood march to it. Towers make few.</summary>
    private static int TroopsMadeInTime(GameBuild b)
    {
        const int Seconds = 40;
        return Math.Min(b.Capacity / 2, TroopQueries.Growth(b) * Seconds / 60);
    }

    /// <summary>
    /// The most that one of the hostile neighbours can send. Who loses the capital loses the match, so there it is also that of
    /// their neighbours.
    /// </summary>
    private static int LargestArmyNear(GameBuild b)
    {
        // Not with Around: searches of the computer players ask this about every building that they find.
        var near =
            b.ParentKey == BuildFamily.Base ? b.Builds.Concat(b.Builds.SelectMany(next => next.Builds)) : b.Builds;
        return near.Where(b.IsHostile).Select(ArmyOf).DefaultIfEmpty().Max();
    }

    /// <summary>The garrison of a rebels' camp stays there, however large it is.</summary>
    private static int ArmyOf(GameBuild b) => Global.IsOther(b.GetIdentity()) ? GameLogicModule.WaveOf(b) : b.Troops;
}
