namespace Hexmarch.Flow;

/// <summary>
/// One step of a graph. It declares its ports in <see cref="RegisterPorts"/>. When it runs, it ends by calling one of
/// its exits, which runs the attached steps before it returns. Fields whose names begin with an underscore are settings
/// that the graph may assign.
/// </summary>
public abstract class FlowNode
{
    private Action _work = () => { };

    public List<ValueInput> Inputs { get; } = [];
    public List<FlowOutput> Exits { get; } = [];

    /// <summary>The value outputs, by name.</summary>
    public Dictionary<string, FlowValue> Values { get; } = [];

    protected internal abstract void RegisterPorts();

    public void Run() => _work();

    protected ValueInput<T> AddValueInput<T>(string name)
    {
        var input = new ValueInput<T>(name);
        Inputs.Add(input);
        return input;
    }

    protected void AddValueOutput<T>(string name, Func<T?> get) => Values.Add(name, new FlowValue<T>(get));

    protected FlowOutput AddFlowOutput(string name)
    {
        var exit = new FlowOutput(name);
        Exits.Add(exit);
        return exit;
    }

    protected void AddFlowInput(Action work) => _work = work;
}

/// <summary>An exit of a node, and the steps attached to it.</summary>
public sealed class FlowOutput(string name)
{
    public string Name => name;
    public List<FlowNode> Steps { get; } = [];
    internal Action? Watched { get; set; }

    public void Call()
    {
        Watched?.Invoke();
        foreach (var step in Steps)
            step.Run();
    }
}
