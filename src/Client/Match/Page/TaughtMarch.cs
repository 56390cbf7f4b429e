namespace project.game.page;

using Game.Elements;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.game.component;

/// <summary>
/// What a lesson about marching has seen of its subject: a standing order of the kind that it teaches, or a way that the player
/// has drawn, and the first troops that march by it. Its page asks a few times a second.
/// </summary>
/// <param name="kind">the <see cref="StandingOrder.Mode"/> that the lesson teaches; empty when any will do, null when it teaches a way</param>
internal sealed class TaughtMarch(string? kind)
{
    /// <summary>Whoever sends troops on a longer way has seen enough of them by then.</summary>
    private const float LongestMarch = 40;

    /// <summary>Under way before the order was given.</summary>
    private HashSet<object> _earlier = [];

    /// <summary>What finds no room on its arrival turns back, and has another goal.</summary>
    private HashSet<(object Unit, Vector2Int Goal)> _marching = [];
    private Vector2Int[] _drawnWay = [];
    private float _deadline = float.PositiveInfinity;

    /// <summary>An own building follows such an order.</summary>
    public bool IsOrdered { get; private set; }

    public bool IsMarching => _marching.Count > 0;

    /// <summary>The first troops have arrived, or fallen.</summary>
    public bool HasArrived { get; private set; }

    /// <summary>An order that keeps nobody back leaves no garrison, and one that waits for more than there is room for sends nobody.</summary>
    public bool IsTaught(StandingOrder order, int room) =>
        (kind == "" || order.Mode == kind && order != new StandingOrder(StandingOrder.Retain, 0))
        && order.SendsFrom(room);

    public void FollowDrawnWay(Vector2Int[] way) => _drawnWay = way;

    public void Look()
    {
        var units = BigGameService.single.Units.Where(unit => unit.State is { IsSelf: true, Move.Plan: [_, _, ..] });
        var ways = units.ToDictionary(unit => unit.GetId(), unit => unit.State.Move.Plan);
        IsOrdered = kind is not null && BigGameService.single.Builds.Any(HasTaughtOrder);
        if (!IsOrdered && (kind is not null || _drawnWay.Length == 0))
        {
            _earlier = [.. ways.Keys];
            _marching = [];
            return;
        }
        // Also those whose order has got another target since.
        var marching = ways.Where(way => !_earlier.Contains(way.Key))
            .Where(way => _marching.Contains((way.Key, way.Value[^1])) || IsTaught(way.Value))
            .Select(way => (way.Key, way.Value[^1]))
            .ToHashSet();
        if (marching.Count > 0 && !IsMarching)
            _deadline = Stage.Clock.Time + LongestMarch;
        HasArrived = !_marching.IsSubsetOf(marching) || Stage.Clock.Time > _deadline;
        _marching = marching;
    }

    private bool HasTaughtOrder(BuildElement build) =>
        build.State is { IsSelf: true, OwnOrder: { } order } && IsTaught(StandingOrder.Of(order), build.State.OwnRoom);

    private bool IsTaught(Vector2Int[] way) =>
        kind is null
            ? way[0] == _drawnWay[0] && way[^1] == _drawnWay[^1]
            : BigGameService.single.FindBuild(way[0]) is { } from
                && HasTaughtOrder(from)
                && from.State.OwnOrder?.Target == way[^1];
}
