namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>A minimap whose camera follows a target from above and, on a map of known size, stays inside it.</summary>
public class TargetMiniMap : MiniMap
{
    /// <summary>The corner where the map begins, and what is taken off the camera's place.</summary>
    public Vector3 startPoint,
        offsetPoint = new(1, 0, 1);

    /// <summary>The map's size in world units, known when <see cref="fixedSize"/> is set.</summary>
    public int x = 10,
        y = 10;
    public bool fixedSize;

    /// <summary>Half the width of the full view in world units, and its bounds.</summary>
    public float fullScale = 10,
        minScale = 10,
        maxScale = 30;

    /// <summary>Canvas units of the full view a world unit, and the bounds of its size.</summary>
    public float fullRatio = 15;
    public Vector2 minSize,
        maxSize;

    private EngineObject? _target;
    private Vector3 targetPosition = Vector3.UnitY;

    public TargetMiniMap() => full = false;

    /// <summary>The mode has changed in this frame.</summary>
    public bool switching { get; private set; }

    public override Vector3 CameraPosition
    {
        get => Camera.SceneObject.Position;
        set => Camera.SceneObject.Position = FormatOffsetPosition(FormatFullPosition(value));
    }

    public void Init(int width, int depth)
    {
        fixedSize = true;
        x = width;
        y = depth;
        Init();
    }

    public override void SetTarget(EngineObject? followed) => _target = followed;

    public void UpdateTarget(Vector3 point) => targetPosition = point + Vector3.UnitY;

    public override void SetFull(bool isFull)
    {
        switching |= isFull != full;
        full = isFull;
    }

    public Vector3 FormatFullPosition(Vector3 p) =>
        fixedSize ? new(Inside(p.X, startPoint.X, x), p.Y, Inside(p.Z, startPoint.Z, y)) : p;

    public Vector3 FormatOffsetPosition(Vector3 p) => fixedSize ? p - offsetPoint : p;

    public Vector2 FormatFullSize() => Vector2.Max(Vector2.Min(maxSize, new Vector2(x, y) * fullRatio), minSize);

    public float FormatFullScale(float s) => Math.Max(Math.Min(s / 2, maxScale), minScale);

    protected override void EachFrame()
    {
        base.EachFrame();
        var follows = !switching && !(full && fixedSize);
        switching = false;
        if (_target is null)
            return;
        UpdateTarget(_target.GetPosition());
        if (follows)
            Camera.SceneObject.Position = targetPosition;
    }

    private float Inside(float place, float start, int length) =>
        2 * fullScale >= length ? length / 2 : Math.Clamp(place, start + fullScale, start + length - fullScale);
}
