namespace Hexmarch.Flow;

using System.Collections;

/// <summary><c>each Build in myAiInfo.list</c>: runs the steps for each element, with its position as Index.</summary>
internal sealed class ForEach(string item, FlowValue list) : FlowNode
{
    private object? _current;
    private int _index;

    protected internal override void RegisterPorts()
    {
        var each = AddFlowOutput("Each");
        Values.Add(item, new DynamicFlowValue(list.Type.GetGenericArguments()[0], () => _current));
        AddValueOutput("Index", () => _index);
        AddFlowInput(() =>
        {
            // The live list is indexed, so a building lost during the loop is not visited.
            for (_index = 0; list.Any is IList items && _index < items.Count; _index++)
            {
                _current = items[_index];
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

/// <summary><c>do fight</c>: runs a named part. Each call site gets its own nodes.</summary>
internal sealed class PartCall : FlowNode
{
    protected internal override void RegisterPorts()
    {
        var steps = AddFlowOutput("steps");
        AddFlowInput(steps.Call);
    }
}
