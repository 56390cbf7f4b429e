namespace Core.Scripts;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;

/// <summary>Lets the focus of a camera's depth of field follow the camera's height. The free camera calls it.</summary>
public sealed class PostProcessHandle : Component
{
    public DepthOfField? volume;
    public bool depthOfField;

    /// <summary>The focus distance at the lowest and at the highest point.</summary>
    public Vector2 depthValue;

    /// <summary>The lowest and the highest point.</summary>
    public Vector2 depthHValue;

    public void SetHeight(float h)
    {
        if (depthOfField)
        {
            volume?.FocusDistance = float.Lerp(
                depthValue.X,
                depthValue.Y,
                MathTools.Normalized(depthHValue.X, depthHValue.Y, h)
            );
        }
    }
}
