namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>A layout rule that follows the screen. One that was hidden during a change catches up when it is shown.</summary>
public class NodeSize : Component
{
    private ScreenMeasures? _measures;

    /// <summary>Applied after this one.</summary>
    public List<NodeSize> sizeList = [];

    /// <summary>The rectangle that the rule works on; the object's own when it is not set.</summary>
    public RectNode? rectTransform;

    protected RectNode Target => rectTransform ?? SceneObject.GetOrAdd<RectNode>();

    public void Refresh(ScreenMeasures measures)
    {
        _measures = measures;
        if (!SceneObject.Active)
            return;
        OnRefresh(measures);
        foreach (var rule in sizeList)
            rule.Refresh(measures);
    }

    public virtual void OnRefresh(ScreenMeasures measures) { }

    /// <summary>Keeps the rectangle clear of a phone's display cut-out. False on every other device.</summary>
    protected bool AvoidCutOut(float inset)
    {
        if (GameCenter.GetDevicePlatform() != "Mobile")
            return false;
        var orientation = SystemInput.screenOrientation;
        if (orientation is not (ScreenOrientation.LandscapeLeft or ScreenOrientation.LandscapeRight))
            return true;
        Target.LowerLeft = new(orientation == ScreenOrientation.LandscapeLeft ? inset : 0, 0);
        Target.UpperRight = new(orientation == ScreenOrientation.LandscapeRight ? -inset : 0, 0);
        return true;
    }

    protected override void WhenShown()
    {
        if (_measures is { } measures)
            Refresh(measures);
    }
}
