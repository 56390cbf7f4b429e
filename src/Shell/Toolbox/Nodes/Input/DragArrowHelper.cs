/*
 * Binding the flag shows or hides the arrow. While the flag is on, Refresh runs at once and then
 * each frame: it lays the arrow between node and pointer, then raises Drag.
 */
namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Stretches an arrow from the node to the pointer while its flag is on.</summary>
public class DragArrowHelper : AllowedHelper
{
    private const float ArrowWidth = 35;

    /// <summary>Points upwards while it is not turned.</summary>
    public SceneObject? arrow;

    public override IEnumerable<NodeAction> Actions => [UIEvent.Drag];

    public override void BindData(bool value)
    {
        base.BindData(value);
        arrow?.Active = allow;
        if (allow)
            Refresh();
    }

    public void Refresh()
    {
        UpdatePosition(SceneObject.Position, new(SystemInput.cp, 0));
        Emit(UIEvent.Drag);
    }

    public void UpdatePosition(Vector3 start, Vector3 end)
    {
        if (arrow is null)
            return;
        // The length is divided by the screen scale: a distance of 300 at scale 2 gives 150.
        arrow.GetOrAdd<RectNode>().SizeDelta = new(ArrowWidth, Vector3.Distance(start, end) / SystemInput.scale);
        // The arrow sits at the midpoint, so half its length reaches each end.
        arrow.Position = (start + end) / 2;
        arrow.LocalAngles = new(0, 0, Vectors.SignedAngle(Vector3.UnitY, end - start, Vector3.UnitZ));
    }

    protected override void EachFrame()
    {
        if (allow)
            Refresh();
    }
}
