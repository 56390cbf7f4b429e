namespace Game;

using Core;
using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>
/// Builds the sides and the first world of a match, in the order in which the map lists them. What a map names and the
/// tables do not hold is left out: players share maps longer than rows live.
/// </summary>
public abstract class WorldBuilder : ModuleBase
{
    private const int SlowestCoins = 10000;
    private const int FastestCoins = 1000;

    [Inject]
    protected GameLogicModule _gameLogicModule = null!;

    [Inject]
    protected GameDefineModule _gameDefineModule = null!;

    [Inject]
    protected RoadModule _roadModule = null!;

    /// <summary>Machines of one kind that have a letter already.</summary>
    private readonly Dictionary<string, int> _marked = [];

    public override int Priority => 110;

    protected void StartMarks() => _marked.Clear();

    /// <summary>Several machines of one kind are told apart as A, B, C.</summary>
    protected void TakeRowName(GameBuild build, BuildDefine row)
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

    protected void TakeRow(GameBuild build, BuildDefine row)
    {
        build.MapProp.Key = row.Key;
        build.ParentKey = row.ParentKey;
        build.ParentLevel = row.ParentLevel;
        if (row.Levels is not [{ Effect.Attrs: var attrs }, ..] || attrs["coinValue"] < 1)
            return;
        var speed = _gameLogicModule.Map?.MapConfig?.GoldSpeedMultiplier ?? 1;
        build.CoinInterval = speed > 0 ? Math.Max(FastestCoins, (int)(SlowestCoins / speed)) : SlowestCoins;
    }

    /// <summary>The side holds the building now and, as far as the map is concerned, for ever.</summary>
    protected static void GiveTo(GameBuild build, GamePlayer owner)
    {
        build.Account = owner.account;
        build.IdProp.Account = owner.id;
        build.MapProp.Identity = build.FixIdentity = owner.GetIdentity();
        build.MapProp.Group = build.FixGroup = owner.GetGroup();
    }

    /// <summary>A side that loses its base is out, and its level is the side's.</summary>
    protected void MakeBase(GamePlayer owner, GameBuild build)
    {
        owner.baseBuild = build;
        owner.account.baseLevel = build.ParentLevel;
        _gameLogicModule.RefreshPlayer(owner);
    }

    protected static bool IsPatrol(GameArea area) => area is { ActionType: MapAction.Patrol, CanMove: true };

    /// <summary>
    /// Sets the area on the stretch of its round on which it stands; false when it stands beside all of them.
    /// </summary>
    protected bool SetOnRound(GameArea area, Vector2Int[] plan, out Vector2Int[]?[] stretches)
    {
        area.MoveProp = new() { Moving = true, Plan = plan };
        stretches = _roadModule.GetRoads(plan);
        for (var i = 0; i < stretches.Length; i++)
        {
            if (stretches[i] is not { } road || Array.IndexOf(road, area.GetPosition()) is not (>= 0 and var place))
                continue;
            area.MoveProp.Positions = road;
            area.MoveProp.PlanIndex = i;
            area.MoveProp.index = place;
            return true;
        }
        return false;
    }

    protected void LeaveOut(string what, object? id) =>
        PlatformLog.Error($"[{GetType().Name}] the map names {what} {id}, which does not exist: left out");
}
