/*
 * Stores the points with the offset already added at SetList, so Hide can empty the ribbon and
 * Show refill it unchanged.
 */
namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>The drawn line of a <see cref="Road"/>.</summary>
public class RoadLine : Component
{
    public Ribbon line = null!;
    public Vector3 offset;

    private Vector3[] list = [];

    public void SetList(IEnumerable<Vector3> points) => list = [.. points.Select(point => point + offset)];

    public void Show() => line.SetPoints(list.AsSpan());

    public void Hide() => line.Clear();
}
