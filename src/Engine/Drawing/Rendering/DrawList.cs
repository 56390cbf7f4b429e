/*
 * Turns the scene into flat lists for one frame. Begin refreshes the batches and the dynamic
 * geometry and empties the lists; each Add then culls for one camera, or for the shadow map if the
 * camera is null, and appends a RenderPass. A pass names a range of Calls, and a call a range of
 * Instances or, without a mesh, of Triangles. Begin has to come first, since Add merges two
 * sources that must already be sorted by Order.
 */
namespace Hexmarch.Engine.Rendering;

using System.Numerics;

/// <summary>One draw call: instances of a mesh or, without a mesh, a range of dynamic triangles.</summary>
internal readonly record struct DrawCall(RenderState RenderState, Mesh? Mesh, int First, int Count);

/// <summary>The draw calls of one camera, or of the shadow map.</summary>
internal readonly record struct RenderPass(Camera? Camera, CameraView CameraView, int FirstCall, int Calls);

/// <summary>
/// Culls the scene and collects this frame's render passes, draw calls, instances and dynamic triangles.
/// </summary>
internal sealed class DrawList
{
    private static readonly Instance Nowhere = Still();

    public readonly StreamingVertexBuffer<Instance> Instances = new();
    public readonly StreamingVertexBuffer<Vertex> Triangles = new();
    public readonly List<DrawCall> Calls = [];
    public readonly List<RenderPass> Passes = [];
    private readonly QuadWriter _pen;

    public DrawList() => _pen = new(Triangles);

    public void Begin()
    {
        Batches.Refresh();
        DynamicGeometryList.Refresh();
        Instances.Begin();
        Triangles.Begin();
        Calls.Clear();
        Passes.Clear();
        // Dynamic triangles are in world space already.
        Instances.Room(1)[0] = Nowhere;
        // Batches therefore start at instance 1, while GpuTriangles.Draw reads its one instance
        // from index 0.
        Instances.Take(1);
    }

    public void Add(Camera? camera, in CameraView sight)
    {
        var first = Calls.Count;
        int batch = 0;
        int ink = 0;
        // Merges two lists sorted by Order: batches at 1 and 5 with dynamic geometry at 3 give
        // calls in the order 1, 3, 5. On a tie the batch goes first, as the comparison is strict.
        while (batch < Batches.All.Count || camera is not null && ink < DynamicGeometryList.All.Count)
        {
            var order = batch < Batches.All.Count ? Batches.All[batch].RenderState.Order : int.MaxValue;
            if (
                camera is not null
                && ink < DynamicGeometryList.All.Count
                && DynamicGeometryList.All[ink].Material.Order < order
            )
            {
                Write(ref ink, sight);
            }
            else
            {
                Add(Batches.All[batch++], sight, shadowsOnly: camera is null);
            }
        }
        Passes.Add(new(camera, sight, first, Calls.Count - first));
    }

    private void Add(Batch batch, in CameraView sight, bool shadowsOnly)
    {
        if (batch.Count == 0 || shadowsOnly && batch.RenderState.Blend > BlendMode.Cutout)
            return;
        // Room is asked for the whole batch, but only what Write returns is taken: if 3 of 10
        // instances are written, the call covers 3.
        var count = batch.Write(sight.Frustum, sight.Layers, shadowsOnly, Instances.Room(batch.Count));
        if (count > 0)
            Calls.Add(new(batch.RenderState, batch.Mesh, Instances.Take(count), count));
    }

    /// <summary>Writes all dynamic geometry that shares one draw call.</summary>
    private void Write(ref int ink, in CameraView sight)
    {
        // The entry at ink matches its own state, so ink moves on by at least one and the loop in
        // Add ends.
        var look = RenderState.Of(DynamicGeometryList.All[ink].Material);
        var first = Triangles.Count;
        for (
            ;
            ink < DynamicGeometryList.All.Count && RenderState.Of(DynamicGeometryList.All[ink].Material) == look;
            ink++
        )
        {
            var one = DynamicGeometryList.All[ink];
            if ((sight.Layers >> one.SceneObject.Layer & 1) != 0)
                one.Write(_pen, sight);
        }
        if (Triangles.Count > first)
            Calls.Add(new(look, null, first, Triangles.Count - first));
    }

    private static Instance Still()
    {
        var still = new Instance { Colour = Vector4.One };
        still.Place(Matrix4x4.Identity);
        return still;
    }
}
