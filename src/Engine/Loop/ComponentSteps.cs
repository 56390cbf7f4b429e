namespace Hexmarch.Engine;

/// <summary>
/// The components that have a per-frame hook, in the order in which they were shown. Components without such hooks are
/// not listed and cost nothing.
/// </summary>
internal sealed class ComponentSteps
{
    private readonly List<Component> _starting = [];
    private readonly List<Component> _each = [];
    private readonly List<Component> _late = [];

    public void Enter(Component component)
    {
        Join(component, Hook.Started, _starting);
        Join(component, Hook.Frame, _each);
        Join(component, Hook.LateFrame, _late);
    }

    /// <summary>Also starts components that appear meanwhile, so that none is updated before it was started.</summary>
    public void Start()
    {
        for (var i = 0; i < _starting.Count; i++)
        {
            var component = _starting[i];
            component.Joined &= ~Hook.Started;
            if (!component.IsShown)
                continue;
            component.IsStarted = true;
            component.Run(Hook.Started);
        }
        _starting.Clear();
    }

    public void EachFrame() => Walk(_each, Hook.Frame);

    public void EachLateFrame() => Walk(_late, Hook.LateFrame);

    private static void Join(Component component, Hook hook, List<Component> steps)
    {
        if (
            !component.Class.Has(hook)
            || component.Joined.HasFlag(hook)
            || (hook == Hook.Started && component.IsStarted)
        )
        {
            return;
        }

        component.Joined |= hook;
        steps.Add(component);
    }

    /// <summary>
    /// Hidden components are dropped here and not earlier: one that is hidden and shown again keeps its place.
    /// </summary>
    private static void Walk(List<Component> steps, Hook hook)
    {
        int count = steps.Count;
        int kept = 0;
        for (var i = 0; i < count; i++)
        {
            var component = steps[i];
            if (!component.IsShown)
            {
                component.Joined &= ~hook;
                continue;
            }
            steps[kept++] = component;
            if (component.IsStarted || !component.Class.Has(Hook.Started))
                component.Run(hook);
        }
        steps.RemoveRange(kept, count - kept);
    }
}

[Flags]
internal enum Hook
{
    None = 0,
    Created = 1,
    Shown = 2,
    Started = 4,
    Frame = 8,
    LateFrame = 16,
    Hidden = 32,
    Destroyed = 64,
}
