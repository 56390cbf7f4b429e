namespace Hexmarch.Tests;

public class JsonTests
{
    [Fact]
    public void MissingValuesReadAsEmpty()
    {
        var page = Json.Parse("""{"name":"Hex","nothing":null,"empty":"","list":[1,2]}""");
        var absent = page["a"]["b"][7]["c"];
        Assert.Equal(("", 0, false, 0), (absent.Text, absent.Int, absent.Flag, absent.Count));
        Assert.Equal((true, false, false), (page["zzz"].IsMissing, page["nothing"].IsMissing, page["empty"].IsMissing));
        Assert.Equal((true, false), (page["nothing"].IsNull, page["empty"].IsNull));
        Assert.True(page["list"][9].IsMissing);
        Assert.True(page["name"]["deeper"].IsMissing);
        Assert.False(page.Has("a"));
    }

    [Fact]
    public void OneNodeInTwoParentsShowsAChangeInBoth()
    {
        var hero = Json.Object().With("level", 1);
        var page = Json.Object().With("chosen", hero);
        page.ListAt("heroes").Add(hero);
        var copy = page.Copy();

        page["chosen"]["level"] = 2;
        page.ObjectAt("shop").ListAt("rows").Add("sword");

        Assert.Equal("""{"chosen":{"level":2},"heroes":[{"level":2}],"shop":{"rows":["sword"]}}""", page.ToString());
        Assert.Equal("""{"chosen":{"level":1},"heroes":[{"level":1}]}""", copy.ToString());
        Assert.Throws<InvalidOperationException>(() => page["nowhere"]["x"] = 1);
    }

    [Fact]
    public void MembersKeepTheirOrderWhenReplacedAndAfterRemovals()
    {
        var node = Json.Object().With("a", 1).With("b", 2).With("c", 3);
        node["a"] = "again";
        node.Remove("b");
        node["b"] = Json.Missing;
        Assert.Equal("""{"a":"again","c":3,"b":null}""", node.ToString());
        node[""] = 4;
        Assert.Equal(36, node.Keys.Last().Length);
    }

    [Theory]
    [InlineData("\"12.7\"", 12.7, 12, true)]
    [InlineData("\"-3\"", -3, -3, true)]
    [InlineData("\"False\"", 0, 0, false)]
    [InlineData("\"\"", 0, 0, false)]
    [InlineData("\"soon\"", 0, 0, true)]
    [InlineData("0", 0, 0, true)]
    [InlineData("true", 0, 0, true)]
    [InlineData("null", 0, 0, false)]
    [InlineData("[1]", 0, 0, false)]
    [InlineData("1e99", 1e99, int.MaxValue, true)]
    public void ValuesConvertLeniently(string document, double number, int whole, bool flag)
    {
        var node = Json.Parse(document);
        Assert.Equal((number, whole, flag), (node.Number, node.Int, node.Flag));
    }

    [Theory]
    [InlineData("{\"a\":1,\"a\":2}", "{\"a\":2}")]
    [InlineData("[1.50,-0.25,1e3,123456789012]", "[1.5,-0.25,1000,123456789012]")]
    [InlineData("{\"名\":\"城堡\\n\\\"x\\\"\",}", "{\"名\":\"城堡\\n\\\"x\\\"\"}")]
    public void DocumentsAreWrittenCompactly(string document, string written)
    {
        Assert.Equal(written, Json.Parse(document).ToString());
        Assert.True(Json.Parse(written).SameAs(Json.Parse(document)));
    }

    [Theory]
    [InlineData("{\"a\":")]
    [InlineData("[1,2")]
    [InlineData("nonsense")]
    [InlineData("")]
    [InlineData("{} {}")]
    public void BrokenDocumentsAreRefused(string document)
    {
        Assert.Throws<FormatException>(() => Json.Parse(document));
        Assert.False(Json.TryParse(document, out _));
    }
}
