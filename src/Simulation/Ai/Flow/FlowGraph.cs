namespace Hexmarch.Flow;

/// <summary>Something in a graph that cannot be meant.</summary>
public readonly record struct FlowError(string Graph, int Line, string Text)
{
    public override string ToString() => $"{Graph}:{Line}: {Text}";
}

/// <summary>
/// A graph that is ready to run. It is one match's own: its nodes remember things from one run to the next.
/// </summary>
public sealed class FlowGraph
{
    private readonly FlowOutput _start = new("start");
    private readonly Dictionary<string, object?> _variables = [];

    /// <summary>Builds the graph. What is wrong with it is added to the errors; the rest is built.</summary>
    public FlowGraph(FlowScript script, FlowWords words, ICollection<FlowError> errors)
    {
        foreach (var (name, type) in words.Variables)
            _variables.Add(name, null);
        _start.Steps.AddRange(new FlowBuilder(script, words, errors, this).Start());
    }

    /// <summary>Hears of every exit that a node takes, before anything happens there.</summary>
    public Action<FlowNode, FlowOutput>? Watch { get; set; }

    public object? this[string variable]
    {
        get => _variables[variable];
        set => _variables[variable] = value;
    }

    /// <summary>Everything has happened when this returns.</summary>
    public void Run() => _start.Call();
}
