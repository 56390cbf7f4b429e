namespace Hexmarch.Engine.Canvases;

using System.Numerics;
using SkiaSharp;

/// <summary>
/// Draws the rectangles below its object over the 3D view. Higher orders are drawn on top, and documents above all
/// canvases. A <see cref="CanvasScaler"/> beside it sets the size of a unit.
/// </summary>
public sealed partial class Canvas : CanvasPart, IOverlay
{
    private static readonly List<Canvas> _shown = [];
    private static GameClock? _stage;

    private readonly CanvasPainting _painting = new();
    private readonly BoxLayout _boxes = new();
    private float _order;
    private Vector2 _pixels = new(1280, 720);

    [Saved]
    public float Order
    {
        get => _order;
        set
        {
            _order = value;
            if (IsShown)
                Overlays.Sort(this);
        }
    }

    /// <summary>
    /// False skips the search for styled boxes and visits only dirty objects. For canvases of thousands of plain
    /// rectangles.
    /// </summary>
    [Saved]
    public bool HasStyles { get; set; } = true;

    /// <summary>False skips hit testing, which otherwise runs in every frame.</summary>
    [Saved]
    public bool ReceivesPointer { get; set; } = true;

    /// <summary>The canvases on the screen, without a search of the scene.</summary>
    public static IReadOnlyList<Canvas> Shown => _shown;

    /// <summary>Pixels per canvas unit.</summary>
    public float Scale { get; private set; } = 1;

    protected override void WhenShown()
    {
        if (Stage.IsNewTo(ref _stage))
        {
            _shown.Clear();
            Stage.At(
                FrameStep.Layout,
                static () =>
                {
                    for (var i = 0; i < _shown.Count; i++)
                        _shown[i].Update();
                }
            );
        }
        Fit();
        _shown.Add(this);
        Overlays.Add(this);
    }

    protected override void WhenHidden()
    {
        _shown.Remove(this);
        _entered.Clear();
        Overlays.Remove(this);
    }

    /// <summary>Fills the window: the middle of the canvas is the middle pixel.</summary>
    public void Fit()
    {
        if (GameWindow.Size is { X: > 0, Y: > 0 } window)
            _pixels = new(window.X, window.Y);
        Scale = SceneObject.Get<CanvasScaler>()?.ScaleIn(_pixels) ?? 1;
        var middle = new Vector3(_pixels / 2, 0);
        if (SceneObject.Position != middle)
            SceneObject.Position = middle;
        if (SceneObject.LocalScale != new Vector3(Scale))
            SceneObject.LocalScale = new(Scale);
        Rect.SizeDelta = _pixels / Scale;
    }

    /// <summary>Updates styles and layout for the window's size and for what has changed.</summary>
    public void Update()
    {
        Fit();
        if (HasStyles)
            _boxes.Update(Rect);
        // Style changes do not mark their boxes as dirty.
        Rect.FindChanges(skipsClean: !HasStyles);
    }

    float IOverlay.Order => _order;

    /// <param name="makeSurface">makes the pictures that are kept of what rests</param>
    public void Paint(SKCanvas screen, Func<SKSizeI, SKSurface> makeSurface)
    {
        _painting.Begin(screen, new((int)_pixels.X, (int)_pixels.Y), Scale, makeSurface);
        Rect.Paint(_painting, new Matrix3x2(1, 0, 0, -1, 0, _pixels.Y));
    }

    void IOverlay.DropPictures()
    {
        foreach (var node in SceneObject.FindAll<RectNode>())
            node.ForgetPicture();
    }
}
