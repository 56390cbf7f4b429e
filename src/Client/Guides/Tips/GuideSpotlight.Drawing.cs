namespace Game.Scripts.Helper;

using System.Numerics;
using Game.Scripts.Panel;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;
using project.core.view;
using SkiaSharp;

// The parts of a tip and their places. Points and rectangles are pixels from the bottom left, constants canvas units.
public sealed partial class GuideSpotlight
{
    private const float BubbleGap = 48;
    private const float EdgeMargin = 20;

    /// <summary>The last side: clear of a panel that stands to the left of the target, and not as plain as the others.</summary>
    private const int AboveFromLeft = 4,
        Sides = 5;

    /// <summary>The bubble stands where the drag begins unless it would hide a building there.</summary>
    private const int DragEndCost = 2;

    /// <summary>A building's ring, and how far above the building's foot its number reaches.</summary>
    private static readonly Vector2 RingSize = new(150, 100);
    private const float PlateHeight = 130;

    /// <summary>
    /// Where the hand points at a widget: the word of a button stands in the middle or at the bottom, and the price of a row in
    /// the middle of its end.
    /// </summary>
    private static readonly Vector2 BesideTheWord = new(0.92f, 0.8f),
        BelowThePrice = new(0.92f, 0.12f);

    /// <summary>A widget that is so many times as wide as it is high is a row.</summary>
    private const float RowShape = 3;

    private readonly List<Vector2> _points = [];
    private List<Canvas>? _canvases;

    /// <summary>Has the bars and the hand of cards.</summary>
    private Hexmarch.Engine.Documents.Panel? _documents;
    private double _gestureStart;
    private int _side = -1;
    private double _nextSideChoice;

    /// <summary>Lies around a widget.</summary>
    public StyledBox frame = null!;

    /// <summary>The room between the widget and its frame. A badge on the corner of a button takes 8.</summary>
    public float padding = 3;

    /// <summary>Lies on the widget of a stop that a tour only tells about: whoever clicks there wants to go there.</summary>
    public Button? open;

    /// <summary>Lie around buildings.</summary>
    public List<StyledBox> rings = [];
    public GuideHand hand = null!;
    public StyledBox bubble = null!;
    public Text text = null!;

    /// <summary>Dims all but the target during a tour.</summary>
    public GuideShade? shade;

    /// <summary>Shown in the bubble while a building of the tip is out of sight.</summary>
    public SceneObject? showMe;

    /// <summary>The bubble stays out of this strip along the top of the window.</summary>
    public float top = EdgeMargin;

    private float Scale => Canvas.Scale;
    private Vector2 WindowSize => Canvas.Rect.WorldPoint(Vector2.One);

    private void RestartGesture()
    {
        _gestureStart = Now;
        _side = -1;
    }

    private void HideParts(bool keepsShade = false)
    {
        frame.SceneObject.Active = false;
        rings.ForEach(ring => ring.SceneObject.Active = false);
        hand.SceneObject.Active = false;
        bubble.SceneObject.Active = false;
        shade?.SceneObject.Active = keepsShade;
        shade?.Hole = SKRect.Empty;
    }

    private void Draw()
    {
        // The target may have been opened in this frame.
        Canvas.Update();
        _points.Clear();
        foreach (var stop in _stops)
            _points.Add(PointOf(stop));

        var widget = _stops[0].Get<RectNode>();
        if (widget is not null && IsCovered(widget.SceneObject, _points[0]))
        {
            HideParts();
            return;
        }
        var area = widget is null ? AreaAround(WithinReach(_points[0])) : Frame(widget);
        frame.SceneObject.Active = widget is not null;
        shade?.SceneObject.Active = IsTour;

        var isInSight = PlaceRings(first: widget is null ? 0 : 1);
        showMe?.Active = !isInSight;
        hand.SceneObject.Active = isInSight && data["arrowShow"].Flag && _hint is not { waits: true };
        hand.Show(_points, (float)(Now - _gestureStart));

        bubble.SceneObject.Active = text.Content != "";
        Canvas.Update();
        PlaceBubble(widget is null ? area : PanelAround(widget.SceneObject, area));
    }

    /// <summary>The bubble stands beside the whole panel that holds the target, so that the panel can still be read.</summary>
    private SKRect PanelAround(SceneObject widget, SKRect area)
    {
        var window = WindowSize;
        for (var above = widget.Parent; above?.Get<StyledBox>() is { } box; above = above.Parent)
        {
            var bounds = GuideView.RectTransformToScreenRect(box.Rect);
            var isPanel = box.Element.Computed.Box.Fill.A > 0.5f && bounds.Width < window.X / 2;
            if (!isPanel)
                continue;
            // Only the short way out of a panel: the bubble stays near the target.
            area =
                bounds.Width > bounds.Height
                    ? area with
                    {
                        Top = Math.Min(area.Top, bounds.Top),
                        Bottom = Math.Max(area.Bottom, bounds.Bottom),
                    }
                    : area with
                    {
                        Left = Math.Min(area.Left, bounds.Left),
                        Right = Math.Max(area.Right, bounds.Right),
                    };
        }
        return area;
    }

    private static Vector2 PointOf(SceneObject stop)
    {
        if (stop.Get<GuideTipItemHelper>()?.obj?.Get<RectNode>() is { } part)
            return part.WorldPoint(new(0.5f));
        if (stop.Get<RectNode>() is not { } widget)
            return MathTools.ToUIVector2(Camera.Main!.ToScreen(stop.Position));
        var isRow = widget.Size.X > widget.Size.Y * RowShape;
        return widget.WorldPoint(isRow ? BelowThePrice : BesideTheWord);
    }

    private bool IsCovered(SceneObject widget, Vector2 point) =>
        Canvas.Pick(point, except: SceneObject)?.SceneObject is { } above
        && !above.IsInside(widget)
        && !widget.IsInside(above);

    private bool IsOnInterface(Vector2 point)
    {
        foreach (var canvas in _canvases ??= Scenes.FindAll<Canvas>())
        {
            if (canvas.IsShown && canvas.Pick(point, except: SceneObject) is not null)
                return true;
        }
        _documents ??= DialogView.GetActiveRoot()?.Panel;
        return _documents?.Pick(_documents.FromScreen(point)) is not null;
    }

    private SKRect Frame(RectNode widget)
    {
        var room = padding * Scale;
        var area = SKRect.Inflate(GuideView.RectTransformToScreenRect(widget), room, room);
        frame.Float(new Vector2(area.Width, area.Height) / Scale);
        frame.SceneObject.Position = new(area.MidX, area.MidY, 0);
        shade?.Hole = area;
        return area;
    }

    /// <summary>For a building outside the window, a point in its direction that is clear of the HUD.</summary>
    private Vector2 WithinReach(Vector2 point) =>
        Vector2.Clamp(point, Vector2.Zero, WindowSize) == point
            ? point
            : Vector2.Clamp(point, WindowSize * 0.3f, WindowSize * 0.7f);

    private SKRect AreaAround(Vector2 building)
    {
        var half = RingSize / 2 * Scale;
        return new(building.X - half.X, building.Y - half.Y, building.X + half.X, building.Y + PlateHeight * Scale);
    }

    /// <summary>False when a building lies outside the window or under the interface.</summary>
    private bool PlaceRings(int first)
    {
        var isInSight = true;
        var window = SKRect.Create(WindowSize.X, WindowSize.Y);
        for (var i = 0; i < rings.Count; i++)
        {
            var ring = rings[i].SceneObject;
            if (first + i >= _points.Count)
            {
                ring.Active = false;
                continue;
            }
            var point = _points[first + i];
            ring.Active = window.Contains(point.X, point.Y) && !IsOnInterface(point);
            ring.Position = new(point, 0);
            isInSight &= ring.Active;
        }
        return isInSight;
    }

    private void PlaceBubble(SKRect target)
    {
        var size = bubble.Rect.Size * Scale;
        // The bubble does not change sides under the pointer, so that its buttons can be clicked.
        if (_side < 0 || (Now >= _nextSideChoice && !bubble.Rect.Contains(Controls.MousePosition)))
            ChooseSide(target, size);
        var place = PlaceOnSide(_side, target, size);
        bubble.SceneObject.Position = new(MathF.Round(place.MidX), MathF.Round(place.MidY), 0);
    }

    /// <summary>The side of the target on which the bubble hides least; of equal ones, the one towards the middle.</summary>
    private void ChooseSide(SKRect target, Vector2 size)
    {
        _nextSideChoice = Now + SearchSeconds;
        var least = float.MaxValue;
        var present = _side;
        // A drag's bubble may also stand beside the building where the drag ends.
        var sides = _points.Count > 1 ? 2 * Sides : Sides;
        for (var side = 0; side < sides; side++)
        {
            var place = PlaceOnSide(side, target, size);
            var distance = Vector2.Distance(new(place.MidX, place.MidY), WindowSize / 2) / WindowSize.X;
            var cost = CountHidden(place, target) + distance - (side == present ? 1 : 0);
            if (side == AboveFromLeft)
                cost++;
            if (side >= Sides)
                cost += DragEndCost;
            if (cost >= least)
                continue;
            least = cost;
            _side = side;
        }
    }

    /// <summary>
    /// The sides are right, left, above and below, and above from the target's left edge on; then the same ones of a drag's
    /// end. The bubble stays inside the window.
    /// </summary>
    private SKRect PlaceOnSide(int side, SKRect target, Vector2 size)
    {
        if (side >= Sides)
            return PlaceOnSide(side - Sides, AreaAround(WithinReach(_points[^1])), size);
        var half = size / 2;
        var reach = new Vector2(target.Width, target.Height) / 2 + half + new Vector2(BubbleGap * Scale);
        var direction = (side < 2 ? Vector2.UnitX : Vector2.UnitY) * (side % 2 == 0 ? 1 : -1);
        var middle = new Vector2(target.MidX, target.MidY) + direction * reach;
        if (side == AboveFromLeft)
            middle.X = target.Left + half.X;
        var lowest = half + new Vector2(EdgeMargin * Scale);
        var highest = WindowSize - half - new Vector2(EdgeMargin, top) * Scale;
        var corner = Vector2.Clamp(middle, lowest, highest) - half;
        return SKRect.Create(corner.X, corner.Y, size.X, size.Y);
    }

    /// <summary>Samples what a bubble here would lie on. The tip's own targets count most, then the hand's way, then buildings.</summary>
    private int CountHidden(SKRect place, SKRect target)
    {
        const int Samples = 4;
        const int TargetCost = 40;
        const int WayCost = 10;
        const int OwnBuildingCost = 7;
        const int BuildingCost = 3;
        const int ControlCost = 2;

        var hidden = place.IntersectsWith(target) ? TargetCost : 0;
        for (var i = 1; i < _points.Count; i++)
        {
            hidden += place.IntersectsWith(AreaAround(_points[i])) ? TargetCost : 0;
            hidden += Crosses(place, _points[i - 1], _points[i]) ? WayCost : 0;
        }
        if (worldTargets is not null)
        {
            var bounds = PlateBounds.FromPixels(new(place.Left, place.Top), new(place.Right, place.Bottom));
            foreach (var build in BigGameService.single.Builds)
            {
                if (place.IntersectsWith(AreaAround(PointOf(build.SceneObject))) || build.Panel?.LiesOn(bounds) == true)
                    hidden += build.State.IsSelf ? OwnBuildingCost : BuildingCost;
            }
        }
        for (var i = 0; i < Samples * Samples; i++)
        {
            var part = new Vector2(i % Samples, i / Samples) / (Samples - 1);
            var point = new Vector2(place.Left + place.Width * part.X, place.Top + place.Height * part.Y);
            hidden += IsOnInterface(point) ? ControlCost : 0;
        }
        return hidden;
    }

    private static bool Crosses(SKRect place, Vector2 from, Vector2 to)
    {
        const int Steps = 12;
        return Enumerable
            .Range(0, Steps)
            .Select(step => Vector2.Lerp(from, to, (float)step / Steps))
            .Any(point => place.Contains(point.X, point.Y));
    }
}
