namespace Game;

using System.Diagnostics.CodeAnalysis;
using Core.Basics;
using Core.Defines;
using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>
/// A plan is a row of places where roads meet; the road from one to the next is a leg. Here troops set out on a plan,
/// take the next leg, turn round, stop and go on.
/// </summary>
public partial class GameLogicModule
{
    /// <summary>Sets out on a new plan from its first place.</summary>
    public void MoveUnit(GameUnit u, Vector2Int[] plan) => MoveUnit(u, plan, plan[0]);

    /// <summary>Sets out on a new plan from wherever it is on its first leg.</summary>
    public void MoveUnit(GameUnit u, Vector2Int[] plan, Vector2Int position)
    {
        var report = Changed(DefineType.Plan, u.MoveProp.Plan);
        report.AddField(DefineType.PlanIndex, u.MoveProp.PlanIndex);
        report.AddField(DefineType.Positions, u.MoveProp.Positions);
        u.MoveProp.Plan = plan;
        u.MoveProp.PlanIndex = 0;
        HandleMoveUnit(u, position, report);
        UpdateUnit(u, report);
        u.MoveProp.Moving = true;
        SayMove(u);
    }

    /// <summary>Goes on to the next leg.</summary>
    public void MoveUnit(GameUnit u)
    {
        var report = Changed(DefineType.PlanIndex, u.MoveProp.PlanIndex);
        report.AddField(DefineType.Positions, u.MoveProp.Positions);
        u.MoveProp.PlanIndex++;
        HandleMoveUnit(u, u.MoveProp.Plan[u.MoveProp.PlanIndex], report);
        UpdateUnit(u, report);
        SayMove(u);
    }

    private void SayMove(GameUnit u) => MessageUnit(u, Say(MessageEvent.Move, u.MoveProp.index, u.MoveProp.progress));

    public void StopUnitMove(GameUnit u)
    {
        u.MoveProp.Moving = false;
        u.MoveProp.stopTime = GameTime;
        MessageUnit(u, Say(MessageEvent.Stop, 0));
    }

    /// <summary>The half of the cell that it is in takes longer by the time of the stop.</summary>
    public void ContinueUnitMove(GameUnit u)
    {
        u.MoveProp.Moving = true;
        u.MoveProp.waitTime += GameTime - u.MoveProp.stopTime;
        u.MoveProp.stopTime = 0;
        MessageUnit(u, Say(MessageEvent.Continue, 0));
    }

    /// <summary>Whether roads that these troops can use join every place of a plan to the next.</summary>
    private bool CanMarch([NotNullWhen(true)] Vector2Int[]? plan, int[] roads)
    {
        if (plan is not { Length: >= 2 })
            return false;
        for (var i = 0; i + 1 < plan.Length; i++)
        {
            if (_roadModule.GetRoadType(plan[i], plan[i + 1], roads) < 0)
                return false;
        }

        return true;
    }

    private bool CanMarch([NotNullWhen(true)] Vector2Int[]? plan, GameUnit u) =>
        u.MoveProp.type == MoveProp.Type.Line ? plan is { Length: >= 2 } : CanMarch(plan, RoadsOf(u));

    /// <summary>The path that a unit would take; none where no road leads there that it can use.</summary>
    public Vector2Int[]? FindWay(GameUnit u, GameBuild from, GameBuild to) =>
        _roadModule.FindPath(from.GetPosition(), to.GetPosition()) is var way && CanMarch(way, u) ? way : null;

    private static int[] RoadsOf(GameUnit u) => TerrainRoadTypeTools.Get(u.RoadProp.GetAllType());

    /// <summary>
    /// Puts the unit on the leg that its plan names, at the cell p, and gives it the look that it has on that road.
    /// </summary>
    public void HandleMoveUnit(GameUnit u, Vector2Int p, UpdateResult r)
    {
        var move = u.MoveProp;
        if (move.type == MoveProp.Type.Line)
            SetUpFlight(u);
        else
            SetUpRoad(move, p, RoadsOf(u));
        if (move.Positions[move.index] is var cell && cell != u.GetPosition())
            Shift(u, cell);

        var look = u.RoadProp.Get(move.RoadType);
        if (u.MapProp.Key == look.key)
            return;
        r.AddField(DefineType.Key, u.MapProp.Key);
        r.AddField(DefineType.Level, u.AbilityProp.Level);
        r.AddField(DefineType.StrengthenId, u.strengthenId);
        (u.MapProp.Key, u.AbilityProp.Level, u.strengthenId) = look;
    }

    private void SetUpFlight(GameUnit u)
    {
        var move = u.MoveProp;
        move.RoadType = Sky;
        move.Positions = move.Plan;
        Begin(move, VectorTools.GetTime(move.Positions[0], move.Positions[1], move.Speed));
        u.position = HexCube.FromOffset(move.Positions[0]).ToPosition();
    }

    private void SetUpRoad(MoveProp move, Vector2Int p, int[] roads)
    {
        var start = move.Plan[move.PlanIndex];
        var end = move.Plan[move.PlanIndex + 1];
        var ahead = move.index + 1 < move.Positions.Length ? move.Positions[move.index + 1] : p;
        var kind = _roadModule.GetRoadType(start, end, roads);
        move.Positions =
            _roadModule.GetRoad(start, end, kind)
            ?? throw new InvalidOperationException($"no road for these troops from {start} to {end}");
        move.RoadType = TerrainRoadTypeTools.Get(kind);

        if (p == start)
        {
            Begin(move, 0);
        }
        else if (Array.IndexOf(move.Positions, p) is >= 0 and var at)
        {
            move.index = at;
            if (at + 1 >= move.Positions.Length || move.Positions[at + 1] != ahead)
                TurnRound(move);
        }
        else
        {
            move.index = Math.Min(move.index, move.Positions.Length - 2);
        }
    }

    private void Begin(MoveProp move, int time)
    {
        move.index = move.progress = 0;
        move.moveStartTime = GameTime;
        move.moveTime = time;
        move.waitTime = 0;
        move.stopTime = 0;
    }

    /// <summary>
    /// In the midst of a cell the way back takes as long as the way there has taken: what is left of the half follows
    /// from how far the middle is. The wait makes up the difference to a whole half, so it may be less than nothing.
    /// </summary>
    private void TurnRound(MoveProp move)
    {
        var half = move.progress == 0 ? move.Speed / 2 : move.moveTime;
        var walked = Math.Clamp(GameTime - move.moveStartTime - move.waitTime, 0, half);
        var fromMiddle = move.progress switch
        {
            1 => walked,
            2 => half - walked,
            _ => 0,
        };
        // A unit on its way out of the cell returns to the middle, and so does one with nowhere else to go.
        var inward = move.progress == 1 || move.index + 1 >= move.Positions.Length;
        move.progress = inward ? 2 : 1;
        move.moveStartTime = GameTime;
        move.moveTime = half;
        move.waitTime = inward ? fromMiddle - half : -fromMiddle;
    }
}
