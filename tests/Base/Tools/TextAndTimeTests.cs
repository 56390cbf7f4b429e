namespace Hexmarch.Tests;

using Kiv;

public class TextAndTimeTests
{
    [Theory]
    [InlineData(1400, 1300)]
    [InlineData(1500, 1300)]
    [InlineData(1501, 1501)]
    [InlineData(1600, 1600)]
    public void ARepeatedActionKeepsItsPhaseThroughOneLateFrame(int now, int expected)
    {
        Assert.Equal(expected, DateTools.FixLastTime(1000, now, 300, 200));
        Assert.Equal(expected, DateTools.FixLastTime(1000L, now, 300, 200));
    }

    [Fact]
    public void TimesAreSecondsSince1970()
    {
        var now = DateTools.GetNowTime();
        Assert.Equal(now, DateTools.GetTime(DateTools.GetDate(now)));
        Assert.Equal(new(2039, 1, 1), DateTools.GetDate(DateTools.GetTime(new(2039, 1, 1))));
        Assert.Equal(-1, DateTools.GetTime(new(1969, 12, 31, 23, 59, 58, 500)));
        Assert.True(DateTools.IsToday(now));
        Assert.False(DateTools.IsToday(now - 86400));
        Assert.Equal(["00:00", "00:59", "62:05"], new[] { 0, 59, 3725 }.Select(DateTools.GetEasyFormatTime));
        Assert.Equal(
            DateTools.GetDateByMilli(1500),
            DateTools.Differ(DateTools.GetDate(10), DateTools.GetDate(10).AddSeconds(1.5))
        );
        Assert.Equal(DateTools.GetZero(), DateTools.Differ(DateTools.GetDate(11), DateTools.GetDate(10)));
    }

    [Theory]
    [InlineData("Hold\r\nthe \u200bbridge\0", "Hold the bridge")]
    [InlineData("Hold the bridge!", "Hold the bridge…")]
    [InlineData("Ada\uFE0F \u05B0\u064B\u034F\u3164", "Ada")]
    [InlineData("Ho\u0301\u0302\u0303\u0304ld", "Ho\u0301\u0302ld")]
    public void AForeignTextIsOneLineOfVisibleLetters(string text, string line) =>
        Assert.Equal(line, ForeignText.Shorten(text, 15));

    [Fact]
    public void AKeyPathSelectsAJsonNode()
    {
        var tree = Json.Parse("""{"a": [5, {"b": "x", "none": null}], "[z]": 1}""");
        Assert.Equal("6", StringTools.GetNode(Json.Parse("""{"a": [5, 6]}"""), "a", "[1]").Text);
        Assert.Equal("x", StringTools.GetNode(tree, "a", "[1]", "b").Text);
        Assert.Equal(1, StringTools.GetNode(tree, "[z]").Int);
        Assert.Same(tree, StringTools.GetNode(tree));
        Assert.All(
            [
                ["a", "[1]", "none"],
                ["a", "[9]"],
                ["a", "[99999999999]"],
                ["no", "b"],
            ],
            (string[] keys) => Assert.True(StringTools.GetNode(tree, keys).IsMissing)
        );
    }

    [Fact]
    public void TextsAreFormattedAndParsed()
    {
        Assert.StartsWith("21229140217", StringTools.Md5(""));
        Assert.Equal(["1.50MB", "1.95GB"], [StringTools.GetSize(1536), StringTools.GetSize(2048 * 1000)]);
        Assert.Equal("1,2|3,-4", StringTools.ToString([new(1, 2), new(3, -4)]));
        Assert.Equal("", StringTools.ToString((Vector2Int[]?)null));
        Assert.Equal("""["a","1.5"]""", StringTools.ToArray(["a", null, 1.5f]).ToString());
        Assert.Equal((1234.5f, -3), (StringTools.ToFloat(" 1,234.5"), StringTools.ToInt(" -3 ")));
        Assert.Throws<FormatException>(() => StringTools.ToInt("1.5"));
    }

    [Fact]
    public void RandomStringsMatchTheirPattern()
    {
        Assert.Matches("^[0-9]{12}$", StringTools.GenerateNum(12));
        Assert.Matches("^[0-9a-zA-Z]{32}$", StringTools.GenerateStr(32));
        Assert.Matches("^[0-9][a-zA-Z][!@#$%&*._][a-zA-Z][0-9][a-zA-Z][0-9]$", StringTools.GenerateRandom(7));
        Assert.Equal("", StringTools.GenerateRandom(5));
    }

    [Fact]
    public void AMistypedWordGetsASuggestion()
    {
        string[] troops = ["archer", "knight", "catapult"];
        Assert.Equal(
            ["archer", "catapult", null],
            new[] { "archr", "Katapult", "dragon" }.Select(word => Spelling.Nearest(word, troops))
        );
        Assert.Equal(", did you mean \"knight\"?", Spelling.Hint("knigt", troops));
    }

    [Fact]
    public void ListsAreReversedAndComparedByReference()
    {
        object one = 1;
        object other = 1;
        Assert.True(DataTools.Equals([one, "a"], [one, "a"]));
        Assert.False(DataTools.Equals([one], [other]));
        Assert.Equal([3, 2, 1], DataTools.Negate([1, 2, 3])!);
        Assert.Null(DataTools.Negate<int>(null));
    }
}
