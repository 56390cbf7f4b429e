namespace Fog;

using Hexmarch.Engine;

/// <summary>Has a camera render fog into an off-screen picture, at a part of the screen's size and blurred if wanted.</summary>
public class FogOfWarModel : Component
{
    public Camera? targetCamera;

    /// <summary>The picture's size as a part of that of the camera on this object.</summary>
    public float ratio = 1;

    /// <summary>How far the blur reaches.</summary>
    public float size = 1;
    public bool blur;
    public Material? blurMaterial;

    /// <summary>Leaves the cameras and pictures alone.</summary>
    public bool close;

    private Camera? _fogCamera;
    private CameraPicture? _renderTexture,
        _targetTexture;

    public Texture? texture
    {
        get
        {
            if (!blur || blurMaterial is null || _renderTexture is null)
                return _renderTexture;
            blurMaterial.SetNumber("_Size", size);
            _targetTexture!.Copy(_renderTexture, blurMaterial);
            return _targetTexture;
        }
    }

    public void Open() => targetCamera?.SceneObject.Active = true;

    public void Close() => targetCamera?.SceneObject.Active = false;

    public void CreateTexture(int width, int height)
    {
        _renderTexture = new(width, height);
        _targetTexture = new(width, height);
    }

    public void DestroyTexture() => _renderTexture = _targetTexture = null;

    protected override void WhenStarted() => _fogCamera = SceneObject.Get<Camera>();

    protected override void EachLateFrame()
    {
        if (close || _fogCamera is null || targetCamera is not { SceneObject.IsShown: true })
            return;
        var width = (int)(ratio * _fogCamera.PixelSize.X);
        var height = (int)(ratio * _fogCamera.PixelSize.Y);
        if (_renderTexture is null || _renderTexture.Width != width || _renderTexture.Height != height)
            CreateTexture(width, height);
        targetCamera.Target = _renderTexture;
        targetCamera.IsEnabled = true;
    }

    protected override void WhenHidden()
    {
        if (targetCamera is null)
            return;
        if (targetCamera.Target == _renderTexture)
            targetCamera.Target = null;
        targetCamera.IsEnabled = false;
    }

    protected override void WhenDestroyed() => DestroyTexture();
}
