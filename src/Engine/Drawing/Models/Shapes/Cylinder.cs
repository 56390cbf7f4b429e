namespace Hexmarch.Engine;

using System.Numerics;

public sealed class Cylinder : Prism
{
    public Cylinder()
    {
        Sides = 10;
        IsRound = true;
    }
}
