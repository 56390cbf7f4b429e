namespace Hexmarch.Tests;

using Kiv;

/// <summary>Each case changes a map that is checked and won, and saves it.</summary>
public sealed class MapMarksTests : WithDraft
{
    [Theory]
    [InlineData("nothing", true)]
    [InlineData("a tree", true)]
    [InlineData("another colour", true)]
    [InlineData("another name", true)]
    [InlineData("a switch on and off again", true)]
    [InlineData("a rule on and off again", true)]
    [InlineData("a house", false)]
    [InlineData("a road", false)]
    [InlineData("more troops", false)]
    [InlineData("an event", false)]
    [InlineData("fog", false)]
    [InlineData("no items", false)]
    [InlineData("a rule", false)]
    [InlineData("another goal", false)]
    [InlineData("versus", false)]
    public void OnlyWhatABattleReadsTakesTheMarksAway(string change, bool keepsMarks)
    {
        BuildSmallMap();
        var before = Json.Parse(
            """{"name":"Ford","type":"battle","classes":"stage","check":true,"success":true,"data":{"viewShow":true}}"""
        );
        var fileBefore = MapFile.Write(Draft, before["data"]);
        var map = before.Copy();
        Change(map, change);
        map["data"].With("seed", 7).With("playerList", Draft.GetPlayerList());

        var file = MapFile.Write(Draft, map["data"]);
        MapMarks.Renew(map, file, before, fileBefore, hasPassed: false);
        Assert.Equal((keepsMarks, keepsMarks), (map["check"].Flag, map["success"].Flag));

        MapMarks.Renew(map, file, before, fileBefore, hasPassed: true);
        Assert.Equal((true, keepsMarks), (map["check"].Flag, map["success"].Flag));
    }

    private void Change(Json map, string change)
    {
        var data = map["data"];
        switch (change)
        {
            case "a tree":
                Draft.Scatter(Element("tree"), new(4, 3));
                break;
            case "another colour":
                Draft.PaintLand(Brushes.TemplateOf(Element("sand"))!, new(0, 3));
                break;
            case "another name":
                map["name"] = "Bridge";
                break;
            case "a switch on and off again":
                data["single"] = false;
                break;
            case "a rule on and off again":
                data.ObjectAt("mapConfig")["goldDisabled"] = false;
                break;
            case "a house":
                Place("house", 4, 3);
                break;
            case "a road":
                Draw("road", (0, 3), (3, 3));
                break;
            case "more troops":
                Draft.Elements.GetElementInfo(new(0, 6))!["detail"]["health"] = 500;
                break;
            case "an event":
                Draft.Events.AddEvent(Json.Object().With("text", "again"));
                break;
            case "fog":
                data["viewShow"] = false;
                break;
            case "no items":
                data["useList"] = "";
                break;
            case "a rule":
                data.ObjectAt("mapConfig")["goldDisabled"] = true;
                break;
            case "another goal":
                map["type"] = "fight";
                break;
            case "versus":
                map["classes"] = "battle";
                break;
        }
    }
}
