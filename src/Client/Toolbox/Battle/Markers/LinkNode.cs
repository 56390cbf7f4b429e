namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>A line from a unit to a chosen point, which stays where it is while the unit moves.</summary>
public class LinkNode : Component
{
    public Ribbon line = null!;

    /// <summary>The marker at the point, and the width of one cell.</summary>
    public SceneObject center = null!;
    public float radius = 1;

    private RealObject? _unit;
    private Vector3? _point;

    public void Init(RealObject unit) => _unit = unit;

    public void SetSize(float size)
    {
        var width = RangeMarker.WidthOf(size) * radius;
        center.LocalScale = new(width, 1, width);
    }

    public void To(Vector3 position)
    {
        _point = center.Position = position;
        center.Active = true;
    }

    public void Clear()
    {
        _point = null;
        center.Active = false;
        line.Clear();
    }

    protected override void EachLateFrame()
    {
        if (_point is not { } point || _unit is null)
            return;
        center.Position = point;
        line.SetPoints(_unit.GetRealPosition(), point);
    }
}
