namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Shows the coordinates of the ground under the mouse.</summary>
public class CursorHelper : NodeHelper
{
    private Vector3Int? _shown;

    /// <summary>The main camera when it is not set.</summary>
    public Camera? camera;
    public Text? text;

    /// <summary>Hex cells instead of rounded world units.</summary>
    public bool Hex;

    public Vector3Int GetPoint()
    {
        var ground = GetPoint(Controls.MousePosition.X, Controls.MousePosition.Y);
        if (Hex)
            return MathTools.ToVector3(HexCube.FromPosition(ground).ToOffset());
        return new(
            (int)MathF.Round(ground.X, MidpointRounding.AwayFromZero),
            0,
            (int)MathF.Round(ground.Z, MidpointRounding.AwayFromZero)
        );
    }

    public Vector3 GetPoint(float x, float y) => (camera ?? Camera.Main)?.ToRay(new(x, y)).MeetsGround() ?? default;

    protected override void EachFrame()
    {
        var cell = GetPoint();
        if (_shown != cell)
            text?.Content = $"({cell.X}, {cell.Z})";
        _shown = cell;
    }
}
