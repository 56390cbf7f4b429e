namespace Hexmarch.Tests;

using Game.Defines;
using Kiv;

/// <summary>A draft with an island of grass, eight cells out from the middle, and the editor's tools without its scene.</summary>
public abstract class WithDraft : WithPalette
{
    protected WithDraft()
    {
        Draft = EmptyDraft();
        Strokes = new(Draft);
        foreach (var cell in HexCube.DistanceRange(default, 7))
            Draft.PaintLand(Brushes.TemplateOf(Element("grass"))!, cell);
    }

    protected MapDraft Draft { get; }
    protected Strokes Strokes { get; }

    protected static MapDraft EmptyDraft(int size = 31) => new(new BoardPainter(size, size).Board);

    protected static DefineElement Element(string key) =>
        GameCoreManager.single.GetElementList().First(element => element.Key == key);

    /// <summary>Builds the stroke if it may be built, and answers why not.</summary>
    protected string Draw(string key, (int X, int Y) from, (int X, int Y) to)
    {
        var (path, error) = Strokes.Plan(key, new(from.X, from.Y), new(to.X, to.Y));
        if (error.Length == 0)
            Strokes.Build(Element(key), path);
        return error;
    }

    /// <summary>Answers the detail of its record.</summary>
    protected Json Place(string key, int x, int y, int identity = 0)
    {
        Assert.Equal("", Draft.PlacementError(Element(key), new(x, y)));
        Draft.OpenHarbour(Element(key), new(x, y));
        Draft.AddItem(Brushes.TemplateOf(Element(key))!, new(x, y));
        var record = MapElements.CreateElementInfo(Element(key));
        Draft.Elements.AddElement(new(x, y), record);
        if (identity > 0)
            record["detail"]["identity"] = $"{identity}";
        Draft.Elements.SaveElement(record);
        return record["detail"];
    }

    protected void Raise(int x, int y, int levels = 1)
    {
        for (var i = 0; i < levels; i++)
            Draft.ChangeHeight(new(x, y), 1);
    }

    protected BuildBlock At(int x, int y) => Draft.BlockAt(new(x, y))!;

    /// <summary>Two capitals on one road that crosses a river, passes a gate and climbs a step; and an event.</summary>
    protected void BuildSmallMap()
    {
        Raise(0, 5);
        Raise(0, 6);
        Place("camp", 0, -6, identity: 1);
        Place("camp", 0, 6, identity: 2);
        Assert.Equal("", Draw("river", (-4, -5), (4, -1)));
        Assert.Equal("", Draw("road", (0, -6), (0, 6)));
        Assert.Equal("", Draw("wall", (-2, 0), (2, 2)));
        Draft.Scatter(Element("tree"), new(-4, 2));
        Draft.Events.AddEvent(Json.Object().With("text", "hello"));
    }
}
