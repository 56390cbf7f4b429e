namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>What a camera clears its target with.</summary>
public enum Backdrop
{
    Sky,
    Colour,

    /// <summary>Keeps what earlier cameras have drawn.</summary>
    Nothing,
}

/// <summary>
/// Looks along its object's forward direction and renders into the window or a render texture. Several may render in
/// one frame, the lower depth first. Screen points are pixels from the bottom left of its target.
/// </summary>
public sealed class Camera : Component
{
    internal static readonly List<Camera> Shown = [];

    private (int Placement, Vector2Int Pixels, float FieldOfView, bool IsOrthographic, float HalfHeight) _cachedFor;
    private Matrix4x4 _view;
    private Matrix4x4 _projection;

    /// <summary>The vertical field of view, in degrees.</summary>
    [Saved]
    public float FieldOfView { get; set; } = 60;

    /// <summary>Orthographic projection.</summary>
    [Saved]
    public bool IsOrthographic { get; set; }

    /// <summary>Half the height of the orthographic view, in world units.</summary>
    [Saved]
    public float HalfHeight { get; set; } = 5;

    [Saved]
    public float Near { get; set; } = 0.3f;

    [Saved]
    public float Far { get; set; } = 500;

    [Saved]
    public Backdrop Backdrop { get; set; }

    [Saved]
    public Colour Background { get; set; } = Colour.Black;

    [Saved]
    public int Depth { get; set; }

    /// <summary>The culling mask: the layers it draws, one bit each; see <see cref="Layers.Mask"/>.</summary>
    [Saved]
    public uint Sees { get; set; } = Layers.All;

    /// <summary>Whether it draws the fog of war (<see cref="GroundFog"/>); off for portraits.</summary>
    [Saved]
    public bool SeesFog { get; set; } = true;

    /// <summary>False skips the main camera's shadow pass, which draws all that it sees a second time.</summary>
    [Saved]
    public bool SeesShadows { get; set; } = true;

    /// <summary>The window's main view, which <see cref="Main"/> answers.</summary>
    [Saved]
    public bool IsMain { get; set; }

    /// <summary>The render texture; null for the window.</summary>
    public CameraPicture? Target { get; set; }

    /// <summary>The shown camera that is marked as main, else the first that paints into the window.</summary>
    public static Camera? Main =>
        Shown.Find(static camera => camera.IsMain) ?? Shown.Find(static camera => camera.Target is null);

    public Vector2Int PixelSize => Target is { } target ? new(target.Width, target.Height) : GameWindow.Size;

    /// <summary>
    /// The view matrix: from world space to camera space, in which z is the distance in front of the camera.
    /// </summary>
    public Matrix4x4 View
    {
        get
        {
            var turn = Quaternion.Conjugate(SceneObject.Rotation);
            var view = Matrix4x4.CreateFromQuaternion(turn);
            view.Translation = Vector3.Transform(-SceneObject.Position, turn);
            return view;
        }
    }

    /// <summary>
    /// The projection matrix: from camera space to clip space, -1 to 1, z growing away from the viewer.
    /// </summary>
    public Matrix4x4 Projection
    {
        get
        {
            var (width, height) = PixelSize;
            var aspect = (float)width / height;
            var depth = Far - Near;
            if (IsOrthographic)
            {
                return new(
                    1 / (HalfHeight * aspect),
                    0,
                    0,
                    0,
                    0,
                    1 / HalfHeight,
                    0,
                    0,
                    0,
                    0,
                    2 / depth,
                    0,
                    0,
                    0,
                    -(Far + Near) / depth,
                    1
                );
            }

            var slope = MathF.Tan(FieldOfView * Vectors.ToRadians / 2);
            return new(
                1 / (slope * aspect),
                0,
                0,
                0,
                0,
                1 / slope,
                0,
                0,
                0,
                0,
                (Far + Near) / depth,
                1,
                0,
                0,
                -2 * Far * Near / depth,
                0
            );
        }
    }

    /// <summary>
    /// The screen point of a place; z is its distance before the camera, negative for what lies behind.
    /// </summary>
    public Vector3 ToScreen(Vector3 place)
    {
        // Thousands of plates ask in every frame.
        var lens = (SceneObject.PlacementVersion, PixelSize, FieldOfView, IsOrthographic, HalfHeight);
        if (lens != _cachedFor)
        {
            _cachedFor = lens;
            _view = View;
            _projection = Projection;
        }
        var before = Vector3.Transform(place, _view);
        var on = Vector4.Transform(new Vector4(before, 1), _projection);
        var (width, height) = PixelSize;
        return new((on.X / on.W + 1) / 2 * width, (on.Y / on.W + 1) / 2 * height, before.Z);
    }

    /// <summary>Draws what it sees into its <see cref="Target"/> at once, with shadows, and reads the pixels back.</summary>
    public Picture Photograph()
    {
        var target = Target ?? throw new InvalidOperationException("a camera without a target takes no photographs");
        Rendering.Renderer.DrawAlone(this);
        return target.Read();
    }

    /// <summary>The ray from the camera through a screen point.</summary>
    public Ray ToRay(Vector2 point)
    {
        var (width, height) = PixelSize;
        var projection = Projection;
        var x = (point.X / width * 2 - 1) / projection.M11;
        var y = (point.Y / height * 2 - 1) / projection.M22;
        var (start, direction) = IsOrthographic
            ? (new Vector3(x, y, 0), Vector3.UnitZ)
            : (Vector3.Zero, Vector3.Normalize(new(x, y, 1)));
        var turn = SceneObject.Rotation;
        return new(SceneObject.Position + Vector3.Transform(start, turn), Vector3.Transform(direction, turn));
    }

    protected override void WhenShown() => Shown.Add(this);

    protected override void WhenHidden() => Shown.Remove(this);
}
