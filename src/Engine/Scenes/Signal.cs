namespace Hexmarch.Engine;

/// <summary>
/// An event of a component, for example a button's click. Files wire it to a method of a component by name; these wires
/// are copied with the object, handlers added by code are not.
/// </summary>
public sealed class Signal
{
    private readonly LiveList<Action> _handlers = new();
    private readonly List<Wire> _wires = [];

    public bool IsHeard => _wires.Count > 0 || _handlers.Count > 0;

    public void Add(Action handler) => _handlers.Add(handler);

    public void Remove(Action handler) => _handlers.Remove(handler);

    public void Raise()
    {
        foreach (var wire in _wires)
            wire.Call();
        foreach (var handler in _handlers)
            handler();
    }

    internal void Connect(Component target, string method) => _wires.Add(new(target, method));

    internal void CopyWires(Signal from)
    {
        foreach (var wire in from._wires)
            Connect(wire.Target.CurrentCopy ?? wire.Target, wire.Method);
    }

    private readonly record struct Wire(Component Target, string Method)
    {
        public void Call()
        {
            if (!Target.IsGone)
                Target.Class.FindMethod(Method)?.Invoke(Target);
        }
    }
}
