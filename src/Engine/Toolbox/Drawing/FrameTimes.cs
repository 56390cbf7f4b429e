namespace Hexmarch.Engine;

using System.Diagnostics;

/// <summary>
/// Measures what the frames of this stage cost the processor and the GPU, in milliseconds. The GPU's answer comes a frame
/// or two later.
/// </summary>
public sealed unsafe class FrameTimes
{
    private const uint TimeElapsed = 0x88BF;
    private const uint Result = 0x8866;
    private const uint ResultAvailable = 0x8867;

    private static GameClock? _stage;
    private static FrameTimes _present = null!;

    private long _begin = Stopwatch.GetTimestamp();
    private uint _query;
    private bool _isWaiting;

    private FrameTimes()
    {
        Stage.At(FrameStep.Input, () => _begin = Stopwatch.GetTimestamp(), order: int.MinValue);
        Stage.At(FrameStep.Drawing, BeginQuery, order: int.MinValue);
        Stage.At(FrameStep.Drawing, End, order: int.MaxValue);
    }

    /// <summary>One for all who ask: the GPU measures one thing at a time. It begins with the first question.</summary>
    public static FrameTimes Present
    {
        get
        {
            if (Stage.IsNewTo(ref _stage))
                _present = new();
            return _present;
        }
    }

    public double Processor { get; private set; }
    public double Gpu { get; private set; }

    private void BeginQuery()
    {
        if (!GameWindow.IsOpen || _isWaiting)
            return;
        if (_query == 0)
        {
            fixed (uint* query = &_query)
                ((delegate* unmanaged<int, uint*, void>)NativeWindow.GlFunction("glGenQueries"))(1, query);
        }
        ((delegate* unmanaged<uint, uint, void>)NativeWindow.GlFunction("glBeginQuery"))(TimeElapsed, _query);
    }

    private void End()
    {
        Processor = Stopwatch.GetElapsedTime(_begin).TotalMilliseconds;
        if (_query == 0)
            return;
        if (!_isWaiting)
            ((delegate* unmanaged<uint, void>)NativeWindow.GlFunction("glEndQuery"))(TimeElapsed);
        _isWaiting = Ask(ResultAvailable) == 0;
        if (!_isWaiting)
            Gpu = Ask(Result) / 1e6;
    }

    private uint Ask(uint what)
    {
        uint answer;
        ((delegate* unmanaged<uint, uint, uint*, void>)NativeWindow.GlFunction("glGetQueryObjectuiv"))(
            _query,
            what,
            &answer
        );
        return answer;
    }
}
