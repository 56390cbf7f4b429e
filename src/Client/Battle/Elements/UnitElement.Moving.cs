namespace Game.Elements;

using System.Numerics;
using Fog;
using Game.Basics;
using global::Core.Basics;
using global::Core.Defines;
using Hexmarch;
using Kiv;

/// <summary>
/// The march. The path part moves the unit's entity in the steps of the match; the element records where it has been and
/// glides along that trail.
/// </summary>
public partial class UnitElement : Move, GridPathPart.Notice
{
    public GridPathPart PathPart = null!;
    public int rotateSpeed = 5;

    private readonly Vision _vision = new();
    private readonly RoadAhead _road = new();
    private FogOfWar? FogOfWar;
    private Vector2Int _lastReach;
    private bool _isOnCell;

    /// <summary>The cell on which the view has registered it.</summary>
    public Vector2Int Offset { get; private set; }

    public float GetMoveSpeedTime() => State.Move.Speed;

    public float GetMoveSpeed() => State.Move.WorldSpeed;

    public float GetRotateSpeed() => rotateSpeed;

    public float GetKeepRadius() => 0;

    public void OnJoin(Vector2Int cell)
    {
        if (_death.HasBegun || (cell == Offset && _isOnCell))
            return;
        LeaveCell();
        Offset = cell;
        _isOnCell = true;
        BigGameService.single.UnitJoin(cell, this);
        BigGameService.single.CheckStatus(cell, this);
        Panel?.Neighbour = FindNeighbour();
        WarnTarget();
        // A sea lane may lead past the edge of the map, where no cell counts viewers.
        if (State.GivesVision)
            SetView(true);
    }

    public void OnReach(Vector2Int cell)
    {
        if (_death.HasBegun)
            return;
        _lastReach = cell;
        RefreshVision();
    }

    void Move.OnMoveStart() { }

    void Move.OnMoveStop() { }

    void GridPathPart.Notice.OnDestination(Vector3 point) { }

    void GridPathPart.Notice.OnStay() { }

    void GridPathPart.Notice.OnStartUp() { }

    private void OnMoveMessage(EventMessage message)
    {
        var move = State.Move;
        PathPart.ReportTime = move.Time;
        switch (message)
        {
            case { Event: MessageEvent.Move, Params: [int index, int progress] } when index < move.Positions.Length:
                _road.Begin();
                if (move.Type == MoveProp.Type.Line)
                    PathPart.MoveLinePosition(move.Positions, index, move.Plan, move.PlanIndex, move.MoveTime);
                else
                    PathPart.MoveHexPosition(move.Positions, index, move.Plan, move.PlanIndex, progress);
                break;
            case { Event: MessageEvent.Wait, Params: [int index, ..] } when index < move.Positions.Length:
                PathPart.StopHexPosition(move.Positions[index]);
                break;
            case { Event: MessageEvent.Move or MessageEvent.Wait }:
                Log($"{message.Event} Err", "{0} {1}", message.Params?[0], move.Positions.Length);
                break;
            case { Event: MessageEvent.Arrive }:
                _road.Finish(State);
                break;
            case { Event: MessageEvent.Stop }:
                PathPart.Stop();
                break;
            case { Event: MessageEvent.Continue } when PathPart.positions.Length == 0:
                JoinWalk();
                break;
            case { Event: MessageEvent.Continue }:
                PathPart.Resume();
                break;
        }
    }

    /// <summary>
    /// A unit that the view first hears of after a catch-up or a seek is on its way already. In a halt, such as a siege, it stands where
    /// it is, and joins its walk when it goes on.
    /// </summary>
    private void JoinWalk()
    {
        var move = State.Move;
        if (!move.IsMoving || move.Index + 1 >= move.Positions.Length)
            return;
        PathPart.ReportTime = move.StartTime;
        if (move.Type == MoveProp.Type.Line)
        {
            SetPosition(Cells.OnGround(move.Positions[0]));
            PathPart.MoveLinePosition(move.Positions, move.Index, move.Plan, move.PlanIndex, move.MoveTime);
        }
        else
        {
            PathPart.MoveHexPosition(move.Positions, move.Index, move.Plan, move.PlanIndex);
        }
    }

    private void PlaceAt(Vector2Int cell)
    {
        var place = Cells.OnGround(cell);
        SetPosition(place);
        UpdatePosition(place);
        UnitSkin.SetPosition(place);
        OnJoin(cell);
        OnReach(cell);
    }

    private void Walk()
    {
        if (_death.HasBegun)
            return;
        PathPart.OnUpdate();
        UnitSkin.ToPosition(GetPosition());
        UnitSkin.Glide();
    }

    private void RefreshVision()
    {
        _vision.Set(State.GivesVision, _lastReach, State.View);
        if (State.GivesVision)
            SetPlugin(ref FogOfWar, nameof(FogOfWar));
        else
            ClearPlugin(ref FogOfWar);
        FogOfWar?.radius = State.View;
    }

    private void RefreshRoad() => _road.Refresh(State, isAlive: exist && !_death.HasBegun);

    /// <summary>The building at the nearer end of the present road.</summary>
    private BuildElement? FindNeighbour()
    {
        if (State.Move.Positions is not [var start, .., var end])
            return BigGameService.single.FindBuild(Offset);
        var isNearerToEnd = HexCube.Distance(Offset, end) <= HexCube.Distance(Offset, start);
        return BigGameService.single.FindBuild(isNearerToEnd ? end : start);
    }

    /// <summary>The player learns of an attack while there is time to answer it, but not of one that the fog hides.</summary>
    private void WarnTarget()
    {
        const int Near = 3;
        if (!IsEnemyInSight)
            return;
        var service = BigGameService.single;
        if (State.Move.Positions is [.., var next] && HexCube.Distance(Offset, next) <= Near)
            service.FindBuild(next)?.RaiseAlarm(State);
        if (State.Move.Plan is [.., var last] && service.FindOwner(Offset) is { State.IsSelf: true })
            service.FindBuild(last)?.WarnOfDefeat(State);
    }

    private bool IsEnemyInSight => State.Relation == Relation.Enemy && IsInSight;

    /// <summary>Whether this is an enemy in sight who marches to the building, or whose road leads through it next.</summary>
    public bool Threatens(Vector2Int build) =>
        IsEnemyInSight
        && State.Status == GameUnitStatus.Moving
        && (
            State.Move.Positions is [.., var next] && next == build
            || State.Move.Plan is [.., var last] && last == build
        );

    private void LeaveCell()
    {
        if (_isOnCell)
            BigGameService.single.UnitLeave(Offset, this);
        _isOnCell = false;
    }
}
