namespace Game;

using System.Diagnostics.CodeAnalysis;
using Core.Basics;
using Core.Defines;
using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>
/// A plan is a list of road graph nodes, and a leg is the road between two of them. This file starts plans and legs,
/// turns units round, and pauses and resumes them.
/// </summary>
public partial class GameLogicModule
{
    /// <summary>Starts a new plan at its first node.</summary>
    public void MoveUnit(GameUnit u, Vector2Int[] plan) => MoveUnit(u, plan, plan[0]);

    /// <summary>Starts a new plan at a cell of its first leg.</summary>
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
        SendMoveMessage(u);
    }

    /// <summary>Starts the next leg.</summary>
    public void MoveUnit(GameUnit u)
    {
        var report = Changed(DefineType.PlanIndex, u.MoveProp.PlanIndex);
        report.AddField(DefineType.Positions, u.MoveProp.Positions);
        u.MoveProp.PlanIndex++;
        HandleMoveUnit(u, u.MoveProp.Plan[u.MoveProp.PlanIndex], report);
        UpdateUnit(u, report);
        SendMoveMessage(u);
    }

    private void SendMoveMessage(GameUnit u) =>
        MessageUnit(u, NewMessage(MessageEvent.Move, u.MoveProp.index, u.MoveProp.progress));

    public void StopUnitMove(GameUnit u)
    {
        u.MoveProp.Moving = false;
        u.MoveProp.stopTime = GameTime;
        MessageUnit(u, NewMessage(MessageEvent.Stop, 0));
    }

    /// <summary>Resumes a paused unit. The current half step is extended by the length of the pause.</summary>
    public void ContinueUnitMove(GameUnit u)
    {
        u.MoveProp.Moving = true;
        u.MoveProp.waitTime += GameTime - u.MoveProp.stopTime;
        u.MoveProp.stopTime = 0;
        MessageUnit(u, NewMessage(MessageEvent.Continue, 0));
    }

    /// <summary>True if every leg of the plan has a road of one of the given types.</summary>
    internal bool CanMarch([NotNullWhen(true)] Vector2Int[]? plan, int[] roads)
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

    internal bool CanMarch([NotNullWhen(true)] Vector2Int[]? plan, GameUnit u) =>
        u.MoveProp.type == MoveProp.Type.Line ? plan is { Length: >= 2 } : CanMarch(plan, RoadsOf(u));

    /// <summary>The way to a building on roads that the unit can use; null if there is none.</summary>
    public Vector2Int[]? FindWay(GameUnit u, Vector2Int start, GameBuild to)
    {
        var path = _roadModule.FindPath(start, to.GetPosition(), RoadsOf(u));
        return CanMarch(path, u) ? path : null;
    }

    private static int[] RoadsOf(GameUnit u) => TerrainRoadTypeTools.Get(u.RoadProp.GetAllType());

    /// <summary>Puts the unit on its plan's current leg at cell p, and gives it its form for that road type.</summary>
    public void HandleMoveUnit(GameUnit u, Vector2Int p, UpdateResult r)
    {
        var move = u.MoveProp;
        if (move.type == MoveProp.Type.Line)
            SetUpFlight(u);
        else
            SetUpRoad(move, p, RoadsOf(u));
        var cell = move.Positions[move.index];
        if (cell != u.GetPosition())
            MoveToCell(u, cell);

        var form = u.RoadProp.Get(move.RoadType);
        if (u.MapProp.Key == form.key)
            return;
        r.AddField(DefineType.Key, u.MapProp.Key);
        r.AddField(DefineType.Level, u.AbilityProp.Level);
        r.AddField(DefineType.StrengthenId, u.strengthenId);
        u.MapProp.Key = form.key;
        u.AbilityProp.Level = form.level;
        u.strengthenId = form.strengthenId;
    }

    private void SetUpFlight(GameUnit u)
    {
        var move = u.MoveProp;
        move.RoadType = Sky;
        move.Positions = move.Plan;
        StartLeg(move, VectorTools.GetTime(move.Positions[0], move.Positions[1], move.Speed));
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
            StartLeg(move, 0);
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

    private void StartLeg(MoveProp move, int time)
    {
        move.index = 0;
        move.progress = 0;
        move.moveStartTime = GameTime;
        move.moveTime = time;
        move.waitTime = 0;
        move.stopTime = 0;
    }

    /// <summary>
    /// Reverses a unit inside a cell. The rest of the half step follows from its distance to the cell's centre. The
    /// wait time shortens the full half step to that rest, so it may be negative.
    /// </summary>
    private void TurnRound(MoveProp move)
    {
        var half = move.progress == 0 ? move.Speed / 2 : move.moveTime;
        var walked = Math.Clamp(GameTime - move.moveStartTime - move.waitTime, 0, half);
        var fromCentre = move.progress switch
        {
            1 => walked,
            2 => half - walked,
            _ => 0,
        };
        // A unit that was leaving the cell returns to its centre, and so does one on the leg's last cell.
        var inward = move.progress == 1 || move.index + 1 >= move.Positions.Length;
        move.progress = inward ? 2 : 1;
        move.moveStartTime = GameTime;
        move.moveTime = half;
        move.waitTime = inward ? fromCentre - half : -fromCentre;
    }
}
