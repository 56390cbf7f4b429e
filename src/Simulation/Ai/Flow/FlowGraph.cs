namespace Hexmarch.Flow;

/// <summary>An error in a graph's text.</summary>
public readonly record struct FlowError(string Graph, int Line, string Text)
{
    public override string ToString() => $"{Graph}:{Line}: {Text}";
}

/// <summary>A runnable graph. Each match has its own, because nodes keep state between runs.</summary>
public sealed class FlowGraph
{
    private readonly FlowOutput _start = new("start");
    private readonly Dictionary<string, object?> _variables = [];

    /// <summary>Builds the graph. Invalid lines are added to the errors and skipped.</summary>
    public FlowGraph(FlowScript script, FlowVocabulary vocabulary, ICollection<FlowError> errors)
    {
        foreach (var (name, type) in vocabulary.Variables)
            _variables.Add(name, null);
        _start.Steps.AddRange(new FlowBuilder(script, vocabulary, errors, this).Start());
    }

    /// <summary>Called for every exit that a node takes, before the exit's steps run.</summary>
    public Action<FlowNode, FlowOutput>? Watch { get; set; }

    public object? this[string variable]
    {
        get => _variables[variable];
        set => _variables[variable] = value;
    }

    /// <summary>Runs the graph synchronously.</summary>
    public void Run() => _start.Call();
}
