namespace Hexmarch.Engine.Canvases;

/// <summary>A component that works with its object's rectangle.</summary>
public abstract class CanvasPart : Component
{
    public RectNode Rect => SceneObject.Rect ?? SceneObject.Add<RectNode>();
}
