namespace Hexmarch.Tests;

using SkiaSharp;

/// <summary>A box on the screen, of a canvas or of a document. Rectangles are pixels from the window's top left corner.</summary>
public sealed class ScreenItem(object source, ScreenItem? parent, string name, SKRect bounds)
{
    /// <summary>Its scene object or its element.</summary>
    public object Source => source;
    public string Name => name;
    public SKRect Bounds => bounds;

    public string Text { get; init; } = "";

    /// <summary>What the lines of its text cover.</summary>
    public SKRect[] Lines { get; init; } = [];

    /// <summary>What its tooltip would say.</summary>
    public string Tip { get; init; } = "";
    public string MissingIcon { get; init; } = "";
    public bool IsControl { get; init; }

    /// <summary>It has a background that hides what lies behind it.</summary>
    public bool HasGround { get; init; }

    /// <summary>It stands free of its parent's layout: a badge at a corner.</summary>
    public bool IsFree { get; init; }

    /// <summary>It belongs to the map, like a name plate: the camera decides where it is and what it overlaps.</summary>
    public bool IsOnMap { get; init; }

    /// <summary>It lies over the screen for a moment: an open list, a menu at a building.</summary>
    public bool IsPopup { get; init; }
    public bool Clips { get; init; }

    /// <summary>The directions in which its content scrolls.</summary>
    public (bool Across, bool Down) Scrolls { get; init; }

    public IEnumerable<ScreenItem> SelfAndAncestors => parent is null ? [this] : parent.SelfAndAncestors.Prepend(this);

    public string Path =>
        string.Join('/', SelfAndAncestors.Select(item => item.Name).Where(step => step != "").Take(4).Reverse());

    /// <summary>What is left of a rectangle inside the clips of this item and of those around it.</summary>
    public SKRect Seen(SKRect rect) =>
        SelfAndAncestors.Where(item => item.Clips).Aggregate(rect, (seen, item) => SKRect.Intersect(seen, item.Bounds));

    public override string ToString() => Text == "" ? Path : $"\"{Text}\" ({Path})";
}
