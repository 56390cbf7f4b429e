namespace Kiv;

using Hexmarch;
using Vector3 = System.Numerics.Vector3;

/// <summary>A cell of the ground. The battle's view adds what it knows of it.</summary>
public partial class GridInfo(Vector2Int offset)
{
    /// <summary>Where a building on the cell looks, in degrees.</summary>
    public int angle;

    /// <summary>The cell's middle in the world.</summary>
    public Vector3 position = HexCube.FromOffset(offset).ToPosition();
    public Vector2Int offset = offset;

    /// <summary>In steps.</summary>
    public int height;
}
