namespace Hexmarch.Matches;

using Core.Defines;
using Game.Basics;

/// <summary>Watches one match: where troops march, and how long a side that could send some has none on the road.</summary>
public sealed class Marching(ComputerMatch match)
{
    /// <summary>
    /// A building with fewer troops, or less than half full, has none to send. A capital keeps its garrison until it is
    /// nearly full.
    /// </summary>
    private const int FewTroops = 20;

    private readonly Dictionary<int, int> _stillSince = [];
    private int _lastLook = -1;

    /// <summary>Troops on the road, counted once a second.</summary>
    public long Troops { get; private set; }

    /// <summary>Those that march to a building of their own side.</summary>
    public long Homeward { get; private set; }

    /// <summary>Those that march to a building of their own side that is full.</summary>
    public long ToFull { get; private set; }

    /// <summary>The longest time in seconds that a side stood still though it had troops to send, and when it ended.</summary>
    public (int Seconds, int Side, int Until) LongestStandstill { get; private set; }

    public void Look()
    {
        if (match.Seconds == _lastLook)
            return;
        _lastLook = match.Seconds;
        var marching = new HashSet<int>();
        foreach (var unit in match.Logic.UnitList)
        {
            if (unit is not { live: true, UnitCategory: 0, MoveProp: { Moving: true, Plan: [.., var end] } })
                continue;
            marching.Add(unit.GetAccountId());
            var number = unit.BattleProp.Health;
            Troops += number;
            if (match.Logic.FindBuild(end) is not { } goal || goal.GetAccountId() != unit.GetAccountId())
                continue;
            Homeward += number;
            if (goal.BattleProp.Health >= goal.BattleProp.AllHealth)
                ToFull += number;
        }
        foreach (var side in match.Sides)
        {
            if (!side.live || marching.Contains(side.id) || !side.buildList.Exists(CanSend))
            {
                _stillSince[side.id] = match.Seconds;
                continue;
            }
            var still = match.Seconds - _stillSince.GetValueOrDefault(side.id);
            if (still > LongestStandstill.Seconds)
                LongestStandstill = (still, side.id, match.Seconds);
        }
    }

    private static bool CanSend(GameBuild build)
    {
        var (troops, capacity) = (build.BattleProp.Health, build.BattleProp.AllHealth);
        return build.ParentKey == BuildFamily.Base
            ? 5 * troops >= 4 * capacity
            : troops >= FewTroops && 2 * troops >= capacity;
    }
}
