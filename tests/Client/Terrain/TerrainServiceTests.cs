/*
 * Tests the walking helpers of TerrainService on one flat floor: finding ways, keeping off edges,
 * sliding along them and picking a place to begin. The floor is shown when the fixture is made and
 * taken away in Dispose, so each test has its own. The service is given no floor; it asks whatever
 * ground is shown at the time.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;

/// <summary>Free walkers on a long square: 40 from left to right, 4 from front to back, an edge all around.</summary>
public sealed class TerrainServiceTests : IDisposable
{
    private const float Radius = 0.1f;
    /// <summary>
    /// The box is larger by the walker's radius, which the walkable ground loses again at its edge.
    /// Walkers can thus go exactly to 20 and 2, the numbers used below.
    /// </summary>
    private static readonly Vector3 Half = new(20 + Radius, 0, 2 + Radius);

    private readonly IDisposable _ground = Floors.Show(new() { Radius = Radius }, Floors.Box(-Half, Half));
    private readonly TerrainService _service = new();

    public void Dispose() => _ground.Dispose();

    [Fact]
    public void AWayLeadsAsNearAsOneCanWalk()
    {
        Assert.Equal([new(4, 0, 0)], _service.FindPosition(default, new(4, 0, 0))!);
        // A goal half a unit beyond the edge is moved to the nearest place at z = 2; one that lies
        // 1.5 beyond gives no way at all.
        Assert.Equal(0, Vector3.Distance(new(4, 0, 2), _service.FindPosition(default, new(4, 0, 2.5f))![^1]), 0.001f);
        Assert.Null(_service.FindPosition(default, new(4, 0, 3.5f)));

        Vector3[] way = [new(1, 0, 1.8f), new(2, 0, 1)];
        // The first point is only 0.2 from the edge at 2 and is moved in to 2 - 0.6 = 1.4. The
        // second is 1 away and stays.
        _service.FixPaths(way, 0.6f);
        Assert.Equal([new(1, 0, 1.4f), new(2, 0, 1)], way.Select(point => Vector3.Round(point * 100) / 100));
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
        // Walking straight on would meet the edge at X = 0.75, and even the full 1.5 would give
        // only 0.9. An X above 1 therefore proves that the walker slid along the wall.
        var end = _service.EdgePosition(new(0, 0, 1), ref slanting, 1.5f);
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
        // The origin is 1 away from the point just applied and counts as taken; (0, 0, 2.01) is
        // 1.01 away and does not.
        Assert.True(_service.IsCollisionRange(default));
        Assert.False(_service.IsCollisionRange(new(0, 0, 2.01f)));
        Assert.Equal(default, _service.GetBirthPoint());
        Stage.End();
    }
}
