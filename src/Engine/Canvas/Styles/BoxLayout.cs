/*
 * Mirrors the shown objects of a canvas into trees of elements, has these styled and arranged, and
 * writes the results back to the boxes. Update runs the stages in a fixed order: Follow reshapes
 * the trees and collects the roots, the style transitions advance, and LayOut then resolves,
 * arranges and applies one root after another. A root's element hangs under a host element that
 * carries the sheets from above it. Stale flags on the elements decide how much of the later work
 * is done.
 */
namespace Hexmarch.Engine.Canvases;

using System.Numerics;
using Hexmarch.Engine.Documents;

/// <summary>Keeps the elements of a canvas's styled boxes in step with its objects, and lays them out once a frame.</summary>
internal sealed class BoxLayout
{
    /// <summary>The style sheet that applies to every box.</summary>
    public const string BaseSheet = "widgets";

    private const Stale StaleStyle = Stale.Rules | Stale.RulesInside | Stale.Style | Stale.StyleInside;
    private const Stale StaleLook = Stale.Place | Stale.Paint | Stale.Opacity;

    private readonly StyleResolver _styles = new();
    private readonly FlexLayout _layout = new();

    /// <summary>Boxes whose parent is no box, outer ones first.</summary>
    private readonly List<StyledBox> _roots = [];

    public void Update(RectNode canvas)
    {
        _roots.Clear();
        if (canvas.Box is { } own)
            _roots.Add(own);
        Follow(canvas.SceneObject, canvas.Box);
        _styles.AdvanceTransitions(Stage.Clock.RealTime);
        foreach (var root in _roots)
            LayOut(root, canvas.Size);
    }

    /// <summary>Makes the box's elements those of its shown children, in their order.</summary>
    private void Follow(SceneObject parent, StyledBox? parentBox)
    {
        var element = parentBox?.Element;
        var count = 0;
        foreach (var child in parent.Children)
        {
            if (!child.IsShown)
                continue;
            var box = child.Get<RectNode>()?.Box;
            if (box is not null && element is null)
                _roots.Add(box);
            else if (box is not null)
                Keep(element!, box.Element, count++);
            // An object without a box passes null on, so boxes below it become roots of their own
            // even when a box stands further up.
            Follow(child, box);
        }
        // The first count parts now match the shown children, so whatever follows them is left
        // over. With no element the comparison with null is false and nothing runs.
        while (element?.Parts.Count > count)
            Drop(element.Parts[^1]);
    }

    private void Keep(Element parent, Element child, int position)
    {
        // The elements in between were hidden or moved back. Removing them saves restyling the others.
        if (child.Parent != parent)
            parent.Insert(position, child);
        // With parts A, B, C and only A and C shown, C is wanted at 1, so B is dropped and C moves
        // up into its place.
        while (parent.Parts[position] != child)
            Drop(parent.Parts[position]);
    }

    private void Drop(Element element)
    {
        element.Remove();
        _styles.Forget(element);
    }

    private void LayOut(StyledBox root, Vector2 canvasSize)
    {
        var host = root.Host ??= MakeHost(root);
        var element = root.Element;
        if (element.Parent != host)
            host.Add(element);
        // Resolving starts at the host rather than at the root's element, because the host carries
        // the base sheet and those of the objects above.
        if ((host.Stale & StaleStyle) != 0)
            _styles.Resolve(host);

        if (root.IsFloating)
        {
            _layout.Arrange(host, canvasSize.X, canvasSize.Y, isFixed: true);
        }
        else
        {
            // A root that does not float has its size dictated by its rectangle, so that size is
            // written into the element and arranging starts there. A floating one is arranged from
            // the host within the canvas size.
            var size = root.Rect.Size;
            (element.Layout.Width, element.Layout.Height) = (size.X, size.Y);
            _layout.Arrange(element, size.X, size.Y, isFixed: true);
        }
        Apply(element, isRoot: true);
    }

    private static Element MakeHost(StyledBox root)
    {
        var host = new Element { Class = "screen" };
        if (Resources.Load<StyleSheet>(BaseSheet) is { } sheet)
            host.AddStyleSheet(sheet);
        // Climbs to the topmost object before adding anything, so outer sheets come before nearer
        // ones. It starts at the parent because the root's own sheets are already on its element.
        AddSheetsAbove(root.SceneObject.Parent);
        return host;

        void AddSheetsAbove(SceneObject? above)
        {
            if (above is null)
                return;
            AddSheetsAbove(above.Parent);
            foreach (var own in above.Get<StyledBox>()?.Sheets ?? [])
                host.AddStyleSheet(own);
        }
    }

    /// <summary>Applies changed layout and styles of the elements to their objects.</summary>
    private static void Apply(Element element, bool isRoot)
    {
        var stale = element.Stale;
        // An element without any of these flags ends the walk, so a change further inside is
        // reached only if the elements around it are flagged too.
        if ((stale & (StaleLook | Stale.PaintInside)) == 0)
            return;
        // Cleared before the box is touched, so that a flag raised while applying survives; the
        // tests below use the copy.
        element.Stale &= ~(StaleLook | Stale.PaintInside);
        var box = ((BoxElement)element).Box;
        if ((stale & (Stale.Place | Stale.Opacity)) != 0)
            box.TakeLayout(isRoot);
        if ((stale & StaleLook) != 0)
        {
            ((BoxElement)element).StyleContent();
            box.Repaint();
        }
        foreach (var part in element.Parts)
            Apply(part, isRoot: false);
    }
}
