namespace Hexmarch;

using System.Runtime.CompilerServices;

/// <summary>
/// A thing put together from simple shapes, baked into one mesh that all its clones share. Parts that code moves or colours
/// by themselves are objects of their own below it.
/// </summary>
public sealed class Model : MeshRenderer
{
    private static readonly ConditionalWeakTable<List<Shape>, Mesh> Baked = [];

    private List<Shape> _shapes = [];

    [Saved(Shared = true, Inside = true)] public List<Shape> Shapes
    {
        get => _shapes;
        set
        {
            _shapes = value;
            Mesh = IsShown ? Shared : null;
        }
    }

    private Mesh Shared => Baked.GetValue(_shapes, static shapes => Bake(shapes));

    protected override void WhenShown()
    {
        Mesh ??= Shared;
        base.WhenShown();
    }

    public static Mesh Bake(IEnumerable<Shape> shapes)
    {
        var mesh = new Mesh();
        foreach (var shape in shapes) shape.AddTo(mesh);
        mesh.Changed();
        return mesh;
    }
}
