namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>What a click on a cell would do.</summary>
/// <param name="Key">the key of the sentence</param>
/// <param name="Piece">the key of the name that it holds as {0}</param>
public readonly record struct CellHint(string Key, string Piece = "")
{
    public bool IsRefused { get; init; }

    /// <summary>The tool reaches the six neighbours too.</summary>
    public bool IsWide { get; init; }

    /// <summary>The key of a second line.</summary>
    public string Warning { get; init; } = "";

    /// <summary>Shown to developers.</summary>
    public Vector2Int? Cell { get; init; }
}

/// <summary>Outlines the cell under the pointer, with a caption below it that stays in the window.</summary>
public class CellCursor : Component
{
    public Camera camera = null!;

    /// <summary>Holds the outlines of the neighbours.</summary>
    public SceneObject neighbours = null!;
    public StyledBox caption = null!;
    public Text text = null!;
    public Colour okColor = Colour.White,
        errorColor = Colour.White;

    private CellHint? _hint;

    public void Show(Vector3 position, CellHint hint)
    {
        SceneObject.Position = position;
        SceneObject.Active = caption.SceneObject.Active = true;
        if (hint == _hint)
            return;
        _hint = hint;
        neighbours.Active = hint.IsWide && !hint.IsRefused;
        foreach (var outline in SceneObject.FindAll<SpriteRenderer>())
            outline.Colour = hint.IsRefused ? errorColor : okColor;
        caption.SetClass("refused", hint.IsRefused);
        text.Content = CaptionOf(hint);
    }

    public void Hide()
    {
        _hint = null;
        SceneObject.Active = caption.SceneObject.Active = false;
    }

    protected override void EachLateFrame()
    {
        // Towards the viewer, just clear of the outlines.
        var clearance = neighbours.Active ? 1.45f : 0.6f;
        var back = Vector3.Cross(Vector3.UnitY, camera.SceneObject.Right);
        var seen = camera.ToScreen(SceneObject.Position + back * clearance);
        caption.SceneObject.Position = seen with { Z = 0 };
        var (low, high) = (caption.Rect.WorldPoint(Vector2.Zero), caption.Rect.WorldPoint(Vector2.One));
        var window = new Vector2(GameWindow.Size.X, GameWindow.Size.Y);
        var intoWindow = Vector2.Max(-low, default) - Vector2.Max(high - window, default);
        caption.SceneObject.Position += new Vector3(intoWindow, 0);
    }

    private static string CaptionOf(CellHint hint)
    {
        var sentence = Texts.Translate(hint.Key, Texts.Translate(hint.Piece));
        if (hint.Cell is { } cell)
            sentence += $" {cell}";
        return hint.Warning.Length == 0 ? sentence : $"{sentence}\n{Texts.Translate(hint.Warning)}";
    }
}
