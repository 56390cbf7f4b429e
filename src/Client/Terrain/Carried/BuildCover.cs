namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// A cover of one block: a strip that connects to its own kind on four sides, or randomly scattered decoration.
/// </summary>
public class BuildCover : TerrainMesh
{
    public enum Type
    {
        None,
        Four,
        Three,
        One,
        Two,
        Zero,
    }

    public record struct Range(bool Bottom, bool Left, bool Right, bool Top);

    public static readonly Vector3Int top = new(0, 0, 1);
    public static readonly Vector3Int bottom = new(0, 0, -1);
    public static readonly Vector3Int left = new(-1, 0, 0);
    public static readonly Vector3Int right = new(1, 0, 0);
    public static readonly Vector3Int[] ranges = [top, bottom, left, right];

    /// <summary>Joins its neighbours.</summary>
    public bool road;

    /// <summary>The models for four, three, two opposite, two adjacent and at most one joined side.</summary>
    public SceneObject? four,
        three,
        one,
        two,
        zero;

    /// <summary>Scatters pieces: from scatterMin to below scatterMax of them.</summary>
    public bool scatter;
    public int scatterMin = 1;
    public int scatterMax = 1;
    public List<SceneObject> scatterObjs = [];

    [Saved]
    private BuildBlock? _block;

    [Saved]
    private SceneObject? _current;

    public void Cover(BuildBlock block) => _block = block;

    public BuildBlock? GetBlock() => _block;

    public void Confirm()
    {
        _block!.SetCover(this);
        SceneObject.SetParent(_block.Parent!.SceneObject, keepWorld: true);
    }

    public void Cancel() => SceneObject.Destroy();

    public void Reset() => _block?.SetCover(null);

    public void Clear()
    {
        Reset();
        Cancel();
    }

    /// <summary>The sides on which a cover lies of the kind that is being added.</summary>
    public Range GetPlaneRange(Vector3Int p)
    {
        return new(Has(bottom), Has(left), Has(right), Has(top));
        bool Has(Vector3Int side) => _block?.Parent is { } terrain && terrain.HasSamePlane(p + side);
    }

    /// <summary>Shape and quarter turns by the joined sides: bottom 1, left 2, top 4, right 8.</summary>
    private static readonly (Type, int)[] Shapes =
    [
        (Type.Zero, 0),
        (Type.Zero, 0),
        (Type.Zero, 1),
        (Type.Two, 0),
        (Type.Zero, 2),
        (Type.One, 1),
        (Type.Two, 1),
        (Type.Three, 1),
        (Type.Zero, 3),
        (Type.Two, 3),
        (Type.One, 0),
        (Type.Three, 0),
        (Type.Two, 2),
        (Type.Three, 3),
        (Type.Three, 2),
        (Type.Four, 0),
    ];

    /// <summary>Takes the shape that joins the neighbours.</summary>
    public void Refresh(Vector3Int p)
    {
        var sides = GetPlaneRange(p);
        var (type, angle) = Shapes[
            (sides.Bottom ? 1 : 0) + (sides.Left ? 2 : 0) + (sides.Top ? 4 : 0) + (sides.Right ? 8 : 0)
        ];
        Make(type, angle);
    }

    public void Make(Type type, int angle)
    {
        _current?.Destroy();
        _current = null;
        var model = type switch
        {
            Type.Four => four,
            Type.Three => three,
            Type.One => one,
            Type.Two => two,
            Type.Zero => zero,
            _ => null,
        };
        if (model is null)
            return;
        _current = model.Clone(SceneObject);
        _current.LocalAngles = new(0, type == Type.Four ? 0 : angle * 90, 0);
    }

    /// <summary>
    /// Scatters the pieces anew. They are decoration: every run looks different, and no map keeps them.
    /// </summary>
    public void Refresh()
    {
        if (!scatter)
            return;
        foreach (var piece in SceneObject.Children)
            piece.DestroyNow();
        if (scatterObjs.Count == 0)
            return;
        for (var count = Random.Shared.Next(scatterMin, Math.Max(scatterMin + 1, scatterMax)); count > 0; count--)
        {
            var piece = scatterObjs[Random.Shared.Next(scatterObjs.Count)].Clone(SceneObject);
            piece.LocalAngles = new(0, Random.Shared.Next(360), 0);
            piece.LocalPosition = new(Random.Shared.NextSingle() - 0.5f, 0, Random.Shared.NextSingle() - 0.5f);
        }
    }
}
