/*
 * Writes turn orders to the element's entity and decides which may take effect. LookPosition and
 * LookTarget, which OnUpdate calls along a path, set _autoLook, and from then on turns by hand are
 * dropped, not queued. CancelLook clears that flag and the look status, unless _lockLook holds it
 * off.
 */
namespace Kiv;

using System.Numerics;

/// <summary>Turning. While the part looks at a point or a target by itself, turns by hand are refused.</summary>
public partial class MovePart
{
    private bool _autoLook;
    private bool _lockLook;

    public void Rotate(Vector3 direction, float speed) =>
        LookByHand(LookStatus.Rotate, new() { direction = direction, speed = speed });

    public void LookAngle(float angle) =>
        LookByHand(LookStatus.Angle, new() { angle = angle, speed = _self.GetRotateSpeed() });

    public void LookDirection(Vector3 direction) =>
        LookByHand(LookStatus.Direction, new() { direction = direction, speed = _self.GetRotateSpeed() });

    public void LookPosition(Vector3 point)
    {
        _autoLook = true;
        Look(LookStatus.Position, new() { position = point, speed = _self.GetRotateSpeed() });
    }

    public void LookTarget(EngineObject? target)
    {
        // Without a target the present look and _autoLook stay as they were.
        if (target is null)
            return;
        _autoLook = true;
        Look(LookStatus.Target, new() { target = target.GetEntity(), speed = _self.GetRotateSpeed() });
    }

    /// <summary>Refuses <see cref="CancelLook"/> until <see cref="LookUnLock"/>.</summary>
    public void LookLock() => _lockLook = true;

    public void LookUnLock()
    {
        // The lock has to open first, or CancelLook would return without doing anything.
        _lockLook = false;
        CancelLook();
    }

    public void CancelLook()
    {
        if (_lockLook)
            return;
        _autoLook = false;
        World.Set(Body, new LookStatusData(LookStatus.None));
    }

    private void LookByHand(LookStatus status, in LookData look)
    {
        if (!_autoLook)
            Look(status, look);
    }

    private void Look(LookStatus status, in LookData look) => WriteLook(Body, status, look);
}
