namespace Hexmarch.Engine.Documents;

using System.Numerics;

/// <summary>
/// The root of a set of documents: it holds their trees, updates styles and layout once a frame, dispatches pointer and
/// key events, and caches the painted layers. Its unit is a pixel divided by its scale.
/// </summary>
public sealed partial class Panel
{
    private readonly StyleResolver _styles = new();
    private readonly FlexLayout _layout = new();
    private readonly List<Element> _left = [];
    private Vector2 _pixels = new(1280, 720);
    private float _scale = 1;

    public Panel()
    {
        Root = new() { Class = "screen", TakesPointer = false };
        Root.Enter(this);
        // Also clicks that code sends, for a list that had captured the press.
        Root.On<Click>(click => FocusAt(click.Target), trickles: true);
    }

    /// <summary>The parent of all documents' roots. Its style sheets and handlers apply to every one of them.</summary>
    public Element Root { get; }
    internal ElementScheduler ElementScheduler { get; } = new();

    /// <summary>Screen pixels per panel unit.</summary>
    public float Scale
    {
        get => _scale;
        set
        {
            if (value <= 0 || !float.IsFinite(value) || value == _scale)
                return;
            _scale = value;
            FitRoot();
        }
    }

    /// <summary>The screen in pixels. One of no size, a minimised window, changes nothing.</summary>
    public Vector2 Pixels
    {
        get => _pixels;
        set
        {
            if (value.X <= 0 || value.Y <= 0 || value == _pixels)
                return;
            _pixels = value;
            FitRoot();
        }
    }

    /// <summary>The panel's size in its own units.</summary>
    public Vector2 Size => _pixels / _scale;

    private void FitRoot()
    {
        Root.MarkLayout();
        Root.MarkPlace();
    }

    /// <summary>Calls of the elements' schedulers that are due.</summary>
    public void Tick() => ElementScheduler.Step<ScheduledCall>();

    /// <summary>Steps the animations that code has started.</summary>
    public void Animate()
    {
        ElementScheduler.Step<Animation>();
        ElementScheduler.Tidy();
    }

    /// <summary>How often styles and layout were brought up to date.</summary>
    internal static long Updates { get; private set; }

    /// <summary>Updates styles, then layout, then places, until nothing is dirty any more.</summary>
    public void Update()
    {
        Updates++;
        foreach (var element in _left)
        {
            if (element.Panel is null)
                _styles.Forget(element);
        }

        _left.Clear();
        ReleaseLostCaptures();

        _styles.AdvanceTransitions(Stage.Clock.RealTime);
        // Geometry handlers may change sizes again. A layout that does not converge continues in the next frame.
        const int enough = 8;
        var placed = false;
        for (var round = 0; round < enough; round++)
        {
            if ((Root.Stale & (Stale.Rules | Stale.Style | Stale.StyleInside)) != 0)
                _styles.Resolve(Root);
            if ((Root.Stale & Stale.Layout) != 0)
            {
                Root.Layout.Width = Size.X;
                Root.Layout.Height = Size.Y;
                _layout.Arrange(Root, Size.X, Size.Y, isFixed: true);
            }
            if ((Root.Stale & (Stale.Place | Stale.Paint | Stale.PaintInside)) != 0)
            {
                PlaceAll();
                placed = true;
            }
            if (!_layout.TellMoved())
                break;
        }
        if (placed)
            RefreshHover();
    }

    internal void Joins(Element element) => element.JoinScheduler(ElementScheduler);

    internal void Leaves(Element element) => _left.Add(element);
}
