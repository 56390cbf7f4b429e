namespace Hexmarch.Tests;

using System.Numerics;
using Kiv;

public class MapToolsTests
{
    private static readonly Vector3[] Square = [new(1, 0, 1), new(-1, 0, 1), new(-1, 0, -1), new(1, 0, -1)];

    [Fact]
    public void BuildingSitesKeepTheirDistanceAndOneSeedGivesOneMap()
    {
        var sites = MapTools.AutoFindNode(60, 60, new(0, 0), 8, 7, 4, 42);
        Assert.Equal(sites, MapTools.AutoFindNode(60, 60, new(0, 0), 8, 7, 4, 42));
        Assert.NotEqual(sites, MapTools.AutoFindNode(60, 60, new(0, 0), 8, 7, 4, 43));
        Assert.InRange(sites.Length, 40, 200);
        Assert.All(sites, site => Assert.True(site.X is >= -30 and < 30 && site.Y is >= -30 and < 30));
        for (var i = 0; i < sites.Length; i++)
        {
            for (var j = 0; j < i; j++)
                Assert.True(HexCube.Distance(sites[i], sites[j]) > 4, $"{sites[i]} and {sites[j]} are too near");
        }

        Assert.Equal([new Vector2Int(3, 3)], MapTools.AutoFindNode(60, 60, new(3, 3), 0, 7, 4, 42));
    }

    [Fact]
    public void PiecesJoinAtTheirCorners()
    {
        var group = new MapGroup();
        group.Add(new(Square));
        group.Add(new([new(3, 0, 1), new(-1, 0, 2), new(-2, 0, -2)]));
        var map = MapTools.Random(group, 12, new(7));
        Assert.Equal(12, map.Length);
        Assert.All(
            map,
            piece =>
                Assert.Contains(
                    map,
                    other =>
                        other.node != piece.node
                        && other.node.Any(corner => piece.node.Any(own => Vector3.Distance(own, corner) < 0.01f))
                )
        );

        var scattered = MapTools.Random2(group, 6, new(7));
        Assert.Equal(
            scattered.Select(piece => piece.Position),
            MapTools.Random2(group, 6, new(7)).Select(piece => piece.Position)
        );
        Assert.Throws<ArgumentOutOfRangeException>(() => group.Find(2, out _));
    }

    [Fact]
    public void OutlineAndCircleIntersectionsAreFound()
    {
        Assert.True(MapTools.IsPointInPolygon(default, Square));
        Assert.False(MapTools.IsPointInPolygon(new(1.5f, 0, 0), Square));
        var beside = Array.ConvertAll(Square, corner => corner + new Vector3(1.5f, 0, 0));
        Assert.True(MapTools.Overlaps(Vector3.UnitX, Square, beside));
        Assert.False(
            MapTools.Overlaps(Vector3.UnitX, Square, Array.ConvertAll(beside, corner => corner + Vector3.UnitX))
        );

        Assert.Equal(new(3, 0, 4), MapTools.Insect(Quadrant.LT, default, 5, new(6, 0, 0), 5));
        Assert.Equal(new(3, 0, -4), MapTools.Insect(Quadrant.RB, default, 5, new(6, 0, 0), 5));
        Assert.Equal(default, MapTools.Insect(Quadrant.LT, default, 3, new(6, 0, 0), 3));
        Assert.Equal(
            [1, 0, 0],
            [
                MapTools.UpdateQuadrant(15, new(1, 0, 1)),
                MapTools.UpdateQuadrant(14, new(1, 0, 1)),
                MapTools.UpdateQuadrant(15, new(0, 0, 5)),
            ]
        );
        Assert.Equal(0, MapTools.CanLink(new() { max = 9 }, new([default]), out var link, out var target));
        Assert.Equal((-1, -1), (link, target));
    }
}
