namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Stands over the hex cell that its value names as "x,y".</summary>
public class PositionHelper : NodeHelper
{
    /// <summary>The main camera when it is not set.</summary>
    public Camera? camera;

    public override BindDataType bindDataType => BindDataType.String;

    /// <summary>The pixel at which a camera sees the centre of the cell "x,y".</summary>
    public static Vector3 ScreenPointOf(string cell, Camera camera) =>
        camera.ToScreen(HexCube.FromOffset(MathTools.ToVector2(cell)).ToPosition());

    public override void BindData(string value)
    {
        if (value != "" && (camera ?? Camera.Main) is { } view)
            SceneObject.Position = ScreenPointOf(value, view);
    }
}
