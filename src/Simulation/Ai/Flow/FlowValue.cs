namespace Hexmarch.Flow;

/// <summary>
/// Something that can be asked for a value: what a node found, a variable of the graph, a property, a number.
/// </summary>
public abstract class FlowValue
{
    public abstract Type Type { get; }
    public abstract object? Any { get; }

    /// <summary>Lists hold buildings of any kind; whether one is a building of a match shows when it comes.</summary>
    public bool CanBe(Type type) => type.IsAssignableFrom(Type) || Type.IsAssignableFrom(type);
}

public sealed class FlowValue<T>(Func<T?> get) : FlowValue
{
    public override Type Type => typeof(T);
    public override object? Any => get();

    public T? Get() => get();
}

/// <summary>A value whose type is only known from the graph.</summary>
internal sealed class FlowThing(Type type, Func<object?> get) : FlowValue
{
    public override Type Type => type;
    public override object? Any => get();
}

/// <summary>What a node needs. It is read afresh each time, from wherever the graph has connected it to.</summary>
public abstract class ValueInput(string name)
{
    public string Name => name;
    public abstract Type Type { get; }
    public abstract object? Any { get; }

    /// <summary>False when the value cannot be what the node needs.</summary>
    public abstract bool Connect(FlowValue value);
}

public sealed class ValueInput<T>(string name) : ValueInput(name)
{
    private Func<T?> _read = () => default;

    public override Type Type => typeof(T);
    public override object? Any => _read();
    public T? Value => _read();

    public override bool Connect(FlowValue value)
    {
        if (value is FlowValue<T> same)
            _read = same.Get;
        else if (typeof(T) == typeof(float) && value is FlowValue<int> whole)
            _read = () => (T)(object)(float)whole.Get();
        else if (value.Type == typeof(T) || !typeof(T).IsValueType && value.CanBe(typeof(T)))
            _read = () => value.Any is T found ? found : default;
        else
            return false;
        return true;
    }
}
