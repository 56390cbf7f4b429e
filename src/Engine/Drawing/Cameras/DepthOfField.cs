namespace Hexmarch.Engine;

/// <summary>
/// On the main camera: blurs what lies nearer or further than the focus. The lowest quality leaves it out.
/// </summary>
public sealed class DepthOfField : Component
{
    public float FocusDistance = 10;

    /// <summary>How far from the focus the blur is at its strongest, as a part of the focus distance.</summary>
    public float Range = 1;

    /// <summary>The radius of the strongest blur, as a part of the picture's height.</summary>
    public float Blur = 0.006f;

    internal static DepthOfField? Current =>
        Display.Quality > 0 && Camera.Main?.SceneObject.Get<DepthOfField>() is { IsShown: true } effect ? effect : null;
}
