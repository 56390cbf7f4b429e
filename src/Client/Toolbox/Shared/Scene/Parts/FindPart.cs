namespace Kiv;

using System.Numerics;
using Hexmarch.Engine.Entities;

/// <summary>
/// Finds the objects around an element. Each call returns the result of the previous call's query and issues a new one.
/// In a world without a <see cref="CastColliderSystem"/> it finds nothing.
/// </summary>
public class FindPart : BasePart
{
    public interface ElementNotice
    {
        void FindElement(RealObject[] elements);
    }

    public interface ObjectNotice
    {
        void FindObject(BaseObject[] objects);
    }

    private const float AllAround = 360;

    private readonly List<RealObject> _elementList = [];
    private readonly List<BaseObject> _objectList = [];
    private RealObject _self = null!;
    private ElementNotice? _elementNotice;
    private ObjectNotice? _objectNotice;

    private IReadOnlyList<ViewHitsData> Hits =>
        World.TryGet(_self.GetEntity(), out Buffer<ViewHitsData> hits) ? hits.Items : [];

    public void Init(RealObject target) => _self = target;

    public void Set(ElementNotice notice) => _elementNotice = notice;

    public void Set(ObjectNotice notice) => _objectNotice = notice;

    /// <summary>The other elements within the radius and the cone. The list is reused by the next call.</summary>
    public List<RealObject> FindElement(float radius, float angle = AllAround)
    {
        _elementList.Clear();
        foreach (var hit in Hits)
        {
            if (ElementService.single.Get(hit.entity) is { } element && element != _self)
                _elementList.Add(element);
        }
        Request(radius, angle);
        if (_elementList.Count > 0)
            _elementNotice?.FindElement([.. _elementList]);
        return _elementList;
    }

    /// <summary>The objects within the radius that are not elements. The list is reused by the next call.</summary>
    public List<BaseObject> FindObject(float radius)
    {
        _objectList.Clear();
        foreach (var hit in Hits)
        {
            if (World.Has<UnknowData>(hit.entity))
                _objectList.Add(new(hit.entity));
        }
        Request(radius, AllAround);
        if (_objectList.Count > 0)
            _objectNotice?.FindObject([.. _objectList]);
        return _objectList;
    }

    public void Stop()
    {
        World.Remove<Buffer<ViewHitsData>>(_self.GetEntity());
        World.Remove<CastViewData>(_self.GetEntity());
    }

    private void Request(float radius, float angle)
    {
        var facing = Vector3.Transform(Vector3.UnitZ, _self.GetRotation());
        World.Remove<Buffer<CastHitsData>>(_self.GetEntity());
        World.Set(_self.GetEntity(), new CastViewData(angle, facing, radius, _self.GetPosition()));
    }
}
