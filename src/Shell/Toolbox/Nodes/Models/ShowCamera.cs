/*
 * Renders a camera into a window-sized picture and shows it in a raw image, set up again on every
 * frame so that it follows a changed window size or a swapped camera or image.
 */
namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Shows what a camera sees in a raw image, in a picture of the window's size.</summary>
public class ShowCamera : Component
{
    private CameraPicture? _picture;

    public Camera? targetCamera;
    public RawImage? image;

    public void RebuildRT()
    {
        if (targetCamera is null || Display.Size is not { X: > 0, Y: > 0 } size)
            return;
        // The call takes the field by ref and may replace the picture, so camera and image are
        // assigned again after it.
        EngineTools.SetupRenderTexture(size.X, size.Y, ref _picture);
        targetCamera.Target = _picture;
        targetCamera.IsEnabled = true;
        image?.Texture = _picture;
        image?.IsLive = true;
    }

    protected override void WhenShown() => RebuildRT();

    protected override void EachFrame() => RebuildRT();

    protected override void WhenDestroyed()
    {
        if (_picture is null)
            return;
        // A target that has since been set to another picture stays.
        if (targetCamera?.Target == _picture)
            targetCamera.Target = null;
        if (image?.Texture == _picture)
        {
            image.Texture = null;
            image.IsLive = false;
        }
        _picture.Release();
    }
}
