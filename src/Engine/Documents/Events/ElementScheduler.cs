namespace Hexmarch.Engine.Documents;

/// <summary>The timed calls of a panel's elements, in the order in which they were asked for.</summary>
internal sealed class ElementScheduler
{
    private readonly List<TimedCall> _calls = [];

    public void Add(TimedCall call)
    {
        if (call.IsListed)
            return;
        call.IsListed = true;
        _calls.Add(call);
    }

    /// <summary>
    /// Calls what is due, either scheduled calls or animations; what is added meanwhile waits for the next frame.
    /// </summary>
    public void Step<T>()
        where T : TimedCall
    {
        var now = Stage.Clock.RealTime;
        for (int i = 0, count = _calls.Count; i < count; i++)
        {
            if (_calls[i] is not T call || !call.MayRun)
                continue;
            try
            {
                call.Step(now);
            }
            catch (Exception error)
            {
                PlatformLog.Error(error, $"a timed call of {call.Owner} failed");
            }
        }
    }

    /// <summary>
    /// Removes finished entries. Animations end when their element leaves the panel; calls wait for its return.
    /// </summary>
    public void Tidy()
    {
        for (var i = _calls.Count - 1; i >= 0; i--)
        {
            var call = _calls[i];
            if (call.Owner.Panel is null && call is Animation)
                call.Stop();
            if (!call.IsOver && call.Owner.Panel is not null)
                continue;
            call.IsListed = false;
            _calls.RemoveAt(i);
        }
    }
}
