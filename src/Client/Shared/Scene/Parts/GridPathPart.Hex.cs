namespace Kiv;

using System.Numerics;
using Game;
using Hexmarch;

/// <summary>
/// Walking along roads: half a leg to the first edge, whole legs from edge to edge, half a leg to the last centre.
/// </summary>
public partial class GridPathPart
{
    /// <summary>The reasons for a change of course in the middle of a leg.</summary>
    private const int ToNextEdge = 1;
    private const int BackToCentre = 2;

    private float HalfLegTime => Self.GetMoveSpeedTime() * 0.5f;

    /// <summary>
    /// Starts a walk at cell i of the path, or changes its course for the reason pr. pi is the section's place in the
    /// plan.
    /// </summary>
    public void MoveHexPosition(Vector2Int[] positions, int i, Vector2Int[] planPositions, int pi, int pr)
    {
        if (!TakeHexPath(positions, i, planPositions, pi))
            return;
        if (pi != 0 || !IsMoving())
            SetOff();
        else if (pr == BackToCentre)
            HeadFor(PathMoveType.Init, Cell(position));
        else if (pr == ToNextEdge)
            HeadFor(PathMoveType.Start, Mid(position, nextPosition));
        _pathNotice?.StartPath(positions, i, planPositions, pi);
        OnUpdate();
    }

    /// <summary>Puts a new element on a walk that is under way. Its first leg begins with the next update.</summary>
    public void MoveHexPosition(Vector2Int[] positions, int i, Vector2Int[] planPositions, int pi)
    {
        if (!TakeHexPath(positions, i, planPositions, pi))
            return;
        if (pi != 0 || !IsMoving())
        {
            SetOff();
        }
        else
        {
            HeadFor(PathMoveType.Init, Cell(position));
            _notice?.OnJoin(position);
        }
        _pathNotice?.StartPath(positions, i, planPositions, pi);
    }

    /// <summary>Ends the walk at the centre of this cell, at the time when the current leg was due to end.</summary>
    public void StopHexPosition(Vector2Int cell)
    {
        if (Self.IsDebug())
            ObjectLog.Write(Self, "StopHexPosition", "index->{0} Stop: {1} {2}", [Self.GetIndex(), cell, status]);
        if (!IsMoving() && _lastPosition == cell)
            return;
        position = cell;
        positions = [cell];
        planPositions = [cell];
        index = 0;
        pIndex = 0;
        type = PathMoveType.End;
        status = PathStatus.Move;
        step = PathMoveStep.Start;
        _notice?.OnJoin(cell);
        _pathNotice?.Stop(cell);

        var cellsBehind = Vector3.Distance(Self.GetPosition(), Cell(cell)) / hexGridDis;
        UpdateSpeed(Self.GetMoveSpeed() * (1 + cellsBehind));
        OnUpdate();
    }

    private bool TakeHexPath(Vector2Int[] path, int i, Vector2Int[] plan, int pi)
    {
        mode = PathMode.Hex;
        if (Self.IsDebug())
            ObjectLog.Write(Self, "MoveHexPosition", "index->{0} Move: {1} {2} {3}", [status, index, position, pIndex]);
        return TakePath(path, i, plan, pi);
    }

    private void SetOff()
    {
        type = PathMoveType.Start;
        _moveTime = HalfLegTime;
        _notice?.OnStartUp();
    }

    private void HeadFor(PathMoveType legType, Vector3 point)
    {
        type = legType;
        _moveTime = Vector3.Distance(Self.GetPosition(), point) / Self.GetMoveSpeed() * 1000;
    }

    private void Move()
    {
        if (step == PathMoveStep.Start)
        {
            WriteHexLeg();
            step = PathMoveStep.Check;
        }
        if (step != PathMoveStep.Check)
            return;

        var progress = GetProgress();
        if (progress == 0)
            _notice?.OnDestination(FirstDestination());
        if (progress >= 0.5f && _process < 0.5f && type is PathMoveType.Line or PathMoveType.Turn or PathMoveType.Slope)
        {
            _notice?.OnReach(position);
            _notice?.OnDestination(endPosition);
        }
        _process = progress;
        if (progress == 1)
            FinishLeg();
    }

    private void WriteHexLeg()
    {
        var here = Self.GetPosition();
        var edge = Mid(position, nextPosition);
        switch (type)
        {
            case PathMoveType.Init or PathMoveType.End:
                MoveInit(here, Cell(position));
                break;
            case PathMoveType.Start:
                MoveInit(here, edge);
                break;
            case PathMoveType.Line:
                MoveLineInit(here, edge);
                break;
            case PathMoveType.Turn:
                MoveTurnInit(Mid(_prePosition, position), Cell(position), edge);
                break;
            case PathMoveType.Slope:
                MoveTurnInit(here, MathTools.GetMiddle(here, edge), edge);
                break;
        }
    }

    private Vector3 FirstDestination() =>
        type switch
        {
            PathMoveType.Start => endPosition,
            PathMoveType.Slope => MathTools.GetMiddle(_startPosition, endPosition)
                + Vector3.UnitY * TerrainHeight.SlopeArc,
            _ => Cell(position),
        };

    private void FinishLeg()
    {
        if (type is PathMoveType.Init or PathMoveType.End)
            _notice?.OnReach(position);
        if (type != PathMoveType.Init)
            index++;
        Next();
        UpdateSpeed();
        OnUpdate();
    }

    private void Next()
    {
        if (!ResetPosition())
            return;

        // The next leg starts when the last was due to end, so what a frame overshot is not lost.
        var finished = Leg;
        _startTime = finished.time > 0 ? finished.startTime + finished.time + finished.waitTime : Global.gameTime;
        type = NextLegType();
        _moveTime = type is PathMoveType.Start or PathMoveType.End ? HalfLegTime : Self.GetMoveSpeedTime();
        status = PathStatus.Move;
        step = PathMoveStep.Start;
        _notice?.OnJoin(position);
    }

    private PathMoveType NextLegType()
    {
        if (type == PathMoveType.Init)
            return PathMoveType.Start;
        if (index == positions.Length - 1)
            return PathMoveType.End;
        if (IsSlope(TerrainHeight.Y(position), TerrainHeight.Y(nextPosition)))
            return PathMoveType.Slope;
        return MathTools.IsTurn(_prePosition, position, nextPosition) ? PathMoveType.Turn : PathMoveType.Line;
    }

    /// <summary>Moves on to the cell at the index. False at the end of the path.</summary>
    private bool ResetPosition()
    {
        _lastPosition = position;
        if (index >= positions.Length)
        {
            // A plan has one place more than it has sections.
            if (pIndex + 2 < planPositions.Length)
                Wait();
            else
                Arrive();
            return false;
        }

        position = positions[index];
        if (index < positions.Length - 1)
        {
            _prePosition = positions[Math.Max(index - 1, 0)];
            nextPosition = positions[index + 1];
        }
        _pathNotice?.Change(index, pIndex);
        return true;
    }

    /// <summary>The section is over. The rules report the next one.</summary>
    private void Wait()
    {
        ObjectLog.Write(Self, "Wait");
        Rest(PathStatus.Wait);
    }

    /// <summary>The whole plan is over.</summary>
    private void Arrive()
    {
        ObjectLog.Write(Self, "Arrive");
        Rest(PathStatus.Stay);
        // A listener may have set off again.
        if (!IsMoving())
            _pathNotice?.Arrive();
    }

    private void Rest(PathStatus rest)
    {
        status = rest;
        step = PathMoveStep.Ready;
        End();
        _notice?.OnStay();
    }
}
