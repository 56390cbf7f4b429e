namespace Hexmarch.Engine.Rendering;

/// <summary>All shown mesh renderers, grouped into batches.</summary>
internal static class Batches
{
    private static readonly Dictionary<(Mesh, RenderState), Batch> ByKey = [];
    private static readonly List<BatchSlot> Misplaced = [];
    private static int _changes;
    private static int _recolourings;

    /// <summary>In drawing order.</summary>
    public static List<Batch> All { get; } = [];

    public static BatchSlot Take(MeshRendererBase owner, Mesh mesh, Material material)
    {
        var seat = new BatchSlot(owner, material);
        Find(mesh, RenderState.Of(material)).Add(seat);
        return seat;
    }

    /// <summary>Once a frame, before anything is drawn.</summary>
    public static void Refresh()
    {
        if (_changes != Material.Changes)
            Rebatch();
        if (_recolourings != Material.Recolourings)
            All.ForEach(static batch => batch.MarkColoursDirty());
        _changes = Material.Changes;
        _recolourings = Material.Recolourings;
    }

    /// <summary>After materials changed: moves renderers whose render state differs into other batches.</summary>
    private static void Rebatch()
    {
        foreach (var batch in All)
        {
            for (var i = 0; i < batch.Count; i++)
            {
                var material = batch[i].Material;
                if (material.LastChange > _changes && RenderState.Of(material) != batch.RenderState)
                    Misplaced.Add(batch[i]);
            }
        }

        foreach (var seat in Misplaced)
        {
            var mesh = seat.Batch!.Mesh;
            seat.LeaveBatch();
            Find(mesh, RenderState.Of(seat.Material)).Add(seat);
        }
        Misplaced.Clear();
    }

    private static Batch Find(Mesh mesh, RenderState look)
    {
        if (ByKey.TryGetValue((mesh, look), out var batch))
            return batch;
        batch = new(mesh, look);
        ByKey.Add((mesh, look), batch);
        var place = All.FindIndex(other => other.RenderState.Order > look.Order);
        All.Insert(place < 0 ? All.Count : place, batch);
        return batch;
    }

    /// <summary>Removes empty batches. They keep their meshes alive: after a battle, those of a whole terrain.</summary>
    public static void Tidy() =>
        All.RemoveAll(static batch => batch.Count == 0 && ByKey.Remove((batch.Mesh, batch.RenderState)));
}
