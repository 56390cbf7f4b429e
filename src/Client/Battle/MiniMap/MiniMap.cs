namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>The whole map in a corner of the screen: a camera high above it renders into an image, and markers lie on top.</summary>
public class MiniMap : Component
{
    /// <summary>The parent of the markers, in the middle of the image.</summary>
    public SceneObject Body = null!;
    public Camera Camera = null!;
    public RawImage image = null!;

    /// <summary>
    /// Renders the terrain once into <see cref="landImage"/>, which lies below the live picture: drawing it in every frame would
    /// double the scene's draw calls.
    /// </summary>
    public Camera? landCamera;
    public RawImage? landImage;

    /// <summary>Taken off every marker's place, in canvas units.</summary>
    public Vector2 offset;

    /// <summary>The camera's height for each world unit that it has to show.</summary>
    public float cameraRatio = 1;
    public bool full = true;

    /// <summary>Markers that the template brings along.</summary>
    public MiniMapItem[] itemList = [];

    /// <summary>Seconds between two pictures.</summary>
    public float interval = 0.1f;

    private EngineObject? target;
    private float _sinceDrawing;
    private int _drawnVersion;

    /// <summary>Canvas units a world unit.</summary>
    public float ratio { get; private set; } = 1;

    /// <summary>The place in the world, as x and z, that <see cref="OnInit"/> puts in the middle of the image.</summary>
    public Vector2 Centre { get; set; }

    /// <summary>The image's size in canvas units.</summary>
    public Vector2 size => image.Rect.Size;

    /// <summary>How much larger than in its template the minimap is shown.</summary>
    public float scale
    {
        get => SceneObject.LocalScale.X;
        set => SceneObject.LocalScale = new(value);
    }

    public virtual Vector3 CameraPosition
    {
        get => Camera.SceneObject.Position;
        set => Camera.SceneObject.Position = target?.GetPosition() ?? value;
    }

    /// <summary>Fits a map of this extent in world units into the image.</summary>
    public void OnInit(float x, float y)
    {
        var height = Math.Max(x * size.Y / size.X, y) * cameraRatio;
        Camera.SceneObject.LocalPosition = new(Centre.X, height, Centre.Y);
        Set(height);
        offset = Centre * ratio;
        Init();
    }

    /// <summary>Takes the camera as it stands.</summary>
    public virtual void Init()
    {
        Set(Camera.SceneObject.Position.Y);
        image.Texture = Camera.Target = MakePicture();
        Camera.IsEnabled = true;
        if (landCamera is not null && landImage is not null)
        {
            landImage.Texture = landCamera.Target = MakePicture();
            landCamera.IsEnabled = true;
        }
        foreach (var item in itemList)
        {
            item.Show();
            item.Init(this);
        }
    }

    /// <summary>Half the image shows half of what the camera sees from this height.</summary>
    public void Set(float height) =>
        ratio = size.Y / 2 / (MathF.Tan(Camera.FieldOfView / 2 * Vectors.ToRadians) * height);

    public virtual void SetTarget(EngineObject? followed) => target = followed;

    public virtual void SetFull(bool isFull) => full = isFull;

    public void Show() => SceneObject.Active = true;

    public void Hide() => SceneObject.Active = false;

    /// <summary>The place in the world, as x and z, that a screen point over the image stands for.</summary>
    public Vector2 ToWorld(Vector2 pixel)
    {
        var local = Body.ToLocal(new(pixel, 0));
        return (Vector2.Clamp(new(local.X, local.Y), -size / 2, size / 2) + offset) / ratio;
    }

    // The camera stands in the world and not below the canvas, so it has to be switched along.
    protected override void WhenShown() => Camera.SceneObject.Active = true;

    protected override void WhenHidden() => Camera.SceneObject.Active = false;

    protected override void EachFrame()
    {
        // The land is lost when the minimap has been hidden for a while.
        if (landCamera is { Target: { } land })
            landCamera.IsEnabled = land.IsEmpty;
        if (Camera.Target is { } picture)
            PaceCamera(picture);
        // The service looks only after the map in the corner.
        if (MiniMapService.single.Map != this)
            Array.ForEach(itemList, item => item.Refresh());
    }

    /// <summary>Rests the camera for a while after each picture: at this size nothing moves a pixel in a frame.</summary>
    private void PaceCamera(CameraPicture picture)
    {
        _sinceDrawing = picture.Version == _drawnVersion ? _sinceDrawing + Stage.Clock.RealDelta : 0;
        _drawnVersion = picture.Version;
        Camera.IsEnabled = picture.Version == 0 || _sinceDrawing >= interval;
    }

    /// <summary>Twice as fine as the reference screen needs: it is scaled down smoothly, and stays sharp on larger ones.</summary>
    private CameraPicture MakePicture() => new((int)size.X * 2, (int)size.Y * 2);
}
