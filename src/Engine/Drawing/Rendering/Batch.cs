namespace Hexmarch.Engine.Rendering;

using System.Numerics;

/// <summary>All shown objects with one mesh and one render state, drawn with one instanced draw call.</summary>
internal sealed class Batch(Mesh mesh, RenderState look)
{
    private Member[] _members = new Member[4];
    private int _meshVersion;

    public Mesh Mesh => mesh;
    public RenderState RenderState => look;
    public int Count { get; private set; }

    private struct Member
    {
        public BatchSlot BatchSlot;
        public int Version;
        public float Radius;
        public float Top;
        public Vector3 Centre;
        public Instance Instance;
    }

    public void Add(BatchSlot seat)
    {
        if (Count == _members.Length)
            Array.Resize(ref _members, Count * 2);
        _members[Count] = new()
        {
            BatchSlot = seat,
            Version = -1,
            Instance = { Colour = seat.Material.Colour.ToVector() },
        };
        seat.Batch = this;
        seat.Index = Count++;
    }

    /// <summary>The last one takes the free place.</summary>
    public void Remove(int index)
    {
        ref var last = ref _members[--Count];
        _members[index] = last;
        last.BatchSlot.Index = index;
        last = default;
    }

    public BatchSlot this[int index] => _members[index].BatchSlot;

    /// <summary>Updates the instances that moved since the last frame.</summary>
    public void Refresh(bool recolour)
    {
        var (centre, half) = mesh.Bounds;
        var reshaped = _meshVersion != mesh.Version;
        _meshVersion = mesh.Version;
        foreach (ref var member in _members.AsSpan(0, Count))
        {
            var owner = member.BatchSlot.Owner;
            var place = owner.SceneObject;
            var version = place.PlacementVersion;
            if (version != member.Version || reshaped)
            {
                var matrix = place.Matrix;
                member.Version = version;
                member.Instance.Place(matrix);
                member.Centre = Vector3.Transform(centre, matrix);
                Vector3 x = Vector3.TransformNormal(new(half.X, 0, 0), matrix);
                Vector3 y = Vector3.TransformNormal(new(0, half.Y, 0), matrix);
                Vector3 z = Vector3.TransformNormal(new(0, 0, half.Z), matrix);
                member.Radius = new Vector3(x.Length(), y.Length(), z.Length()).Length();
                member.Top = member.Centre.Y + MathF.Abs(x.Y) + MathF.Abs(y.Y) + MathF.Abs(z.Y);
            }
            member.Instance.Motion = owner.Motion;
            member.Instance.MotionBefore = owner.MotionBefore;
            if (recolour)
                member.Instance.Colour = member.BatchSlot.Material.Colour.ToVector();
        }
    }

    /// <summary>Frustum-culls the instances, writes the visible ones and returns their number.</summary>
    public int Write(in Frustum sight, uint layers, bool shadowsOnly, Span<Instance> to)
    {
        var count = 0;
        foreach (ref readonly var member in _members.AsSpan(0, Count))
        {
            // The lowest ground has nothing below it that it could shade.
            if (shadowsOnly && member.Top < 0.01f || !sight.Sees(member.Centre, member.Radius))
                continue;
            var owner = member.BatchSlot.Owner;
            if ((layers >> owner.SceneObject.Layer & 1) == 0 || shadowsOnly && !owner.CastsShadow)
                continue;
            to[count++] = member.Instance;
        }
        return count;
    }
}

/// <summary>A thing's place in a batch.</summary>
internal sealed class BatchSlot(MeshRendererBase owner, Material material)
{
    public MeshRendererBase Owner => owner;
    public Material Material => material;
    public Batch? Batch;
    public int Index;

    public void Leave()
    {
        Batch?.Remove(Index);
        Batch = null;
    }
}
