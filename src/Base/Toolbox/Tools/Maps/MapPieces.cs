namespace Kiv;

using System.Numerics;
using Hexmarch;

/// <summary>The four quadrants of the ground plane, as bits.</summary>
public static class Quadrant
{
    public const byte LT = 1;
    public const byte RT = 2;
    public const byte LB = 4;
    public const byte RB = 8;
}

/// <summary>A prefabricated map piece: an outline whose corners are also the points where pieces join.</summary>
public struct MapUnit(Vector3[] node)
{
    public Vector3[] node = node;
    public Vector3[] axis = new Vector3[Math.Max(0, node.Length - 1)];

    public readonly Vector3[] GetAxis(Quaternion rotation)
    {
        for (var i = 0; i < axis.Length; i++)
            axis[i] = Vector3.Transform(Vector3.Cross(node[i], node[i + 1]).Normalised(), rotation);
        return axis;
    }
}

/// <summary>
/// The set of available pieces. It is filled first; <see cref="Switch"/> then freezes it for random picks.
/// </summary>
public sealed class MapGroup
{
    public bool inited;
    public List<MapUnit> unitList = [];
    public MapUnit[] units = [];

    public void Add(MapUnit unit) => unitList.Add(unit);

    public void Switch()
    {
        if (inited)
            return;
        inited = true;
        units = [.. unitList];
        unitList.Clear();
    }

    public int Size() => units.Length;

    public void Find(int index, out MapUnit unit) =>
        unit =
            index < units.Length ? units[index] : throw new ArgumentOutOfRangeException(nameof(index), "Index error");
}

/// <summary>A piece that is placed on the map.</summary>
public struct MapIndex()
{
    /// <summary>The piece's index in its <see cref="MapGroup"/>.</summary>
    public int Index;
    public Vector3 Position;
    public Quaternion Rotation = Quaternion.Identity;

    /// <summary>The same rotation in degrees about the vertical axis.</summary>
    public float Angle;

    /// <summary>Corners to which another piece is already attached.</summary>
    public List<int> link = [];

    /// <summary>The corners on the map.</summary>
    public Vector3[] node = [];
}

/// <summary>A piece that is not placed yet, and the corner to which it will be attached.</summary>
public struct MapBlock
{
    /// <summary>The index of the pending piece.</summary>
    public int index;
    public Vector3 parentLink;

    /// <summary>The piece's corner that goes to the parent link, and the one that may join a further piece.</summary>
    public int linkIndex,
        sourceIndex;
    public float min;
    public float max;
}
