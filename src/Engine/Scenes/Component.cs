namespace Hexmarch.Engine;

using System.Collections;

/// <summary>
/// A behaviour or renderer on a scene object. Its public fields, and those marked <see cref="SavedAttribute"/>, are
/// filled from template files and copied by clones. Override the hooks that you need; an exception in one is logged and
/// does not stop other components.
/// </summary>
public abstract class Component : IOwner
{
    private bool _isEnabled = true;
    private bool _isCreated;
    private bool _isGone;

    internal ComponentClass Class = null!;
    internal bool IsStarted;

    /// <summary>The frame's steps that it is listed for.</summary>
    internal Hook Joined;

    /// <summary>Its copy, while its tree is being cloned.</summary>
    internal Component? CurrentCopy;

    /// <summary>
    /// The object that carries the component; there from the first hook on, not yet in the constructor.
    /// </summary>
    public SceneObject SceneObject { get; internal set; } = null!;

    /// <summary>The component's own switch.</summary>
    public bool IsEnabled
    {
        get => _isEnabled;
        set
        {
            _isEnabled = value;
            Settle();
        }
    }

    /// <summary>Enabled, on an object that is shown: only then its frame hooks run.</summary>
    public bool IsShown { get; private set; }

    /// <summary>Removed, or destroyed with its object.</summary>
    public bool IsGone => _isGone || SceneObject.IsGone;

    /// <summary>Once, when the object is shown for the first time, also if the component is disabled.</summary>
    protected virtual void WhenCreated() { }

    /// <summary>Whenever the component comes to be shown, through its own switch or its object's.</summary>
    protected virtual void WhenShown() { }

    /// <summary>Once, before its first frame step.</summary>
    protected virtual void WhenStarted() { }

    protected virtual void EachFrame() { }

    /// <summary>After all components' <see cref="EachFrame"/>, the routines and the entity systems.</summary>
    protected virtual void EachLateFrame() { }

    protected virtual void WhenHidden() { }

    /// <summary>Once, at the end, if the component was ever created.</summary>
    protected virtual void WhenDestroyed() { }

    /// <summary>
    /// Calls once after so many scaled seconds (0: in the next frame), or again and again with a period. Goes on while
    /// the object is inactive and ends with the component.
    /// </summary>
    public void CallLater(string name, Action call, float after = 0, float every = 0) =>
        Stage.Routines.Call(this, name, call, after, every);

    /// <summary>Calls the method of this name, without arguments, if the component has one.</summary>
    public void Call(string method) => Class.FindMethod(method)?.Invoke(this);

    /// <summary>Drops all pending calls of this name.</summary>
    public void CancelCalls(string name) => Stage.Routines.Cancel(this, name);

    /// <summary>
    /// Starts a coroutine, whose first step runs at once; see <see cref="Wait"/>. It goes on while the object is
    /// inactive and ends with the component.
    /// </summary>
    public Routine StartRoutine(IEnumerator steps) => Stage.Routines.Start(steps, GetType().Name, this);

    /// <summary>Runs the hooks that are due after the object or the component was switched.</summary>
    internal void Settle()
    {
        if (_isGone || SceneObject is null)
            return;
        if (SceneObject.IsShown && !_isCreated)
        {
            _isCreated = true;
            Run(Hook.Created);
        }
        // The hook may have switched or removed the component.
        var shown = SceneObject.IsShown && _isEnabled && !_isGone;
        if (shown == IsShown)
            return;
        IsShown = shown;
        if (shown)
            Stage.Steps.Enter(this);
        Run(shown ? Hook.Shown : Hook.Hidden);
    }

    internal void End()
    {
        if (_isGone)
            return;
        _isGone = true;
        if (IsShown)
        {
            IsShown = false;
            Run(Hook.Hidden);
        }
        if (_isCreated)
            Run(Hook.Destroyed);
    }

    internal void Run(Hook hook)
    {
        try
        {
            switch (hook)
            {
                case Hook.Created:
                    WhenCreated();
                    break;
                case Hook.Shown:
                    WhenShown();
                    break;
                case Hook.Started:
                    WhenStarted();
                    break;
                case Hook.Frame:
                    EachFrame();
                    break;
                case Hook.LateFrame:
                    EachLateFrame();
                    break;
                case Hook.Hidden:
                    WhenHidden();
                    break;
                case Hook.Destroyed:
                    WhenDestroyed();
                    break;
            }
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, $"{GetType().Name} of \"{SceneObject.Path}\" failed ({hook})");
        }
    }
}
