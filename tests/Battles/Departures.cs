namespace Hexmarch.Tests;

using global::Game;
using global::Game.Basics;

/// <summary>When the armies of one side set out, and whether guests of a partner's building have left it then.</summary>
internal sealed class Departures(GameLogicModule rules, GamePlayer side)
{
    private readonly HashSet<GameUnit> _marching = [];

    /// <summary>The men in each building of a partner. Unlike a garrison they get no recruits.</summary>
    private readonly Dictionary<GameBuild, int> _guests = [];

    /// <summary>In milliseconds of game time.</summary>
    public int Last { get; private set; }

    /// <summary>
    /// The building that guests have left in this frame, although they are still there; null if there is none. Call it after each
    /// frame.
    /// </summary>
    public GameBuild? FindDoubled()
    {
        GameBuild? doubled = null;
        var hasArrived = _marching.RemoveWhere(army => !army.live) > 0;
        foreach (var army in side.unitList.Where(_marching.Add))
        {
            Last = rules.GameTime;
            var home = rules.FindBuild(army.GetPosition());
            if (home is not null && army.UnitCategory == 0 && !hasArrived && HasAsMany(home))
                doubled = home;
        }
        foreach (var build in rules.BuildList)
            _guests[build] = GuestsIn(build);
        return doubled;
    }

    private bool HasAsMany(GameBuild build) =>
        _guests.GetValueOrDefault(build) is > 0 and var before && GuestsIn(build) >= before;

    private int GuestsIn(GameBuild build) => build.BattleProp.GroupHealth.GetValue(side.id) as int? ?? 0;
}
