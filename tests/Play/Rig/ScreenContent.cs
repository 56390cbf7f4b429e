/*
 * Takes a snapshot of the visible interface as one flat list of items, whose rectangles are in
 * window pixels from the top left. The constructor walks the canvases first and the document
 * panels after them, and adds a parent before its children, so a later item lies over an earlier
 * one. Two walks fill the same kind of item from two different trees, and each drops a hidden or
 * faint node together with all below it. Pick asks the live canvases and panels what lies under a
 * pixel, then looks up the matching item of the snapshot.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Hexmarch.Engine.Documents;
using Hexmarch.Engine.Painting;
using Kiv;
using project.core.view;
using SkiaSharp;

/// <summary>Everything that the canvases and documents show now, in the order in which it is painted.</summary>
public sealed class ScreenContent
{
    /// <summary>What is fainter than this is on its way in or out.</summary>
    private const float Faint = 0.2f;

    /// <summary>The classes of elements through which a text runs from one side to the other.</summary>
    private static readonly string[] RunningTexts = ["announcement-text-wrap", "chat-message-container"];

    /// <summary>
    /// Canvases of equal order keep the order in which they were found, as OrderBy is stable.
    /// </summary>
    private readonly List<Canvas> _canvases =
    [
        .. Scenes.FindAll<Canvas>().Where(canvas => canvas.IsShown).OrderBy(canvas => canvas.Order),
    ];
    private readonly List<Panel> _panels = [.. Scenes.FindAll<PanelSettings>().Select(settings => settings.Panel)];

    /// <summary>
    /// Reads the scene once. After a frame that changes it, a new instance is needed.
    /// </summary>
    public ScreenContent()
    {
        foreach (var canvas in _canvases)
            Add(canvas.SceneObject, null);
        foreach (var panel in _panels)
            Add(panel);
    }

    public static SKRect Window => SKRect.Create(GameWindow.Size.X, GameWindow.Size.Y);

    /// <summary>
    /// The order is part of the contract: LayoutCheck compares positions in this list to tell what
    /// is painted over what.
    /// </summary>
    public List<ScreenItem> Items { get; } = [];

    /// <summary>The texts that are not scrolled or cut away.</summary>
    public IEnumerable<string> Texts =>
        Items.Where(item => item.Lines.Any(line => !item.Seen(line).IsEmpty)).Select(item => item.Text);

    /// <summary>The middle of a rectangle as the pointer counts: from the bottom left.</summary>
    public static Vector2 Middle(SKRect rect) => new(rect.MidX, GameWindow.Size.Y - rect.MidY);

    /// <summary>The item that a press at this pixel from the bottom left would reach.</summary>
    public ScreenItem? Pick(Vector2 pixel)
    {
        // Panels are asked before canvases because they are painted over them, and the last hit
        // wins because it is the topmost.
        object? picked = _panels
            .Select(panel => panel.Pick(panel.FromScreen(pixel)))
            .LastOrDefault(element => element is not null);
        picked ??= _canvases.Select(canvas => canvas.Pick(pixel)?.SceneObject).LastOrDefault(one => one is not null);
        // Gives null when nothing was hit, and also when the hit node was left out of the
        // snapshot, for example as too faint.
        return Items.Find(item => item.Source == picked);
    }

    private void Add(SceneObject one, ScreenItem? parent)
    {
        // Returning here skips the children as well. An opacity of exactly 0.2 still counts as
        // shown.
        if (!one.IsShown || one.Get<RectNode>() is not { Opacity: >= Faint } rect)
            return;
        var style = one.Get<StyledBox>()?.Element.Computed;
        // A faint or hidden text leaves its node in the list, only without text and lines.
        var text = one.Get<Text>() is { IsShown: true, Colour.A: >= Faint } shown ? shown : null;
        var area = one.Get<ScrollArea>();
        // An unnamed node goes by its first class: "row selected" gives "row".
        var name = one.Name != "" ? one.Name : one.Get<StyledBox>()?.Classes.Split(' ')[0];
        var item = new ScreenItem(one, parent, name ?? "", OnScreen(rect, SKRect.Create(rect.Width, rect.Height)))
        {
            // A node without a computed style counts as free, since null differs from Relative. An
            // image without a sprite is a ground, except a pure white one on a styled node. Being
            // on the map or in a popup passes down from the parent.
            Text = text?.PlainText ?? "",
            Lines = [.. text?.LineBoxes().Where(line => line.Width > 0).Select(line => OnScreen(rect, line)) ?? []],
            Tip = NodeTexts.Local(one.Get<TooltipHelper>()?.text ?? ""),
            MissingIcon = one.Get<ImageHelper>() is { IsMissing: true } icon ? icon.path : "",
            IsControl =
                one.Get<Control>() is { ShowsState: true }
                || one.Get<InputField>() is not null
                || one.Get<ClickHelper>() is not null,
            HasGround =
                HasGround(style?.Box)
                || one.Get<global::Game.Scripts.Helper.GuideShade>() is not null
                || (
                    one.Get<Image>() is { IsShown: true, Sprite: null, Colour.A: >= Faint } image
                    && (style is null || image.Colour != Colour.White)
                ),
            IsFree = style?.Position != Position.Relative,
            IsOnMap =
                parent?.IsOnMap == true
                || one.Get<OverlayItem>() is not null
                || (text is not null && one.Layer != Layers.Interface),
            IsPopup = parent?.IsPopup == true || one.Get<StyledBox>()?.IsFloating == true,
            Clips = rect.Clips,
            // Whatever its switches say now: a list stands still while one of its rows is dragged out.
            Scrolls = (area?.Longest.X > 0, area?.Longest.Y > 0),
        };
        Items.Add(item);
        // Comes after the node itself is added, which keeps parents before children.
        foreach (var child in one.Children)
            Add(child, item);
    }

    private void Add(Panel panel)
    {
        // Holds the elements accepted so far. The root stands in it with null, so its children are
        // accepted and become items without a parent.
        var items = new Dictionary<Element, ScreenItem?> { [panel.Root] = null };
        foreach (var element in panel.Root.FindAll<Element>())
        {
            var style = element.Computed;
            var isHidden =
                style.Display == DisplayStyle.None || style.Visibility == Visibility.Hidden || style.Opacity < Faint;
            // A skipped element never enters the dictionary, so its descendants find no parent and
            // are skipped too. This relies on FindAll giving parents before their children.
            if (isHidden || !items.TryGetValue(element.Parent!, out var parent))
                continue;
            var label = element as Label;
            // Looks up to two levels above, so the view, its children and its grandchildren all
            // get its scroll directions; deeper elements meet them through their ancestors.
            var scrollView =
                element as ScrollView ?? element.Parent as ScrollView ?? element.Parent?.Parent as ScrollView;
            var name = element.Name != "" ? element.Name : element.Classes.FirstOrDefault();
            var item = new ScreenItem(
                element,
                parent,
                name ?? "",
                OnScreen(element, SKRect.Create(element.Width, element.Height))
            )
            {
                // A label that hears clicks is not counted as a control. An element directly below
                // the root is a popup unless it has the class "document", and its descendants
                // inherit the answer. A view whose way is neither Vertical nor Horizontal scrolls
                // in both directions.
                Text = label?.PlainText ?? "",
                Lines =
                [
                    .. label?.LineBoxes().Where(line => line.Width > 0).Select(line => OnScreen(element, line)) ?? [],
                ],
                MissingIcon = (element as IconView)?.MissingPath ?? "",
                IsControl =
                    element.TakesPointer
                    && (element is Engine.Documents.Button or TextInput || (label is null && element.Hears<Click>())),
                HasGround = HasGround(style.Box),
                IsFree = style.Position == Position.Absolute,
                Clips = style.Overflow == Overflow.Hidden,
                IsPopup = parent?.IsPopup ?? !element.HasClass("document"),
                Scrolls = (
                    scrollView is { Way: not ScrollWay.Vertical } || RunningTexts.Any(element.HasClass),
                    scrollView is { Way: not ScrollWay.Horizontal }
                ),
            };
            // Registers the element for its children and appends it to the list in one step.
            Items.Add(items[element] = item);
        }
    }

    /// <summary>
    /// False without a look, and for a plain fill fainter than 0.2; a gradient counts whatever its
    /// colours.
    /// </summary>
    private static bool HasGround(BoxLook? look) => look is { Fill.A: >= Faint } or { Gradient: not null };

    private static SKRect OnScreen(RectNode rect, SKRect local)
    {
        // Keeps the divisions below from dividing by zero on a node without width or height.
        var size = Vector2.Max(rect.Size, new(0.001f));
        // WorldPoint takes fractions of the node counted from its bottom: in a node 40 high, a top
        // of 10 becomes 1 - 10 / 40 = 0.75. The result counts from the bottom of the window too,
        // so the height is turned round again below.
        var topLeft = rect.WorldPoint(new(local.Left / size.X, 1 - local.Top / size.Y));
        var bottomRight = rect.WorldPoint(new(local.Right / size.X, 1 - local.Bottom / size.Y));
        return new SKRect(
            topLeft.X,
            Window.Height - topLeft.Y,
            bottomRight.X,
            Window.Height - bottomRight.Y
        ).Standardized;
    }

    private static SKRect OnScreen(Element element, SKRect local)
    {
        // Panel coordinates already count downwards, so they need only the panel's scale to become
        // window pixels. Standardized swaps edges that come out reversed.
        var topLeft = element.ToPanel(new(local.Left, local.Top)) * element.Panel!.Scale;
        var bottomRight = element.ToPanel(new(local.Right, local.Bottom)) * element.Panel.Scale;
        return new SKRect(topLeft.X, topLeft.Y, bottomRight.X, bottomRight.Y).Standardized;
    }
}
