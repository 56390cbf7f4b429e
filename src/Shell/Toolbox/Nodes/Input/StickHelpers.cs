namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>An on-screen stick. It writes its deflection, from -1 to 1, into <see cref="SystemInput"/>.</summary>
public abstract class StickHelper : AllowedHelper, IPointerDown, IPointerUp, IDrag
{
    private bool _isHeld;

    /// <summary>The diameter of the stick's circle in pixels.</summary>
    public float size;

    public override IEnumerable<NodeAction> Actions => [UIEvent.Enter, UIEvent.Move, UIEvent.Leave];

    protected Vector2 Centre { get; set; }

    private float Radius => size / 2;

    public bool IsOut(float x, float y) => new Vector2(x, y).Length() > Radius;

    /// <summary>The knob's offset from the centre for a pointer at this pixel.</summary>
    public Vector2 GetPosition(float x, float y)
    {
        var offset = new Vector2(x, y) - Centre;
        return IsOut(offset.X, offset.Y) ? offset.Normalised() * Radius : offset;
    }

    public void OnPointerDown(PointerInfo pointer)
    {
        if (!allow)
            return;
        _isHeld = true;
        Emit(UIEvent.Enter);
        Centre = pointer.Position;
        Follow(pointer.Position);
    }

    public void OnDrag(PointerInfo pointer)
    {
        if (!_isHeld)
            return;
        Emit(UIEvent.Move);
        Follow(pointer.Position);
    }

    public void OnPointerUp(PointerInfo pointer) => LetGo();

    /// <summary>A stick that is switched off or hidden while it is held must not go on steering.</summary>
    public override void BindData(bool value)
    {
        base.BindData(value);
        if (!allow)
            LetGo();
    }

    protected override void WhenHidden() => LetGo();

    protected abstract void Publish(bool isHeld, Vector2 deflection);

    protected virtual void ShowHeld(Vector2 pointer, Vector2 knob) { }

    protected virtual void ShowRest() { }

    private void LetGo()
    {
        if (!_isHeld)
            return;
        _isHeld = false;
        Publish(isHeld: false, Vector2.Zero);
        ShowRest();
        Emit(UIEvent.Leave);
    }

    private void Follow(Vector2 pointer)
    {
        var knob = GetPosition(pointer.X, pointer.Y);
        Publish(isHeld: true, Radius > 0 ? knob / Radius : Vector2.Zero);
        ShowHeld(pointer, knob);
    }
}

/// <summary>The left or the right stick. Its base jumps under the finger and is dragged along by it.</summary>
public class RockerInputHelper : StickHelper
{
    public Image? body;

    /// <summary>The knob, a child of the base.</summary>
    public Image? item;
    public bool left;

    /// <summary>The knob shows only while the stick is held.</summary>
    public bool hide;

    protected override void WhenStarted()
    {
        if (hide)
            item?.SceneObject.Active = false;
    }

    protected override void Publish(bool isHeld, Vector2 deflection)
    {
        if (left)
        {
            SystemInput.lo = isHeld;
            (SystemInput.lh, SystemInput.lv) = (deflection.X, deflection.Y);
        }
        else
        {
            SystemInput.ro = isHeld;
            (SystemInput.rh, SystemInput.rv) = (deflection.X, deflection.Y);
        }
    }

    protected override void ShowHeld(Vector2 pointer, Vector2 knob)
    {
        Centre = pointer - knob;
        body?.SceneObject.Position = new(Centre, 0);
        item?.SceneObject.Active = true;
        item?.SceneObject.LocalPosition = new(knob / SystemInput.scale, 0);
    }

    protected override void ShowRest()
    {
        body?.SceneObject.LocalPosition = Vector3.Zero;
        item?.SceneObject.LocalPosition = Vector3.Zero;
        if (hide)
            item?.SceneObject.Active = false;
    }
}

/// <summary>An invisible stick that starts wherever the finger goes down.</summary>
public class ScreenRockerInputHelper : StickHelper
{
    protected override void Publish(bool isHeld, Vector2 deflection)
    {
        SystemInput.so = isHeld;
        (SystemInput.sh, SystemInput.sv) = (deflection.X, deflection.Y);
    }
}
