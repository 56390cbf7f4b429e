namespace Kiv;

using Hexmarch.Engine.Canvases;

/// <summary>Raises PullUp and PullDown when the scroll area of its object is let go beyond an end.</summary>
public sealed class PullHelper : NodeHelper, IDragEnd
{
    public override IEnumerable<NodeAction> Actions => [UIEvent.PullUp, UIEvent.PullDown];

    /// <summary>The event for a scroll area that has just been let go; none when it stands between its ends.</summary>
    public static UIEvent? PullOf(ScrollArea area, bool horizontal) =>
        (horizontal ? area.Place.X : area.Place.Y) switch
        {
            < 0 => UIEvent.PullUp,
            > 1 => UIEvent.PullDown,
            _ => null,
        };

    public void OnDragEnd(PointerInfo pointer)
    {
        if (SceneObject.Get<ScrollArea>() is { } area && PullOf(area, area.horizontal) is { } pull)
            Emit(pull);
    }
}
