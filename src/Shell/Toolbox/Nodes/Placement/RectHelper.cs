namespace Kiv;

using System.Numerics;
using Hexmarch.Engine.Canvases;

/// <summary>Gives a rectangle one of two sizes, as its comparison holds or fails.</summary>
public class RectHelper : CompareHelper
{
    public Vector2 showRect;
    public Vector2 hideRect;

    /// <summary>Applies the insets instead of the sizes.</summary>
    public bool full;

    /// <summary>Left, top, right, bottom.</summary>
    public Vector4 showFullRect;
    public Vector4 hideFullRect;
    public RectNode? rect;

    /// <summary>Its cells get the size.</summary>
    public GridGroup? grid;

    public override void Show() => Apply(showRect, showFullRect);

    public override void Hide() => Apply(hideRect, hideFullRect);

    private void Apply(Vector2 size, Vector4 insets)
    {
        if (full)
        {
            rect?.LowerLeft = new(insets.X, insets.W);
            rect?.UpperRight = new(-insets.Z, -insets.Y);
        }
        else
        {
            rect?.Resize(size);
        }

        grid?.cellSize = size;
        grid?.Arrange();
    }
}
