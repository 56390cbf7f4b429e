/*
 * Keeps one batch for each key, in a dictionary for finding it and in a list by rising order for
 * going through all. Take seats a thing in the batch that fits its material. Refresh first moves
 * the seats whose key has changed, then updates each batch.
 */
namespace Hexmarch.Rendering;

/// <summary>All shown things, sorted by what can be drawn together.</summary>
internal static class Batches
{
    private static readonly Dictionary<BatchKey, Batch> ByKey = [];
    private static readonly List<Batch> InOrder = [];
    private static readonly List<Seat> Misplaced = [];
    private static int _materialChanges;

    public static IReadOnlyList<Batch> All => InOrder;

    public static Seat Take(MeshRenderer owner, Mesh mesh, Material material)
    {
        var seat = new Seat(owner, material);
        Find(BatchKey.Of(mesh, material)).Add(seat);
        return seat;
    }

    /// <summary>Once a frame, before anything is drawn.</summary>
    public static void Refresh()
    {
        var changed = _materialChanges != Material.Changes;
        _materialChanges = Material.Changes;
        if (changed) Resettle();
        foreach (var batch in InOrder) batch.Refresh(changed);
    }

    /// <summary>Materials changed: some things may have to be drawn with others from now on.</summary>
    private static void Resettle()
    {
        // Misfits are only collected here: Leave moves the last member into the gap and Find may
        // insert into InOrder, which would upset these loops.
        foreach (var batch in InOrder)
            for (var i = 0; i < batch.Count; i++)
                if (BatchKey.Of(batch.Key.Mesh, batch[i].Material) != batch.Key) Misplaced.Add(batch[i]);
        foreach (var seat in Misplaced)
        {
            var mesh = seat.Batch!.Key.Mesh;
            seat.Leave();
            Find(BatchKey.Of(mesh, seat.Material)).Add(seat);
        }
        Misplaced.Clear();
    }

    private static Batch Find(BatchKey key)
    {
        if (ByKey.TryGetValue(key, out var batch)) return batch;
        batch = new(key);
        ByKey.Add(key, batch);
        // Equal orders stay in order of creation: among 0, 1, 1, 3 a new 1 gets index 3.
        var place = InOrder.FindIndex(other => other.Key.Order > key.Order);
        InOrder.Insert(place < 0 ? InOrder.Count : place, batch);
        return batch;
    }
}
