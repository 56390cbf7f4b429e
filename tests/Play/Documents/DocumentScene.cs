namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;

/// <summary>
/// A document in the game's look on a plain table. Its measures are those of a screen of 1920 x 1080 and grow and
/// shrink with the window, as in the game.
/// </summary>
public abstract class DocumentScene : TestScene
{
    private static readonly Engine.Canvases.CanvasScaler Scaler = new();

    private PanelSettings _panel = null!;

    protected Panel Panel => _panel.Panel;
    protected Element Root { get; private set; } = null!;

    protected override void Build()
    {
        Resources.AddFolder(Path.Combine(Places.Root, "content"));
        _panel = new SceneObject("panel").Add<PanelSettings>();
        Fit();
        var document = new SceneObject("document").Add<Document>();
        document.Panel = _panel;
        document.Template = DocumentTemplate.Read($"{GetType().Name}.xml", Page);
        Root = document.Root!;
        Root.AddStyleSheet(Resources.Load<StyleSheet>("theme")!);
    }

    /// <summary>The document's file.</summary>
    protected abstract string Page { get; }

    private void Fit() => _panel.Scale = Scaler.ScaleIn(new(Size.X, Size.Y));

    protected override void Frame(float seconds)
    {
        Fit();
        base.Frame(seconds);
    }

    /// <summary>The middle of an element in pixels from the bottom left: where a hand would touch it.</summary>
    protected Vector2 Middle(Element element) => ToScreen(new(element.WorldRect.MidX, element.WorldRect.MidY));

    protected Vector2 ToScreen(Vector2 onPanel) => new(onPanel.X * Panel.Scale, Size.Y - 1 - onPanel.Y * Panel.Scale);
}
