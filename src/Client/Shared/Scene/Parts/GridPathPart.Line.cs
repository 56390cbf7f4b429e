namespace Kiv;

using Game;
using Hexmarch;

/// <summary>
/// Flying: one straight leg to the next cell of the path, however far it is. Every cell on the way is reported.
/// </summary>
public partial class GridPathPart
{
    /// <summary>The cell that was reported last.</summary>
    private Vector2Int _currentPosition;

    /// <summary>
    /// Starts or re-routes a flight of so many milliseconds. A flight that changes course keeps its time.
    /// </summary>
    public void MoveLinePosition(Vector2Int[] positions, int i, Vector2Int[] planPositions, int pi, float time)
    {
        mode = PathMode.Line;
        if (!TakePath(positions, i, planPositions, pi))
            return;
        if (pi != 0 || !IsMoving())
        {
            _moveTime = time;
            _notice?.OnStartUp();
        }
        OnUpdate();
    }

    private void MoveLine()
    {
        if (step == PathMoveStep.Start)
        {
            var goal = Cell(nextPosition);
            // A flight of zero duration arrives at once.
            if (_moveTime <= 0)
                Self.SetPosition(goal);
            MoveLineInit(Self.GetPosition(), goal);
            step = PathMoveStep.Check;
            _notice?.OnDestination(goal);
        }
        if (step != PathMoveStep.Check)
            return;

        var leg = Leg;
        _process = leg.progress;
        if (leg.progress == 1)
        {
            if (type != PathMoveType.Init)
                index++;
            step = PathMoveStep.End;
            return;
        }

        var flown = Math.Min(Global.gameTime - leg.startTime - leg.waitTime, leg.time);
        var cell =
            leg.time > 0 ? VectorTools.GetVector3ToVector2Int(leg.start, leg.end, leg.time, flown) : nextPosition;
        if (cell == _currentPosition)
            return;
        _notice?.OnJoin(cell);
        _notice?.OnReach(cell);
        _currentPosition = cell;
    }
}
