namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Lets a second camera render into a picture that an image of the interface shows, as sharp as the screen is.</summary>
public class CameraBackgroundHelper : Component
{
    public Camera? targetCamera;
    public RawImage image = null!;

    public CameraPicture? targetTexture { get; private set; }

    protected override void WhenCreated() => Fit();

    protected override void EachLateFrame() => Fit();

    private void Fit()
    {
        if (targetCamera is null)
            return;
        var scale = image.SceneObject.Scale;
        var width = Math.Max(1, (int)(image.Rect.Width * scale.X));
        var height = Math.Max(1, (int)(image.Rect.Height * scale.Y));
        if (targetTexture is null || targetTexture.Width != width || targetTexture.Height != height)
        {
            targetTexture = new(width, height);
            image.Texture = targetTexture;
        }
        targetCamera.Target = targetTexture;
        targetCamera.IsEnabled = true;
    }
}
