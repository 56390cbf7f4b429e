namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>A straight line on the screen from where a drag began to the pointer.</summary>
public class Drag2DSelect : Component
{
    /// <summary>Stands upright on its lower end.</summary>
    public Image line = null!;
    public Colour select = Colour.White,
        unSelect = Colour.White;

    private Vector2 start;

    public bool IsShow() => SceneObject.Active;

    public void Show() => SceneObject.Active = true;

    public void Hide() => SceneObject.Active = false;

    public void ShowOk() => line.Colour = select;

    public void ShowError() => line.Colour = unSelect;

    public void SetStart(Vector2 p)
    {
        start = p;
        SceneObject.Position = new(p, 0);
    }

    public void SetEnd(Vector2 p)
    {
        line.Rect.Height = Vector2.Distance(start, p) / SceneObject.Scale.Y;
        line.SceneObject.LocalAngles = new(0, 0, CalculateAngle2D(start, p, Vector2.UnitY));
    }

    /// <summary>Degrees, counterclockwise, from the axis to the way from A to B.</summary>
    public static float CalculateAngle2D(Vector2 pointA, Vector2 pointB, Vector2 referenceAxis)
    {
        var way = pointB - pointA;
        return MathF.Atan2(referenceAxis.X * way.Y - referenceAxis.Y * way.X, Vector2.Dot(referenceAxis, way))
            * Vectors.ToDegrees;
    }

    public static float CalculateAngle2D(Vector2 pointA, Vector2 pointB) =>
        CalculateAngle2D(pointA, pointB, Vector2.UnitX);
}
