namespace Hexmarch;

/// <summary>
/// Shows a mesh at its object's place. With several materials it is drawn once in each, one over the other: an effect adds
/// its own at the end and takes it away again.
/// </summary>
public class MeshRenderer : Component
{
    private Mesh? _mesh;
    private Material[] _materials = [Default];
    private Material? _own;

    /// <summary>What is shown without a material of its own.</summary>
    public static readonly Material Default = new() { Name = "default" };

    /// <summary>Shared with all that were given the same; give a copy before changing it for this object alone.</summary>
    [Saved(Shared = true)] public Mesh? Mesh
    {
        get => _mesh;
        set { _mesh = value; Resettle(); }
    }

    /// <summary>Shared materials: a change of one shows wherever it is used.</summary>
    [Saved(Shared = true)] public IReadOnlyList<Material> Materials
    {
        get => _materials;
        set { _materials = [.. value]; _own = null; Resettle(); }
    }

    /// <summary>The first material, which becomes this object's own copy as soon as somebody asks for it here.</summary>
    public Material Material
    {
        get
        {
            if (_own is not null) return _own;
            _own = _materials is [var first, ..] ? first.Copy() : new();
            _materials = [_own, .. _materials.Skip(1)];
            Resettle();
            return _own;
        }
        set { Materials = [value]; }
    }

    [Saved] public bool CastsShadow { get; set; } = true;

    /// <summary>Which way a figure's parts are moved at present, see <see cref="Crowd"/>.</summary>
    internal System.Numerics.Vector4 Motion;

    private readonly List<Seat> _seats = [];

    protected override void WhenShown() => Resettle();
    protected override void WhenHidden() => Leave();

    private void Resettle()
    {
        Leave();
        if (!IsShown || _mesh is null) return;
        foreach (var material in _materials) _seats.Add(Batches.Take(this, _mesh, material));
    }

    private void Leave()
    {
        foreach (var seat in _seats) seat.Leave();
        _seats.Clear();
    }
}
