namespace Hexmarch.Tests;

using System.Numerics;
using Kiv;

public class TerrainFormTests
{
    [Fact]
    public void CategoriesAndRoadsAreStoredByTheirIndexInTheSettings()
    {
        var before = BuiltIn.Source;
        BuiltIn.Source = (type, _) =>
            type == typeof(TerrainRoadTypeSettings)
                ? new TerrainRoadTypeSettings { roads = ["road", "sky", "sea", "sky"] }
                : new TerrainCategorySettings
                {
                    materials =
                    [
                        new() { set = "A", key = "grass" },
                        new() { set = "A", key = "sand" },
                        new() { set = "B", key = "grass" },
                    ],
                };
        try
        {
            Assert.Equal([1, -1, 2, -1], TerrainRoadTypeTools.Get(["sky", "", "sea", "tunnel"]));
            Assert.Equal(["sea", "", ""], new[] { 2, -1, 9 }.Select(TerrainRoadTypeTools.Get));

            Assert.Equal(513, TerrainCategoryTools.Encode("B", "grass"));
            Assert.Equal(("B", "sand"), TerrainCategoryTools.Decode(514));
            Assert.Equal(
                [0, 0, 0],
                new[] { ("", "grass"), ("C", "grass"), ("A", null) }.Select(name =>
                    TerrainCategoryTools.Encode(name.Item1, name.Item2)
                )
            );
            Assert.All(
                [0, 5, 256, -1, int.MinValue, 3 * 256 + 1, 256 + 3],
                code => Assert.Equal(("", ""), TerrainCategoryTools.Decode(code))
            );
        }
        finally
        {
            BuiltIn.Source = before;
        }
    }

    [Fact]
    public void TriangulationCoversThePolygon()
    {
        Vector3[] square = [new(0, 7, 0), new(1, 0, 0), new(1, 0, 1), new(0, 0, 1)];
        Assert.Equal([3, 0, 1, 3, 1, 2], Cut(square)!);
        Assert.Null(Cut([.. square.Reverse()]));
        Assert.Equal([2, 0, 1], Cut([new(0, 0, 0), new(1, 0, 0), new(2, 0, 0)])!);
        Assert.Empty(Cut(square[..2])!);

        // A star: every second corner points inwards.
        var star = Enumerable
            .Range(0, 24)
            .Select(i => Matrix3x2.CreateRotation(i * MathF.PI / 12) * (i % 2 == 0 ? 5 : 2))
            .Select(turn => new Vector3(turn.M11, 0, turn.M12))
            .ToArray();
        var triangles = Cut(star)!;
        Assert.Equal(3 * 22, triangles.Length);
        Assert.Equal(Area(star), triangles.Chunk(3).Sum(t => Area(star[t[0]], star[t[1]], star[t[2]])), 3);
        Assert.All(triangles.Chunk(3), t => Assert.True(Area(star[t[0]], star[t[1]], star[t[2]]) > 0));
    }

    private static int[]? Cut(Vector3[] points) => new PolygonTool.Triangulation(points).GetTriangles();

    private static float Area(params Vector3[] points) =>
        points
            .Select((p, i) => (Next: points[(i + 1) % points.Length], p))
            .Sum(edge => edge.p.X * edge.Next.Z - edge.Next.X * edge.p.Z) / 2;
}
