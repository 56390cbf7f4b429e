namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Pressing and dragging on the minimap puts the main camera there.</summary>
public class MiniMapImage : Component, IPointerDown, IPointerUp, IDrag
{
    public MiniMap Map = null!;
    public FreeCamera FreeCamera = null!;

    public bool moving { get; private set; }

    public void OnPointerDown(PointerInfo pointer)
    {
        moving = true;
        OnDrag(pointer);
    }

    public void OnDrag(PointerInfo pointer) =>
        FreeCamera.SetPosition(MathTools.ToVector3(Map.ToWorld(pointer.Position)));

    public void OnPointerUp(PointerInfo pointer) => moving = false;
}

/// <summary>A short click on the minimap is a click on that place of the map.</summary>
public class MiniMapClick : Component, IPointerDown, IPointerUp
{
    public MiniMap Map = null!;

    private float _held;

    /// <summary>Gets the place as x and z; the scene's interface space listens.</summary>
    public event Action<Vector2>? Clicked;

    public void OnPointerDown(PointerInfo pointer) => _held = 0;

    public void OnPointerUp(PointerInfo pointer)
    {
        if (_held < SystemInput.clickTime)
            Clicked?.Invoke(Map.ToWorld(pointer.Position));
    }

    protected override void EachFrame() => _held += Stage.Clock.RealDelta;
}
