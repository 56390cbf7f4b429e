/*
 * Makes a Prism look round through smooth normals on ten sides.
 */
namespace Hexmarch.Engine;

public sealed class Cylinder : Prism
{
    public Cylinder()
    {
        Sides = 10;
        IsRound = true;
    }
}
