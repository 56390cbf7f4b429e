/*
 * Lets code subscribe to one kind of pointer event on a scene object without writing a component
 * for it. PointerTriggers turns the five pointer callbacks into a single event tagged with its
 * kind, and AddTriggersListener attaches that component when needed and filters by the tag.
 */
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

/// <summary>Tells whoever asked for it what the pointer does on its object.</summary>
public sealed class PointerTriggers : Component, IPointerEnter, IPointerLeave, IPointerDown, IPointerUp, IPointerClick
{
    public event Action<PointerTrigger, PointerInfo>? Triggered;

    public void OnPointerEnter(PointerInfo pointer) => Triggered?.Invoke(PointerTrigger.Enter, pointer);

    public void OnPointerLeave(PointerInfo pointer) => Triggered?.Invoke(PointerTrigger.Leave, pointer);

    public void OnPointerDown(PointerInfo pointer) => Triggered?.Invoke(PointerTrigger.Down, pointer);

    public void OnPointerUp(PointerInfo pointer) => Triggered?.Invoke(PointerTrigger.Up, pointer);

    public void OnPointerClick(PointerInfo pointer) => Triggered?.Invoke(PointerTrigger.Click, pointer);
}

public static partial class ModelTools
{
    /// <summary>
    /// Listeners on one object share its component and add up: the same action registered twice
    /// runs twice.
    /// </summary>
    public static void AddTriggersListener(SceneObject obj, PointerTrigger eventID, Action<PointerInfo> action) =>
        obj.GetOrAdd<PointerTriggers>().Triggered += (trigger, pointer) =>
        {
            if (trigger == eventID)
                action(pointer);
        };
}
