namespace Kiv;

using Hexmarch;

/// <summary>Enumerates the cells within a distance of a centre, without allocating. For <c>foreach</c>.</summary>
public struct HexRange(HexCube center, int distance)
{
    private int _q = -distance;
    private int _r = -1;

    public readonly Vector2Int Current => new HexCube(center.q + _q, center.r + _r, center.Metrics).ToOffset();

    public readonly HexRange GetEnumerator() => this;

    public bool MoveNext()
    {
        if (++_r > Math.Min(distance, distance - _q))
        {
            _q++;
            _r = Math.Max(-distance, -_q - distance);
        }
        return _q <= distance;
    }
}
