namespace Hexmarch.Engine;

using System.Numerics;

public sealed class Cone : Prism
{
    public Cone()
    {
        Sides = 8;
        Top = 0;
    }
}
