namespace Hexmarch.Engine.Entities;

/// <summary>
/// A command buffer of entity changes, recorded from any worker thread. Commands are played back by sort key, then in
/// the order in which a single thread would have recorded them.
/// </summary>
public sealed class Commands
{
    private readonly Recorder[] _recorders = [.. Enumerable.Range(0, Workers.Most).Select(_ => new Recorder())];
    private readonly List<Command> _all = [];

    /// <summary>Adds or replaces a record.</summary>
    public void Set<T>(Entity entity, in T record, int key = 0)
        where T : struct
    {
        var recorder = _recorders[Workers.Number];
        var values = recorder.ValuesOf<T>();
        recorder.Add(key, entity, values, values.Items.Count);
        values.Items.Add(record);
    }

    public void Remove<T>(Entity entity, int key = 0)
        where T : struct
    {
        var recorder = _recorders[Workers.Number];
        recorder.Add(key, entity, recorder.ValuesOf<T>(), -1);
    }

    public void Destroy(Entity entity, int key = 0) => _recorders[Workers.Number].Add(key, entity, null, -1);

    internal void PlayInto(EntityWorld world)
    {
        foreach (var recorder in _recorders)
            _all.AddRange(recorder.Commands);
        if (_all.Count == 0)
            return;
        _all.Sort(static (a, b) => a.Order.CompareTo(b.Order));
        foreach (var command in _all)
        {
            if (command.Values is null)
                world.Destroy(command.Entity);
            else
                command.Values.Play(world, command.Entity, command.Value);
        }
        _all.Clear();
        foreach (var recorder in _recorders)
            recorder.Clear();
    }

    /// <summary>Value is the place of the record among the recorder's values, -1 for a removal.</summary>
    private readonly record struct Command(
        (int Key, int Turn, int Place, int Count) Order,
        Entity Entity,
        Values? Values,
        int Value
    );

    private sealed class Recorder
    {
        public readonly List<Command> Commands = [];
        private readonly List<Values?> _values = [];

        public void Add(int key, Entity entity, Values? values, int value) =>
            Commands.Add(new((key, Workers.Turn, Workers.Place, Commands.Count), entity, values, value));

        public Values<T> ValuesOf<T>()
            where T : struct
        {
            while (_values.Count <= RecordNumber<T>.Value)
                _values.Add(null);
            return (Values<T>)(_values[RecordNumber<T>.Value] ??= new Values<T>());
        }

        public void Clear()
        {
            Commands.Clear();
            foreach (var values in _values)
                values?.Clear();
        }
    }

    private abstract class Values
    {
        public abstract void Play(EntityWorld world, Entity entity, int value);
        public abstract void Clear();
    }

    private sealed class Values<T> : Values
        where T : struct
    {
        public readonly List<T> Items = [];

        public override void Play(EntityWorld world, Entity entity, int value)
        {
            if (value < 0)
                world.Remove<T>(entity);
            else
                world.Set(entity, Items[value]);
        }

        public override void Clear() => Items.Clear();
    }
}
