namespace Hexmarch.Flow;

/// <summary>A value source: a node's output, a variable, a property or a literal.</summary>
public abstract class FlowValue
{
    public abstract Type Type { get; }
    public abstract object? Any { get; }

    /// <summary>Also allows a base type: lists hold Build, and the cast to GameBuild happens at run time.</summary>
    public bool CanBe(Type type) => type.IsAssignableFrom(Type) || Type.IsAssignableFrom(type);
}

public sealed class FlowValue<T>(Func<T?> get) : FlowValue
{
    public override Type Type => typeof(T);
    public override object? Any => get();

    public T? Get() => get();
}

/// <summary>A value whose type is only known when the graph is built.</summary>
internal sealed class DynamicFlowValue(Type type, Func<object?> get) : FlowValue
{
    public override Type Type => type;
    public override object? Any => get();
}

/// <summary>An input of a node. Each read evaluates the connected source again.</summary>
public abstract class ValueInput(string name)
{
    public string Name => name;
    public abstract Type Type { get; }
    public abstract object? Any { get; }

    /// <summary>False if the value's type does not fit.</summary>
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
        else if (typeof(T) == typeof(float) && value is FlowValue<int> integer)
            _read = () => (T)(object)(float)integer.Get();
        else if (value.Type == typeof(T) || !typeof(T).IsValueType && value.CanBe(typeof(T)))
            _read = () => value.Any is T found ? found : default;
        else
            return false;
        return true;
    }
}
