namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>A canvas with a reference size of 1920 x 1080, and helpers that put things on it.</summary>
public abstract class CanvasScene : TestScene
{
    protected static readonly Colour Paper = Colour.FromBytes(0xff, 0xfa, 0xf0);
    protected static readonly Colour Ink = Colour.FromBytes(0x4a, 0x34, 0x26);
    protected static readonly Colour Gold = Colour.FromBytes(0xf2, 0x9a, 0x2e);
    protected static readonly Colour Line = Colour.FromBytes(0xe2, 0xcf, 0xae);

    protected Canvas Canvas { get; private set; } = null!;

    protected override void Build()
    {
        Resources.AddFolder(Path.Combine(Places.Root, "content"));
        var root = new SceneObject("canvas") { Layer = Layers.Interface };
        root.Add<CanvasScaler>();
        Canvas = root.Add<Canvas>();
    }

    /// <summary>A rectangle by its size and the distance of its middle from the parent's.</summary>
    internal static SceneObject Node(SceneObject parent, string name, Vector2 size, Vector2 at = default)
    {
        var one = new SceneObject(name, parent) { Layer = parent.Layer };
        var rect = one.Add<RectNode>();
        rect.SizeDelta = size;
        rect.AnchoredPosition = at;
        return one;
    }

    internal static Image Box(
        SceneObject parent,
        string name,
        Vector2 size,
        Vector2 at,
        Colour colour,
        float radius = 0
    )
    {
        var box = Node(parent, name, size, at).Add<Image>();
        box.Colour = colour;
        box.Radius = radius;
        return box;
    }

    internal static Text Label(SceneObject parent, string text, Vector2 size, Vector2 at, float fontSize, Colour colour)
    {
        var label = Node(parent, "text", size, at).Add<Text>();
        label.Content = text;
        label.FontSize = fontSize;
        label.Colour = colour;
        label.TakesPointer = TakesPointer.Never;
        return label;
    }

    protected static Vector2 Middle(SceneObject one) => one.Get<RectNode>()!.WorldPoint(new(0.5f));
}
