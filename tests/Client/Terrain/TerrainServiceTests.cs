namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;

/// <summary>Free walkers on a long square: 40 from left to right, 4 from front to back, walls all around.</summary>
public sealed class TerrainServiceTests : IDisposable
{
    private sealed class Corridor : INavigationMesh
    {
        private static readonly Vector3 Half = new(20, 0, 2);

        public Task Build(IReadOnlyList<NavigationSource> sources) => Task.CompletedTask;

        private static bool IsInside(Vector3 point) => MathF.Abs(point.X) <= Half.X && MathF.Abs(point.Z) <= Half.Z;

        public bool FindPath(Vector3 from, Vector3 to, List<Vector3> corners)
        {
            if (!IsInside(to))
                return false;
            corners.Clear();
            corners.AddRange([from, (from + to) / 2, to]);
            return true;
        }

        public bool FindNearest(Vector3 point, float within, out Vector3 nearest)
        {
            nearest = Vector3.Clamp(point, -Half, Half);
            return Vector3.Distance(point, nearest) <= within;
        }

        public bool FindClosestEdge(Vector3 point, out NavigationHit edge)
        {
            var side = point.Z < 0 ? -1 : 1;
            edge = new(point with { Z = side * Half.Z }, new(0, 0, -side), Half.Z - MathF.Abs(point.Z));
            return true;
        }

        public bool Cast(Vector3 from, Vector3 to, out NavigationHit edge)
        {
            edge = default;
            if (IsInside(to))
                return false;
            var way = to - from;
            var z = way.Z == 0 ? float.MaxValue : (MathF.Sign(way.Z) * Half.Z - from.Z) / way.Z;
            var x = way.X == 0 ? float.MaxValue : (MathF.Sign(way.X) * Half.X - from.X) / way.X;
            edge = new(
                from + way * MathF.Min(x, z),
                z < x ? new(0, 0, -MathF.Sign(way.Z)) : new(-MathF.Sign(way.X), 0, 0),
                way.Length() * MathF.Min(x, z)
            );
            return true;
        }
    }

    private readonly INavigationMesh _before = Ground.Mesh;
    private readonly TerrainService _service = new();

    public TerrainServiceTests() => Ground.Mesh = new Corridor();

    public void Dispose() => Ground.Mesh = _before;

    [Fact]
    public void AWayLeadsAsNearAsOneCanWalk()
    {
        Assert.Equal([new(2, 0, 0), new(4, 0, 0)], _service.FindPosition(default, new(4, 0, 0))!);
        Assert.Equal(new Vector3(4, 0, 2), _service.FindPosition(default, new(4, 0, 2.5f))![^1]);
        Assert.Null(_service.FindPosition(default, new(4, 0, 3.5f)));

        Vector3[] way = [new(1, 0, 1.8f), new(2, 0, 1)];
        _service.FixPaths(way, 0.6f);
        Assert.Equal([new(1, 0, 1.4f), new(2, 0, 1)], way);
    }

    [Fact]
    public void AtAWallOneSlidesToWhereItGoesOnLonger()
    {
        var ahead = Vector3.UnitZ;
        Assert.Equal(new(0, 0, 2), _service.Raycast(default, ahead, 5));
        Assert.Equal(new(0, 0, 2), _service.EdgePosition(default, ref ahead, 1));
        Assert.Equal(Vector3.UnitZ, ahead);

        var along = Vector3.UnitX;
        Assert.Equal(new(3, 0, 0), _service.EdgePosition(default, ref along, 3));

        var slanting = new Vector3(0.6f, 0, 0.8f);
        var end = _service.EdgePosition(default, ref slanting, 2.6f);
        Assert.True(end.X > 1 && slanting != new Vector3(0.6f, 0, 0.8f), $"slid to {end}, looks to {slanting}");
    }

    /// <summary>
    /// Every place of a plain terrain is its middle: the search for a free one must end all the same.
    /// </summary>
    [Fact]
    public void ACrowdedTerrainStillHasAPlaceToBegin()
    {
        Stage.Begin();
        _service.CreateTerrain(5, 5, 1, 0, new SceneObject("terrain").Add<TerrainBase>());
        _service.ApplyPoint(new(0, 0, 1));
        Assert.True(_service.IsCollisionRange(default));
        Assert.False(_service.IsCollisionRange(new(0, 0, 2.01f)));
        Assert.Equal(default, _service.GetBirthPoint());
        Stage.End();
    }
}
