namespace Hexmarch;

using System.Collections;

/// <summary>The owner of routines and delayed calls; they end with it.</summary>
public interface IOwner
{
    bool IsGone { get; }
}

/// <summary>Runs delayed calls and routines: once a frame, in the order in which they were started.</summary>
public sealed class Routines(GameClock clock)
{
    private readonly List<Routine> _running = [];
    private readonly List<DelayedCall> _calls = [];

    public GameClock Clock => clock;

    /// <summary>The first step runs at once, the next in a later frame.</summary>
    public Routine Start(IEnumerator steps, string name = "", IOwner? owner = null)
    {
        var routine = new Routine(steps, name, owner);
        routine.Step(clock);
        if (!routine.IsOver)
            _running.Add(routine);
        return routine;
    }

    public bool IsRunning(string name) => _running.Exists(routine => routine.Name == name && !routine.IsOver);

    /// <summary>
    /// Calls the action after a delay in scaled seconds, never in this frame. With a period it repeats until it is
    /// cancelled.
    /// </summary>
    public void Call(object owner, string name, Action action, float after, float every = 0) =>
        _calls.Add(new(owner, name, action, clock.ExactTime + after, every, clock.Frame));

    /// <summary>Drops all of the owner's pending calls of this name.</summary>
    public void Cancel(object owner, string name)
    {
        foreach (var call in _calls)
        {
            if (call.Owner == owner && call.Name == name)
                call.Over = true;
        }
    }

    /// <summary>
    /// Runs one frame: delayed calls, then routines. Those started during it wait for the next frame.
    /// </summary>
    public void Step()
    {
        for (int i = 0, count = _calls.Count; i < count; i++)
            _calls[i].Step(clock);
        _calls.RemoveAll(static call => call.Over);
        for (int i = 0, count = _running.Count; i < count; i++)
            _running[i].Step(clock);
        _running.RemoveAll(static routine => routine.IsOver);
    }

    private sealed class DelayedCall(
        object owner,
        string name,
        Action action,
        double due,
        float every,
        long createdFrame
    )
    {
        public readonly object Owner = owner;
        public readonly string Name = name;
        public bool Over;
        private double _due = due - GameClock.Slack;

        public void Step(GameClock clock)
        {
            if (Owner is IOwner { IsGone: true })
                Over = true;
            if (Over || clock.Frame <= createdFrame || clock.ExactTime < _due)
                return;
            // A repeating call keeps its phase, but ticks that a long frame missed are skipped.
            if (every > 0)
                _due += every * (Math.Floor((clock.ExactTime - _due) / every) + 1);
            else
                Over = true;
            try
            {
                action();
            }
            catch (Exception e)
            {
                PlatformLog.Error(e, $"the delayed call {Name} failed");
            }
        }
    }
}
