namespace Kiv;

using System.Numerics;
using Hexmarch.Engine.Entities;

/// <summary>
/// Reports the elements that a vertical ray at the element hits. Each check reports the result of the previous check's
/// raycast. In a world without a <see cref="CastColliderSystem"/> it reports nothing.
/// </summary>
public class TouchPart : BasePart
{
    public interface Notice
    {
        void Touch(RealObject element);

        /// <summary>Whether touching this element matters.</summary>
        bool Filter(RealObject element);
    }

    private RealObject _self = null!;
    private Notice? _notice;

    public void Init(RealObject target) => _self = target;

    public void Set(Notice? notice) => _notice = notice;

    public void Check()
    {
        var own = _self.GetEntity();
        if (World.TryGet(own, out Buffer<RayHitsData> hits))
        {
            World.Remove<Buffer<RayHitsData>>(own);
            foreach (var hit in hits.Items)
            {
                if (hit.entity == own)
                    break;
                if (ElementService.single.Get(hit.entity) is { } element && _notice?.Filter(element) == true)
                    _notice.Touch(element);
            }
        }
        var start = _self.GetPosition();
        World.Set(own, new CastRayData(start, start + Vector3.UnitY, multiple: true, isScan: true));
    }

    public void Stop()
    {
        World.Remove<Buffer<RayHitsData>>(_self.GetEntity());
        World.Remove<CastRayData>(_self.GetEntity());
    }
}
