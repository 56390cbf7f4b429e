namespace Hexmarch.Engine;

using System.Runtime.CompilerServices;

/// <summary>
/// A model made of primitive shapes, baked into one mesh that all its clones share. Parts that code moves or colours
/// separately are child objects.
/// </summary>
public sealed class Model : MeshRenderer
{
    private const float ShadeHeight = 0.22f;
    private static readonly ConditionalWeakTable<List<Shape>, Baked> Known = [];

    private List<Shape> _shapes = [];
    private Model? _upon;

    private sealed record Baked(Mesh Mesh, Model? Upon, float GroundShade);

    /// <summary>Another model that belongs to this one: the yard of a house, the body of a soldier.</summary>
    [Saved]
    public Model? Upon
    {
        get => _upon;
        set
        {
            _upon = value;
            Reshape();
        }
    }

    [Saved(Shared = true, Inside = true)]
    public List<Shape> Shapes
    {
        get => _shapes;
        set
        {
            _shapes = value;
            Reshape();
        }
    }

    /// <summary>Baked ambient occlusion: how much darker things are where they touch the ground.</summary>
    [Saved]
    public float GroundShade { get; set; } = 0.3f;

    private IEnumerable<Shape> AllShapes => (_upon?.AllShapes ?? []).Concat(_shapes);

    protected override void WhenShown()
    {
        Mesh ??= FindMesh();
        base.WhenShown();
    }

    private void Reshape() => Mesh = IsShown ? FindMesh() : null;

    /// <summary>Clones have the very same list of shapes, and so find the same mesh.</summary>
    private Mesh FindMesh()
    {
        if (!Known.TryGetValue(_shapes, out var baked) || (baked.Upon, baked.GroundShade) != (_upon, GroundShade))
            Known.AddOrUpdate(_shapes, baked = new(Bake([.. AllShapes], GroundShade), _upon, GroundShade));
        return baked.Mesh;
    }

    public static Mesh Bake(IEnumerable<Shape> shapes, float groundShade = 0)
    {
        var mesh = new Mesh();
        foreach (var shape in shapes)
            shape.AddTo(mesh);
        for (var i = 0; groundShade > 0 && i < mesh.Colours.Count; i++)
        {
            // Walls only: what faces the sky is as bright down here.
            var wall = 1 - MathF.Abs(mesh.Normals[i].Y);
            var light = 1 - groundShade * wall * Math.Clamp(1 - mesh.Positions[i].Y / ShadeHeight, 0, 1);
            mesh.Colours[i] = mesh.Colours[i].Lit(light);
        }
        mesh.TrimExcess();
        mesh.Changed();
        return mesh;
    }
}
