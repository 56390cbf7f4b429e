namespace Game;

using Core;
using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>
/// Builds the sides and the initial world of a match, in the map's order. An element whose table row is missing is
/// skipped, because shared maps can outlive rows.
/// </summary>
public abstract class WorldBuilder : ModuleBase
{
    private const int DefaultCoinInterval = 10000;
    private const int MinCoinInterval = 1000;

    [Inject]
    protected GameLogicModule _gameLogicModule = null!;

    [Inject]
    protected GameDefineModule _gameDefineModule = null!;

    [Inject]
    protected RoadModule _roadModule = null!;

    /// <summary>The number of lettered machines of each kind.</summary>
    private readonly Dictionary<string, int> _marked = [];

    public override int Priority => 110;

    protected void ResetMarks() => _marked.Clear();

    /// <summary>
    /// Names gates, machines and wharves after their row. Machines of one kind also get a letter: A, B, C.
    /// </summary>
    protected void ApplyRowName(GameBuild build, BuildDefine row)
    {
        if (row.ParentKey is not (BuildFamily.Gate or BuildFamily.Machine or BuildFamily.Wharf))
            return;
        build.IdProp.Name = row.Name;
        if (row.ParentKey != BuildFamily.Machine)
            return;
        var before = _marked.GetValueOrDefault(row.Key);
        build.mark = $" {(char)('A' + before)}";
        _marked[row.Key] = before + 1;
    }

    protected void ApplyRow(GameBuild build, BuildDefine row)
    {
        build.MapProp.Key = row.Key;
        build.ParentKey = row.ParentKey;
        build.ParentLevel = row.ParentLevel;
        if (row.Levels is not [{ Effect.Attrs: var attrs }, ..] || attrs["coinValue"] < 1)
            return;
        var speed = _gameLogicModule.Map?.MapConfig?.GoldSpeedMultiplier ?? 1;
        build.CoinInterval =
            speed > 0 ? Math.Max(MinCoinInterval, (int)(DefaultCoinInterval / speed)) : DefaultCoinInterval;
    }

    /// <summary>Sets a building's current and initial owner.</summary>
    protected static void GiveTo(GameBuild build, GamePlayer owner)
    {
        build.Account = owner.account;
        build.IdProp.Account = owner.id;
        build.MapProp.Identity = owner.GetIdentity();
        build.MapProp.Group = owner.GetGroup();
        build.FixIdentity = owner.GetIdentity();
        build.FixGroup = owner.GetGroup();
    }

    /// <summary>
    /// Makes a building the side's base. Its level is the side's level, and its loss eliminates the side.
    /// </summary>
    protected void MakeBase(GamePlayer owner, GameBuild build)
    {
        owner.baseBuild = build;
        owner.account.baseLevel = build.ParentLevel;
        _gameLogicModule.RefreshPlayer(owner);
    }

    protected static bool IsPatrol(GameArea area) => area is { ActionType: MapAction.Patrol, CanMove: true };

    /// <summary>
    /// Places the area on the leg of its patrol that contains its cell. Returns false if there is none.
    /// </summary>
    protected bool PlaceOnPatrol(GameArea area, Vector2Int[] plan, out Vector2Int[]?[] legs)
    {
        area.MoveProp = new() { Moving = true, Plan = plan };
        legs = _roadModule.GetRoads(plan);
        for (var i = 0; i < legs.Length; i++)
        {
            if (legs[i] is not { } road)
                continue;
            var place = Array.IndexOf(road, area.GetPosition());
            if (place < 0)
                continue;
            area.MoveProp.Positions = road;
            area.MoveProp.PlanIndex = i;
            area.MoveProp.index = place;
            return true;
        }
        return false;
    }

    protected void LogMissingRow(string what, object? id) =>
        PlatformLog.Error($"[{GetType().Name}] the map names {what} {id}, which does not exist: left out");
}
