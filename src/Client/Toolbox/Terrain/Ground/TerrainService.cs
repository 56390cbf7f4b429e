namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// Creates a scene's terrain, hands out start positions, and answers navigation queries of free movement: paths,
/// nearest edges, ray casts.
/// </summary>
public class TerrainService : GameService
{
    private const int MostDraws = 256;
    private const float Apart = 1;
    private const float FarthestOff = 1;
    private const float Probe = 10;

    public static TerrainService single { get; private set; } = new();

    private readonly Dictionary<MeshRenderer, NavigationSource> _sources = [];
    private readonly List<Vector3> _corners = [];
    private SeededRandom _random = SeededRandom.Unshared();

    /// <summary>The places that are taken.</summary>
    public List<Vector3> pointList { get; } = [];
    public TerrainBase? terrain { get; private set; }

    public void OnInit()
    {
        pointList.Clear();
        _random = SeededRandom.Unshared();
    }

    public void OnUpdate() { }

    public void OnDestroy() => single = new();

    public static TerrainBase? Create(string map) => ObjectService.single.GetObj("Terrains", map)?.Get<TerrainBase>();

    public void CreateTerrain(int x, int y, int r, int type) => CreateTerrain(x, y, r, type, Create("Base"));

    public void CreateTerrain(int x, int y, int r, int type, TerrainBase? terrainBase)
    {
        terrain = terrainBase;
        terrain?.Create(x, y, new SeededRandom(r), type, done => ReportProgress(done, done == 100));
    }

    public void CreateTerrain(string map)
    {
        terrain = Create(map);
        terrain?.Open(done => ReportProgress(done, true));
    }

    public Vector3 GetBirthPoint(int index) => terrain!.GetBirthPoint(index) with { Y = 0 };

    /// <summary>A random free position. On a crowded map it falls back on the last one tried.</summary>
    public Vector3 GetBirthPoint()
    {
        var point = terrain!.GetRandomPoint(_random);
        for (var draw = 1; draw < MostDraws && IsCollisionRange(point); draw++)
            point = terrain.GetRandomPoint(_random);
        return point;
    }

    public bool IsCollisionRange(Vector3 point) => pointList.Exists(taken => Vector3.Distance(taken, point) <= Apart);

    public void ApplyPoint(Vector3 point) => pointList.Add(point);

    public void ReleasePoint(Vector3 point) => pointList.Remove(point);

    /// <summary>Adds a scene object to the navigation mesh, with its transform at the first call.</summary>
    public void AddNavMesh(MeshRenderer filter)
    {
        if (!_sources.TryGetValue(filter, out var source))
            _sources.Add(filter, source = new(filter.Mesh, filter.SceneObject.Matrix, 0));
        terrain!.AddNavMesh(source);
    }

    public void RemoveNavMesh(MeshRenderer filter)
    {
        if (_sources.TryGetValue(filter, out var source))
            terrain!.RemoveNavMesh(source);
    }

    /// <summary>
    /// The corners of the path to a place, or to the nearest one that can be reached; none when there is none.
    /// </summary>
    public Vector3[]? FindPosition(Vector3 currentPosition, Vector3 position)
    {
        var isFound =
            Ground.FindPath(currentPosition, position, _corners)
            || Ground.FindNearest(position, FarthestOff, out var nearest)
                && Ground.FindPath(currentPosition, nearest, _corners);
        return isFound ? [.. _corners.Skip(1)] : null;
    }

    /// <summary>Moves the points away from edges that are nearer than the distance.</summary>
    public void FixPaths(Vector3[] p, float distance)
    {
        for (var i = 0; i < p.Length; i++)
        {
            if (Ground.FindClosestEdge(p[i], out var edge) && edge.Distance < distance)
                p[i] = edge.Point + edge.Normal * distance;
        }
    }

    /// <summary>The farthest reachable point on a straight line.</summary>
    public Vector3 Raycast(Vector3 currentPosition, Vector3 direction, float distance)
    {
        var goal = currentPosition + direction * distance;
        return Ground.Cast(currentPosition, goal, out var edge) ? edge.Point : goal;
    }

    /// <summary>
    /// The farthest reachable point in a direction. At an edge the move slides along it, towards the side on which it
    /// gets farther, and the direction changes to match.
    /// </summary>
    public Vector3 EdgePosition(Vector3 currentPosition, ref Vector3 direction, float distance)
    {
        if (!Ground.Cast(currentPosition, currentPosition + direction * Probe, out var stop))
            return currentPosition + direction * distance;
        if (stop.Distance > distance)
            return stop.Point;

        var start = stop.Point + stop.Normal * 2 * distance;
        var left = Length(direction, 1, out var leftStop);
        var right = Length(direction, -1, out var rightStop);
        if (left == right)
            return stop.Point;
        var longer = left > right ? leftStop : rightStop;
        direction = (longer - currentPosition).Normalised();
        return longer;

        // Without a hit there is no edge to slide along.
        float Length(Vector3 ahead, float turn, out Vector3 end)
        {
            var isBlocked = Ground.Cast(
                start,
                start + RotateRound(ahead, default, Vector3.UnitY, turn) * Probe,
                out var edge
            );
            end = edge.Point;
            return isBlocked ? edge.Distance : 0;
        }
    }

    public static Vector3 RotateRound(Vector3 position, Vector3 center, Vector3 axis, float angle) =>
        MapTools.RotateRound(position, center, axis, angle);

    private static void ReportProgress(int percent, bool isComplete)
    {
        StatusService.single.mapProcess = percent;
        if (isComplete)
            StatusService.single.mapEnd = true;
    }
}
