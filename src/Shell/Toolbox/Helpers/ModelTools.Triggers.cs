namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

public enum PointerTrigger
{
    Enter,
    Leave,
    Down,
    Up,
    Click,
}

/// <summary>Passes the pointer's events on its object to whoever asked for them.</summary>
public sealed class PointerTriggers : Component, IPointerEnter, IPointerLeave, IPointerDown, IPointerUp, IPointerClick
{
    private readonly List<(PointerTrigger On, Action<PointerInfo> Listener)> _entries = [];

    public void Add(PointerTrigger on, Action<PointerInfo> listener) => _entries.Add((on, listener));

    public void OnPointerEnter(PointerInfo pointer) => Call(PointerTrigger.Enter, pointer);

    public void OnPointerLeave(PointerInfo pointer) => Call(PointerTrigger.Leave, pointer);

    public void OnPointerDown(PointerInfo pointer) => Call(PointerTrigger.Down, pointer);

    public void OnPointerUp(PointerInfo pointer) => Call(PointerTrigger.Up, pointer);

    public void OnPointerClick(PointerInfo pointer) => Call(PointerTrigger.Click, pointer);

    private void Call(PointerTrigger what, PointerInfo pointer)
    {
        foreach (var (_, listener) in _entries.FindAll(entry => entry.On == what))
            listener(pointer);
    }
}

public static partial class ModelTools
{
    public static void AddTriggersListener(SceneObject obj, PointerTrigger eventID, Action<PointerInfo> action) =>
        obj.GetOrAdd<PointerTriggers>().Add(eventID, action);
}
