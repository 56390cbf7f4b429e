namespace Hexmarch.Maps;

using System.Numerics;

/// <summary>Smooth noise between -1 and 1. The same seed gives the same values on every machine.</summary>
public sealed class Noise(int seed)
{
    /// <summary>The value at a world position, for features of about this size.</summary>
    public float At(Vector3 place, float width)
    {
        var (x, z) = (place.X / width, place.Z / width);
        var column = (int)MathF.Floor(x);
        var row = (int)MathF.Floor(z);
        var right = Smooth(x - column);
        var up = Smooth(z - row);
        var below = float.Lerp(Corner(column, row), Corner(column + 1, row), right);
        var above = float.Lerp(Corner(column, row + 1), Corner(column + 1, row + 1), right);
        return float.Lerp(below, above, up);
    }

    private static float Smooth(float t) => t * t * (3 - 2 * t);

    private float Corner(int column, int row)
    {
        var mixed = unchecked((uint)(column * 374761393 + row * 668265263 + seed * 974711));
        mixed = unchecked((mixed ^ mixed >> 13) * 1274126177);
        mixed ^= mixed >> 16;
        return mixed / (float)uint.MaxValue * 2 - 1;
    }
}
