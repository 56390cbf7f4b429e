namespace Hexmarch.Engine;

using System.Numerics;
using Hexmarch.Engine.Rendering;

/// <summary>
/// The base of components that draw a mesh at its object's place. With several materials it is drawn once in each, one
/// over the other: an effect adds its own at the end and takes it away again.
/// </summary>
public abstract class MeshRendererBase : Component
{
    private static readonly Material NoMaterial = new() { Name = "none" };

    private readonly List<BatchSlot> _seats = [];
    private Mesh? _mesh;
    private Material?[] _materials = [null];
    private Material? _own;

    /// <summary>
    /// Shared with all that were given the same; give a copy before changing it for this object alone.
    /// </summary>
    [Saved(Shared = true)]
    public Mesh? Mesh
    {
        get => _mesh;
        set
        {
            _mesh = value;
            Rebatch();
        }
    }

    /// <summary>
    /// Shared materials: a change of one shows wherever it is used. A missing one is plain white. Set another array to
    /// add or take away.
    /// </summary>
    [Saved(Shared = true)]
    public Material?[] Materials
    {
        // The caller, a clone for example, may use them too, so from now on they count as shared.
        get
        {
            _own = null;
            return _materials;
        }
        set
        {
            _materials = [.. value];
            _own = null;
            Rebatch();
        }
    }

    /// <summary>
    /// The first material. Reading it makes a copy for this object alone, which may be changed; a material that is
    /// assigned is shared.
    /// </summary>
    public Material Material
    {
        get
        {
            if (_own is not null)
                return _own;
            _own = _materials is [{ } first, ..] ? first.Copy() : new();
            _materials = [_own, .. _materials.Skip(1)];
            Rebatch();
            return _own;
        }
        set => Materials = [value];
    }

    /// <summary>The first material without a copy; do not change it.</summary>
    private protected Material? Shown => _materials.FirstOrDefault();

    [Saved]
    public bool CastsShadow
    {
        get;
        set
        {
            field = value;
            SceneObject?.MarkInstancesDirty();
        }
    } = true;

    /// <summary>The current and the previous animation, see <see cref="PoseTexture.Find"/>.</summary>
    internal Vector4 Motion { get; private set; }
    internal Vector4 MotionBefore { get; private set; }

    internal void SetMotion(Vector4 now, Vector4 before)
    {
        Motion = now;
        MotionBefore = before;
        SceneObject.MarkInstancesDirty();
    }

    protected override void WhenShown() => Rebatch();

    protected override void WhenHidden() => Leave();

    private void Rebatch()
    {
        Leave();
        if (!IsShown || _mesh is null)
            return;
        foreach (var material in _materials)
            _seats.Add(Batches.Take(this, _mesh, material ?? NoMaterial));
    }

    private void Leave()
    {
        foreach (var seat in _seats)
            seat.Release();
        _seats.Clear();
    }
}

/// <summary>Shows any mesh: what code makes at run time, or a model's shapes.</summary>
public class MeshRenderer : MeshRendererBase;
