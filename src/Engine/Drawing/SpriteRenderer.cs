namespace Hexmarch.Engine;

/// <summary>
/// A picture that stands in the scene, one unit wide and high times its object's scale, and faces against its object's
/// forward direction. Turned about x by 90 degrees it lies on the ground.
/// </summary>
public sealed class SpriteRenderer : MeshRendererBase
{
    private static readonly Mesh Square = MakeSquare(1);
    private static readonly Material Plain = new()
    {
        Name = "sprite",
        Shader = "plain",
        Blend = BlendMode.Fade,
    };

    public SpriteRenderer()
    {
        Mesh = Square;
        Materials = [Plain];
        CastsShadow = false;
    }

    [Saved]
    public Texture? Sprite
    {
        get => Shown?.Texture;
        set
        {
            if (value != Sprite)
                Material.Texture = value;
        }
    }

    [Saved]
    public Colour Colour
    {
        get => Shown?.Colour ?? Colour.White;
        set
        {
            if (value != Colour)
                Material.Colour = value;
        }
    }

    internal static Mesh MakeSquare(float width)
    {
        var square = new Mesh();
        var x = width / 2;
        square.Positions.AddRange([new(-x, -0.5f, 0), new(-x, 0.5f, 0), new(x, 0.5f, 0), new(x, -0.5f, 0)]);
        square.Normals.AddRange([new(0, 0, -1), new(0, 0, -1), new(0, 0, -1), new(0, 0, -1)]);
        square.TexturePoints.AddRange([new(0, 1), new(0, 0), new(1, 0), new(1, 1)]);
        square.Triangles.AddRange([0, 1, 2, 0, 2, 3]);
        square.Changed();
        return square;
    }
}

/// <summary>A billboard: keeps its object turned towards the main camera.</summary>
public sealed class FaceCamera : Component
{
    protected override void EachLateFrame()
    {
        if (Camera.Main is { } camera)
            SceneObject.Rotation = camera.SceneObject.Rotation;
    }
}
