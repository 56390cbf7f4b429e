/*
 * Groups things that share a mesh and a surface, so that their instances can go to one draw call.
 * A seat and its batch point at each other: Add and Remove keep Seat.Index equal to the slot in
 * the array. Refresh brings places, bounds and colours up to date, and Write copies the visible
 * instances out, so Refresh has to come first in a frame.
 */
namespace Hexmarch.Rendering;

using System.Numerics;

/// <summary>What things must have in common to be drawn in one call.</summary>
internal readonly record struct BatchKey(Mesh Mesh, string Shader, BlendMode Blend, Texture? Texture, int Order, Material? Special)
{
    /// <summary>
    /// A material with numbers becomes part of the key, so only things with an equal material join
    /// it. Without numbers the field is null and different materials can meet, as colour is kept
    /// per instance.
    /// </summary>
    public static BatchKey Of(Mesh mesh, Material material) => new(mesh, material.Shader, material.Blend, material.Texture,
        material.Order, material.Numbers.Count > 0 ? material : null);
}

/// <summary>All shown things with one mesh and one kind of surface, with their places at hand.</summary>
internal sealed class Batch(BatchKey key)
{
    private Member[] _members = new Member[4];

    public BatchKey Key => key;
    public int Count { get; private set; }

    private struct Member
    {
        public Seat Seat;
        public int Version;
        public float Radius;
        public Vector3 Centre;
        public Instance Instance;
    }

    public void Add(Seat seat)
    {
        if (Count == _members.Length) Array.Resize(ref _members, Count * 2);
        // No placement version that counts up from zero equals -1, so the first Refresh fills in
        // place and bounds.
        _members[Count] = new() { Seat = seat, Version = -1 };
        (seat.Batch, seat.Index) = (this, Count++);
    }

    /// <summary>The last one takes the free place.</summary>
    public void Remove(int index)
    {
        // Removing index 1 of 5 moves slot 4 into slot 1 and tells its seat, so the order is not
        // kept. Clearing the old slot lets go of the seat.
        ref var last = ref _members[--Count];
        _members[index] = last;
        last.Seat.Index = index;
        last = default;
    }

    public Seat this[int index] => _members[index].Seat;

    /// <summary>Looks who has moved since the last frame.</summary>
    public void Refresh(bool recolour)
    {
        var (centre, half) = key.Mesh.Bounds;
        foreach (ref var member in _members.AsSpan(0, Count))
        {
            var owner = member.Seat.Owner;
            var place = owner.SceneObject;
            var version = place.PlacementVersion;
            if (version != member.Version)
            {
                var matrix = place.Matrix;
                member.Version = version;
                member.Instance.Place(matrix);
                member.Centre = Vector3.Transform(centre, matrix);
                // The length of the three transformed half axes: an unscaled half size of (1, 2,
                // 2) gives 3, the way from the centre to a corner.
                member.Radius = new Vector3(
                    Vector3.TransformNormal(new(half.X, 0, 0), matrix).Length(),
                    Vector3.TransformNormal(new(0, half.Y, 0), matrix).Length(),
                    Vector3.TransformNormal(new(0, 0, half.Z), matrix).Length()).Length();
                recolour = true;
            }
            member.Instance.Motion = owner.Motion;
            if (recolour) member.Instance.Colour = member.Seat.Material.Colour.ToVector();
        }
    }

    /// <summary>Writes those that a camera sees and answers how many there are.</summary>
    public int Write(in Frustum sight, uint layers, bool shadowsOnly, Span<Instance> to)
    {
        var count = 0;
        foreach (ref readonly var member in _members.AsSpan(0, Count))
        {
            if (!sight.Sees(member.Centre, member.Radius)) continue;
            var owner = member.Seat.Owner;
            // Layers 0b101 show layers 0 and 2. The caller's span needs room for all that pass.
            if ((layers >> owner.SceneObject.Layer & 1) == 0 || shadowsOnly && !owner.CastsShadow) continue;
            to[count++] = member.Instance;
        }
        return count;
    }
}

/// <summary>A thing's place in a batch.</summary>
internal sealed class Seat(MeshRenderer owner, Material material)
{
    public MeshRenderer Owner => owner;
    public Material Material => material;
    public Batch? Batch;
    public int Index;

    public void Leave()
    {
        Batch?.Remove(Index);
        Batch = null;
    }
}
