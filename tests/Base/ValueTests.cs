namespace Hexmarch.Tests;

using global::Core;

public class ValueTests
{
    [Theory]
    [InlineData(2.5f, 2500)]
    [InlineData(0.0125f, 12)]
    [InlineData(0.0135f, 14)]
    [InlineData(0.0015f, 2)]
    [InlineData(-0.0125f, -12)]
    [InlineData(1.0005f, 1000)]
    [InlineData(3.14159f, 3142)]
    public void FloatsBecomeThousandthsWithTiesToEven(float value, long raw) =>
        Assert.Equal(raw, new FixedFloat(value).rawValue);

    [Theory]
    [InlineData(1500, 1, 2, 2)]
    [InlineData(-1500, -2, -1, -2)]
    [InlineData(-1001, -2, -1, -1)]
    [InlineData(-999, -1, 0, -1)]
    [InlineData(2500, 2, 3, 3)]
    [InlineData(-2500, -3, -2, -3)]
    [InlineData(-1, -1, 0, 0)]
    [InlineData(499, 0, 1, 0)]
    [InlineData(-500, -1, 0, -1)]
    public void FixedNumbersRound(long raw, int floor, int ceiling, int round)
    {
        var number = FixedFloat.FromRaw(raw);
        Assert.Equal(
            (floor, floor, ceiling, round),
            (number.ToInt(), number.ToFloor(), number.ToCeil(), number.ToRound())
        );
    }

    [Fact]
    public void MatchArithmeticFloors()
    {
        Assert.Equal(
            [3, -4, -4, -1, -2, 0],
            new[]
            {
                FixedMath.Divide(7, 2),
                FixedMath.Divide(-7, 2),
                FixedMath.Divide(7, -2),
                FixedMath.Divide(-1, 3),
                FixedMath.Divide(-6, 3),
                FixedMath.Divide(5, 0),
            }
        );
        Assert.Equal(
            [3, -4, 0, 0, -1, 3, 0],
            new[]
            {
                FixedMath.Multiply(1.5f, 2.5f),
                FixedMath.Multiply(-1.5f, 2.5f),
                FixedMath.Multiply(0.1f, 0.1f),
                FixedMath.Divide(1f, 3f),
                FixedMath.Divide(-1f, 3f),
                FixedMath.Divide(7.5f, 2f),
                FixedMath.Divide(5f, 0.0004f),
            }
        );
        Assert.Equal(
            [10, -11, 3, -4, -3],
            new[]
            {
                FixedMath.AddPercent(7, 50),
                FixedMath.AddPercent(-7, 50),
                FixedMath.Percent(7, 50),
                FixedMath.Percent(-7, 50),
                FixedMath.SubtractPercent(10, 130),
            }
        );
        Assert.Equal(
            [0, 1, 2, 2, 3, 1000],
            new[]
            {
                FixedMath.Sqrt(-4),
                FixedMath.Sqrt(3),
                FixedMath.Sqrt(4),
                FixedMath.Sqrt(8),
                FixedMath.Sqrt(9),
                FixedMath.Sqrt(1_000_000),
            }
        );
        int[] degrees = [0, 1, 30, 45, 60, 90, 120, 180, 210, 270, 359, -30, -90, 450];
        Assert.Equal(
            [0, 17, 500, 705, 864, 1000, 864, 0, -500, -1000, -17, -500, -1000, 1000],
            Array.ConvertAll(degrees, FixedMath.SinDeg)
        );
    }

    [Fact]
    public void ChancesDrawExactlyAsOftenAsStated()
    {
        Assert.Equal(
            [0, 1, 2, 2, -1],
            new[] { 1, 4, 5, 9 }.Select(roll => FixedMath.GetIndex(roll, [2, 3, 4])).Append(FixedMath.GetIndex(3, []))
        );

        var random = new SeededRandom(7);
        var untouched = new SeededRandom(7);
        Assert.True(FixedMath.IsOk(random, 100));
        Assert.False(FixedMath.IsOk(random, 0));
        Assert.Equal(untouched.Next(), random.Next());
        FixedMath.IsOk(random, 50);
        FixedMath.RandomIndex(random, 0);
        untouched.Next();
        untouched.Next();
        Assert.Equal(untouched.Next(), random.Next());
    }

    [Theory]
    [InlineData(0, 0, "0000")]
    [InlineData(3, -2, "0382")]
    [InlineData(-5, -7, "8587")]
    [InlineData(126, -126, "7EFE")]
    [InlineData(127, 0, "7F000000")]
    [InlineData(32767, 0, "FF7F00000000")]
    [InlineData(-300, 40000, "2C0180409C00")]
    [InlineData(10000000, -1, "8096980001000080")]
    [InlineData(int.MaxValue, -int.MaxValue, "FFFFFF7FFFFFFFFF")]
    public void CellsHaveAShortByteForm(int x, int y, string hex)
    {
        var bytes = SerializeByte.Int2Byte(x, y);
        Assert.Equal(hex, Convert.ToHexString(bytes));
        Assert.Equal(new Vector2Int(x, y), SerializeByte.Byte2Vector(bytes));
        Assert.Equal(new Vector2Int(x, y), SerializeByte.String2Vector(SerializeByte.Vector2String(new(x, y))));
    }

    [Fact]
    public void ShortOddAndNegativeZeroCellsAreRead()
    {
        Assert.Equal(default, SerializeByte.Byte2Vector([5]));
        Assert.Null(SerializeByte.Byte2String([]));
        Assert.Equal(default, SerializeByte.Byte2Vector([0x80, 0]));
        Assert.Equal(new Vector2Int(300, 16512), SerializeByte.Byte2Vector([0x2C, 0x01, 0x80, 0x40, 0x9C]));
        Assert.Throws<FormatException>(() => SerializeByte.String2Vector("3"));
        Assert.Equal([0, 255], SerializeByte.ToByte([0, 255L]));
        Assert.Throws<FormatException>(() => SerializeByte.ToByte([null!]));
    }
}
