namespace Hexmarch.Tests;

using System.Numerics;
using Kiv;

public class MathToolsTests
{
    [Fact]
    public void EveryCurveLeadsFromStartToEndAndBothHalvesMirror()
    {
        foreach (var ease in Enum.GetValues<EaseType>())
        {
            Assert.Equal(2, MathTools.Compute(ease, 2, 6, 0), 0.01f);
            Assert.Equal(6, MathTools.Compute(ease, 2, 6, 1), 0.01f);
            var name = ease.ToString();
            if (!name.StartsWith("easeIn", StringComparison.Ordinal))
                continue;
            var mirror = name.StartsWith("easeInOut", StringComparison.Ordinal) ? ease : ease + 1;
            for (var t = 0.05f; t < 1; t += 0.1f)
                Assert.Equal(8 - MathTools.Compute(ease, 2, 6, t), MathTools.Compute(mirror, 2, 6, 1 - t), 0.01f);
        }
    }

    [Theory]
    [InlineData(EaseType.linear, 1.5f, 10)]
    [InlineData(EaseType.easeInQuad, 1.5f, 22.5f)]
    [InlineData(EaseType.easeOutQuart, 0.5f, 9.375f)]
    [InlineData(EaseType.easeInOutQuint, 0.25f, 0.15625f)]
    [InlineData(EaseType.easeOutSine, 1 / 3f, 5)]
    [InlineData(EaseType.easeInExpo, 0.9f, 5)]
    [InlineData(EaseType.easeInCirc, 0.6f, 2)]
    [InlineData(EaseType.easeOutBounce, 0.5f, 7.65625f)]
    [InlineData(EaseType.easeInBack, 0.5f, -0.876975f)]
    [InlineData(EaseType.easeOutElastic, 0.5f, 10.15625f)]
    [InlineData((EaseType)40, 0.5f, 0)]
    [InlineData(EaseType.spring, 0.5f, 10.5101f)]
    [InlineData(EaseType.punch, 0.5f, 10.5101f)]
    public void CurvesPassThroughKnownPoints(EaseType ease, float at, float expected) =>
        Assert.Equal(expected, MathTools.Compute(ease, 0, 10, at), 0.001f);

    [Theory]
    [InlineData("2", "10", true)]
    [InlineData("1.3", "1.2.9", false)]
    [InlineData("1.2", "1.2.0", true)]
    [InlineData("1.10", "1.9", false)]
    public void VersionsCompareByTheirNumbers(string wanted, string running, bool expected) =>
        Assert.Equal(expected, MathTools.CompareVersion(wanted, running));

    [Fact]
    public void HeadingsAndRotationsAgreeOnTheGroundPlane()
    {
        Vector3 here = new(1, 2, 3);
        Vector3 east = new(4, 2, 3);
        Vector3 north = new(1, 2, 5);
        Assert.Equal(
            [0, 90, 0],
            [MathTools.GetHAngle(east, here), MathTools.GetHAngle(north, here), MathTools.GetHAngle(here, here)]
        );
        Assert.Equal(90, MathTools.GetAngle(east, here, north), 0.001f);
        Assert.Equal([45, 180], [MathTools.GetVAngle(new(4, 5, 3), here), MathTools.GetVAngle(here, here)]);
        Assert.True(
            MathTools.RotationPoint(here, north, 90).IsNear(new(3, 2, 3)),
            "a positive yaw turns +z towards +x"
        );
        Assert.True(Vector3.Transform(Vector3.UnitZ, Vectors.LookRotation(new(3, -4, 0))).IsNear(new(0.6f, -0.8f, 0)));
        Assert.Equal(
            [360, 0, 20],
            [MathTools.clerp(350, 10, 0.5f), MathTools.clerp(10, 350, 0.5f), Vectors.ShortestAngle(-10, 730)]
        );
    }

    [Fact]
    public void LinesAndOutlinesHaveTheirPoints()
    {
        Vector3 a = new(0, 0, 0);
        Vector3 b = new(4, 0, 0);
        Vector3 c = new(4, 0, 4);
        Assert.Equal([new(3, 0, 1), new(3, 0, 2), new(2, 0, 1)], MathTools.SoftenOutline([a, b, c]));
        Assert.Equal(
            [a, new(0, 0, 1), new(1, 0, 1), new(2, 0, 1), new(2, 0, 2)],
            MathTools.SerrationLine(a, new(3, 0, 3), 3).Select(p => Vector3.Round(p))
        );
        Assert.Equal([a, MathTools.SBLP(a, b, c, 0.5f), c], MathTools.GetBezierList(a, b, c, 2));
    }

    /// <summary>Paths over three cells, in columns 0 and 1 of the default layout.</summary>
    [Theory]
    [InlineData("0,0 0,1 0,2", false)]
    [InlineData("0,0 0,1 0,0", false)]
    [InlineData("0,0 0,1 1,2", true)]
    [InlineData("0,0 2,0 4,0", false)]
    [InlineData("0,0 2,0 2,1", true)]
    [InlineData("0,0 5,5 5,6", false)]
    public void APathBendsWhereItsDirectionChanges(string way, bool turns)
    {
        var cells = way.Split(' ').Select(MathTools.ToVector2).ToArray();
        Assert.Equal(turns, MathTools.IsTurn(cells[0], cells[1], cells[2]));
    }

    [Fact]
    public void TheCellsBesideADirectionAreNeighboursOfBoth()
    {
        Vector2Int centre = new(3, -2);
        foreach (var neighbour in HexCube.BaseRange(centre))
        {
            var beside = new[]
            {
                MathTools.GetOffsetPoint(centre, neighbour, true),
                MathTools.GetOffsetPoint(centre, neighbour, false),
            };
            Assert.All(
                beside,
                cell => Assert.Equal((1, 1), (HexCube.Distance(cell, centre), HexCube.Distance(cell, neighbour)))
            );
            Assert.NotEqual(beside[0], beside[1]);
        }
    }

    /// <summary>Flying troops are timed and placed with these: the whole numbers are part of every match.</summary>
    [Fact]
    public void AFlightTakesWholeMillisecondsAndPassesItsCells()
    {
        Vector2Int from = new(0, 0);
        Vector2Int to = new(0, 4);
        Assert.Equal(
            [0, 1039, 1732],
            [
                VectorTools.GetTime(from, from, 300),
                VectorTools.GetTime(from, to, 300),
                VectorTools.GetTime(from, to, 500),
            ]
        );
        Assert.Equal(
            [new(0, 0), new(0, 2), new(0, 4), new(0, 8)],
            new[] { 0f, 50, 100, 200 }.Select(time => VectorTools.GetVector3ToVector2Int(from, to, 100, time))
        );
        Assert.Equal(300, VectorTools.GetTime(new Vector3(1, 2, 2), new Vector3(1, 2, 3), 300));
    }

    [Fact]
    public void CellsAndListsConvertToTheirSerialisedForms()
    {
        Vector2Int cell = new(-3, 12);
        Assert.Equal("-3,12", MathTools.ToString(cell));
        Assert.Equal(
            [cell, cell, cell],
            [
                MathTools.ToVector2(" -3, 12"),
                MathTools.ToVector2((object)MathTools.ToVector2Byte("-3,12")),
                MathTools.ToVector2([(sbyte)-3, (byte)12]),
            ]
        );
        Assert.Equal([1, 2], MathTools.ConvertToIntArray(new object[] { (byte)1, "2" }));
        Assert.Equal((5, 0), (MathTools.ConvertArrayToInt([1, 0, 1]), MathTools.ConvertArrayToInt([])));

        var shared = Json.Object();
        var list = Json.List([shared, "1", Json.Null]);
        Assert.Equal(
            [true, false, true, false, true],
            new[] { shared, Json.Object(), "1", 1, Json.Missing }.Select(node => MathTools.InArray(list, node))
        );
    }
}
