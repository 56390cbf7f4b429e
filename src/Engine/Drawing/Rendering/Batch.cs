namespace Hexmarch.Engine.Rendering;

using System.Numerics;

/// <summary>All shown objects with one mesh and one render state, drawn with one instanced draw call.</summary>
internal sealed class Batch(Mesh mesh, RenderState look)
{
    // Three arrays side by side: culling reads only the small entries of the first.
    private Member[] _members = new Member[4];
    private Instance[] _instances = new Instance[4];
    private BatchSlot[] _slots = new BatchSlot[4];
    private int _meshVersion;
    private bool _isDirty;
    private bool _hasOldColours;

    /// <summary>The layers that members are on or have been on, one bit each.</summary>
    private uint _layers;

    public Mesh Mesh => mesh;
    public RenderState RenderState => look;
    public int Count { get; private set; }

    private struct Member
    {
        public Vector3 Centre;
        public float Radius;
        public uint LayerBit;
        public bool CastsShadow;
        public bool IsDirty;
    }

    public BatchSlot this[int index] => _slots[index];

    public void Add(BatchSlot slot)
    {
        if (Count == _members.Length)
        {
            Array.Resize(ref _members, Count * 2);
            Array.Resize(ref _instances, Count * 2);
            Array.Resize(ref _slots, Count * 2);
        }
        _slots[Count] = slot;
        _instances[Count].Colour = slot.Material.Colour.ToVector();
        slot.Batch = this;
        slot.Index = Count++;
        MarkDirty(slot.Index);
        AddLayer(slot.Place.Layer);
    }

    public void AddLayer(int layer) => _layers |= 1u << layer;

    /// <summary>Swap-remove: the last entry fills the gap.</summary>
    public void Remove(int index)
    {
        Count--;
        _members[index] = _members[Count];
        _instances[index] = _instances[Count];
        _slots[index] = _slots[Count];
        _slots[index].Index = index;
        _slots[Count] = null!;
    }

    public void MarkDirty(int index) => _isDirty = _members[index].IsDirty = true;

    public void MarkColoursDirty() => _hasOldColours = true;

    /// <summary>Frustum-culls the instances, writes the visible ones and returns their number.</summary>
    public int Write(in Frustum sight, uint layers, bool shadowsOnly, Span<Instance> to)
    {
        if ((layers & _layers) == 0)
            return 0;
        Refresh();
        var count = 0;
        for (var i = 0; i < Count; i++)
        {
            ref readonly var member = ref _members[i];
            var isWanted = (layers & member.LayerBit) != 0 && (member.CastsShadow || !shadowsOnly);
            if (isWanted && sight.Sees(member.Centre, member.Radius))
                to[count++] = _instances[i];
        }
        return count;
    }

    /// <summary>
    /// Updated only for a camera that draws it: what the minimap alone shows may move for many frames unseen.
    /// </summary>
    private void Refresh()
    {
        for (var i = 0; _hasOldColours && i < Count; i++)
            _instances[i].Colour = _slots[i].Material.Colour.ToVector();
        _hasOldColours = false;

        var reshaped = _meshVersion != mesh.Version;
        if (!_isDirty && !reshaped)
            return;
        _meshVersion = mesh.Version;
        _isDirty = false;
        var (centre, half) = mesh.Bounds;
        for (var i = 0; i < Count; i++)
        {
            if (_members[i].IsDirty || reshaped)
                Update(i, centre, half);
        }
    }

    private void Update(int index, Vector3 centre, Vector3 half)
    {
        var slot = _slots[index];
        var matrix = slot.Place.Matrix;
        ref var instance = ref _instances[index];
        instance.Place(matrix);
        instance.Motion = slot.Owner.Motion;
        instance.MotionBefore = slot.Owner.MotionBefore;

        var x = matrix.X.AsVector3() * half.X;
        var y = matrix.Y.AsVector3() * half.Y;
        var z = matrix.Z.AsVector3() * half.Z;
        ref var member = ref _members[index];
        member.Centre = Vector3.Transform(centre, matrix);
        member.Radius = MathF.Sqrt(x.LengthSquared() + y.LengthSquared() + z.LengthSquared());
        member.LayerBit = 1u << slot.Place.Layer;
        member.IsDirty = false;

        // The lowest ground has nothing below it that it could shade.
        var top = member.Centre.Y + MathF.Abs(x.Y) + MathF.Abs(y.Y) + MathF.Abs(z.Y);
        member.CastsShadow = slot.Owner.CastsShadow && top >= 0.01f;
    }
}

/// <summary>A renderer's place in a batch. Its scene object knows it, and marks it as dirty when it moves.</summary>
internal sealed class BatchSlot
{
    public readonly MeshRendererBase Owner;
    public readonly SceneObject Place;
    public readonly Material Material;
    public BatchSlot? NextOfObject;
    public Batch? Batch;
    public int Index;

    public BatchSlot(MeshRendererBase owner, Material material)
    {
        Owner = owner;
        Place = owner.SceneObject;
        Material = material;
        NextOfObject = Place.FirstSlot;
        Place.FirstSlot = this;
    }

    public void MarkDirty() => Batch?.MarkDirty(Index);

    public void LeaveBatch()
    {
        Batch?.Remove(Index);
        Batch = null;
    }

    /// <summary>Leaves its batch and its scene object for good.</summary>
    public void Release()
    {
        LeaveBatch();
        ref var link = ref Place.FirstSlot;
        while (link != this)
            link = ref link!.NextOfObject;
        link = NextOfObject;
    }
}
