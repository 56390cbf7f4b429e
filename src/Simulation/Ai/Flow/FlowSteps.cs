namespace Hexmarch.Flow;

using System.Collections;

/// <summary><c>each Build in myAiInfo.list</c>: one after the other, with its place as Index.</summary>
internal sealed class ForEach(string item, FlowValue list) : FlowNode
{
    private object? _current;
    private int _index;

    protected internal override void RegisterPorts()
    {
        var each = AddFlowOutput("Each");
        Values.Add(item, new FlowThing(list.Type.GetGenericArguments()[0], () => _current));
        AddValueOutput("Index", () => _index);
        AddFlowInput(() =>
        {
            // By place and not by copy: what is lost on the way gets no turn any more.
            for (_index = 0; list.Any is IList things && _index < things.Count; _index++)
            {
                _current = things[_index];
                each.Call();
            }
        });
    }
}

/// <summary><c>if Build.troops >= 40</c></summary>
internal sealed class If(Func<bool> condition) : FlowNode
{
    protected internal override void RegisterPorts()
    {
        var then = AddFlowOutput("then");
        var otherwise = AddFlowOutput("else");
        AddFlowInput(() => (condition() ? then : otherwise).Call());
    }
}

/// <summary><c>do fight</c>: a part of the graph that has a name. Each call has nodes of its own.</summary>
internal sealed class Part : FlowNode
{
    protected internal override void RegisterPorts()
    {
        var steps = AddFlowOutput("steps");
        AddFlowInput(steps.Call);
    }
}
