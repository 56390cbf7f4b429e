namespace Kiv;

using Hexmarch;
using Hexmarch.Engine.Entities;

/// <summary>
/// Gives each live object an index by which its entity finds it. Freed indices are reused oldest first.
/// </summary>
public abstract class SlotRegistry<T>
    where T : class
{
    private readonly List<T?> _slots = [];
    private readonly Queue<int> _free = [];
    private readonly Dictionary<int, object?[]> _rows = [];

    /// <summary>The object whose slot the entity's <see cref="EntityData"/> names.</summary>
    public T? Get(Entity entity) =>
        ObjectService.EntityWorld.TryGet(entity, out EntityData data) ? At(data.index) : null;

    public void SetObjects(object?[] rows)
    {
        foreach (var row in rows)
            SetObject([.. TableRow.From(row).Columns]);
    }

    /// <summary>Keeps a definition row under the id in its first cell, which must be new.</summary>
    public void SetObject(object?[] row) => _rows.Add(new TableRow(row).Int(0), row);

    public ObjectInfo GetObject(int objectId) => new(_rows[objectId]);

    protected int Add(T item)
    {
        if (!_free.TryDequeue(out var index))
        {
            index = _slots.Count;
            _slots.Add(null);
        }
        _slots[index] = item;
        return index;
    }

    /// <summary>Frees the slot only while it holds this very object.</summary>
    protected void Remove(int index, T item)
    {
        if (At(index) != item)
            return;
        _slots[index] = null;
        _free.Enqueue(index);
    }

    private T? At(int index) => index >= 0 && index < _slots.Count ? _slots[index] : null;
}
