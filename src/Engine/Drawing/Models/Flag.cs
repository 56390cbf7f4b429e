namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>A cloth that waves in the wind. Its pole stands at its position; it hangs to the right of it.</summary>
public sealed class Flag : Shape
{
    private const int Folds = 4;

    public Vector2 Size = new(0.26f, 0.16f);

    /// <summary>The part of the height that is left at the end: 0 is a pennant.</summary>
    public float End = 1;

    /// <summary>Light shines through cloth: its colour is seen from everywhere.</summary>
    private protected override Paint FacePaint => Paint with { Traits = Paint.Traits with { Glow = 0.55f } };

    protected override void Build(Faces faces)
    {
        var free = FacePaint with { Traits = FacePaint.Traits with { Wind = 1 } };
        for (var i = 0; i < Folds; i++)
        {
            var a = i / (float)Folds;
            var b = (i + 1f) / Folds;
            Vector3 low = At(a, 0);
            Vector3 high = At(a, 1);
            Vector3 highNext = At(b, 1);
            Vector3 lowNext = At(b, 0);
            faces.Add([low, high, highNext, lowNext], [a, a, b, b], free);
            faces.Add([lowNext, highNext, high, low], [b, b, a, a], free);
        }
    }

    private Vector3 At(float along, float up)
    {
        var height = Size.Y * (1 + (End - 1) * along);
        return new(Size.X * along, (Size.Y - height) / 2 + height * up, 0.02f * MathF.Sin(along * 7));
    }
}
