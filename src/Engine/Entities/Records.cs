namespace Hexmarch.Engine.Entities;

/// <summary>All records of one kind in a dense array, for fast iteration.</summary>
public abstract class Records
{
    private protected Entity[] Owners = new Entity[16];

    /// <summary>By entity: the index of its record plus 1; 0 when it has none.</summary>
    private protected int[] Places = [];

    public int Count { get; private protected set; }

    public bool Has(Entity entity) => PlaceOf(entity) >= 0;

    public abstract bool Remove(Entity entity);

    /// <summary>The entity of a record, from 0 up to the count. Removing a record changes the order.</summary>
    public Entity OwnerAt(int place) => Owners[place];

    private protected int PlaceOf(Entity entity)
    {
        if ((uint)entity.Index >= (uint)Places.Length)
            return -1;
        var place = Places[entity.Index] - 1;
        return place >= 0 && Owners[place] == entity ? place : -1;
    }
}

public sealed class Records<T> : Records
    where T : struct
{
    private T[] _records = new T[16];

    /// <summary>The record itself, to read and to write. An error if the entity has none.</summary>
    public ref T this[Entity entity]
    {
        get
        {
            var place = PlaceOf(entity);
            if (place < 0)
                throw new InvalidOperationException($"entity {entity} has no {typeof(T).Name}");
            return ref _records[place];
        }
    }

    public bool TryGet(Entity entity, out T record)
    {
        var place = PlaceOf(entity);
        record = place < 0 ? default : _records[place];
        return place >= 0;
    }

    public override bool Remove(Entity entity)
    {
        var place = PlaceOf(entity);
        if (place < 0)
            return false;
        Workers.ThrowIfRunning();
        var last = --Count;
        Owners[place] = Owners[last];
        _records[place] = _records[last];
        Places[Owners[place].Index] = place + 1;
        Places[entity.Index] = 0;
        _records[last] = default;
        return true;
    }

    /// <summary>Adds or replaces.</summary>
    internal void Set(Entity entity, in T record)
    {
        var place = PlaceOf(entity);
        if (place < 0)
            place = Add(entity);
        _records[place] = record;
    }

    private int Add(Entity entity)
    {
        Workers.ThrowIfRunning();
        if (Count == _records.Length)
        {
            Array.Resize(ref _records, Count * 2);
            Array.Resize(ref Owners, Count * 2);
        }
        if (entity.Index >= Places.Length)
            Array.Resize(ref Places, Math.Max(entity.Index + 1, Places.Length * 2));
        Owners[Count] = entity;
        Places[entity.Index] = Count + 1;
        return Count++;
    }
}
