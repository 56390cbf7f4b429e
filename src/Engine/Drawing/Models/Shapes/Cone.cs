/*
 * Narrows a Prism to a point: Top 0 also drops its upper face.
 */
namespace Hexmarch.Engine;

public sealed class Cone : Prism
{
    public Cone()
    {
        Sides = 8;
        Top = 0;
    }
}
