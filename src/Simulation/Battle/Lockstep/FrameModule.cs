namespace Core;

using Kiv;

/// <summary>
/// The clock of a match in deterministic lock-step. It turns engine time into numbered frames, keeps the commands of
/// frames to come and plays frames strictly one after the other, so that every peer with the same seed and the same
/// commands computes the same match. <para>The master of a room, an offline match and a replay produce frames here; a
/// client plays those that its match core hands over with <see cref="AddFrame"/>.</para>
/// </summary>
public sealed partial class FrameModule : ModuleBase
{
    public enum FrameState
    {
        None,
        Start,
        Paused,
    }

    public readonly record struct FrameData(int frame, object?[] data);

    /// <summary>Guards frame production and the queued commands, which the network thread also adds to.</summary>
    private readonly Lock _production = new();
    private readonly Dictionary<int, List<object?>> _actionMap = [];
    private volatile FrameState _status;
    private volatile int _times;
    private long _surplusTime;

    /// <summary>Part of a millisecond. Dropping it in every update would slow a match by 4 % at 60 updates a second.</summary>
    private float _surplusFraction;
    private FrameHandle? _handle;
    private LogicModule? _logicModule;

    public override string Key => "Frame";
    public override int Priority => 5;

    public FrameState Status => _status;

    /// <summary>The last frame produced here. A client's stays 0 until it becomes master.</summary>
    public int Times => _times;

    /// <summary>Length of a frame in milliseconds of game time; the same on all peers.</summary>
    public int FrameTime { get; private set; } = 200;

    /// <summary>The match's seed; every frame draws from a generator seeded with it plus the frame's number.</summary>
    public int Seed { get; private set; }

    /// <summary>The milliseconds of engine time left until the next frame is produced.</summary>
    public long TimeToNextFrame
    {
        get
        {
            lock (_production)
                return FrameTime + 1 - _surplusTime;
        }
    }

    public int GetFrameTime() => FrameTime;

    /// <summary>Also reseeds the generator before the start, because building the world draws random numbers.</summary>
    public void SetSeed(int s)
    {
        Seed = s;
        if (_status == FrameState.None)
            GameRandom.Reseed(s);
    }

    public void SetFrameTime(int time) => FrameTime = time;

    public void Set(FrameHandle? h) => _handle = h;

    public void SetLogicModule(LogicModule? module) => _logicModule = module;

    public override void OnInit() => Init();

    /// <summary>Resets to the state before frame 0 and drops all queued commands and frames.</summary>
    public void Init() =>
        WithoutFrames(() =>
        {
            lock (_production)
            {
                _status = FrameState.None;
                _times = 0;
                _surplusTime = 0;
                _surplusFraction = 0;
                _actionMap.Clear();
            }
            ResetPlay();
        });

    public override void OnDestroy()
    {
        StopFrameThread();
        lock (_production)
            _actionMap.Clear();
    }

    /// <summary>
    /// Produces a frame whenever more than a frame's time has gathered, several at once after a stall.
    /// </summary>
    public override void OnUpdate(float deltaTime)
    {
        lock (_production)
        {
            if (_status != FrameState.Start)
                return;
            var milliseconds = deltaTime * 1000 + _surplusFraction;
            _surplusTime += (long)milliseconds;
            _surplusFraction = milliseconds % 1;
        }
        while (TryProduce(out var frame))
            AddFrame(frame.frame, frame.data);
    }

    private bool TryProduce(out FrameData frame)
    {
        lock (_production)
        {
            frame = default;
            if (_status != FrameState.Start || _surplusTime <= FrameTime)
                return false;
            _surplusTime -= FrameTime;
            _times++;
            frame = new(_times, GetAllAction(_times));
            return true;
        }
    }

    /// <summary>Plays frame 0, which never has commands, and starts producing frames from engine time.</summary>
    public void StartFrame()
    {
        lock (_production)
        {
            // Queue frame 0 before an update on another thread can produce frame 1.
            _frameQueue.Enqueue(new(0, []));
            _status = FrameState.Start;
        }
        ProcessQueue();
    }

    public void ReadyFrame() => AddFrame(0, []);

    /// <summary>Resumes production after the last frame played or queued, when a client becomes master.</summary>
    public void ContinueFrame()
    {
        LogTools.Action(
            "FrameModule ContinueFrame, current frame: {0}, times: {1}, status: {2}",
            [CurrentFrame, Times, Status]
        );
        lock (_production)
        {
            _surplusTime = 0;
            _times = LastFrameHandedOver();
            _status = FrameState.Start;
        }
    }

    /// <summary>Stops producing frames. Frames already queued are still played.</summary>
    public void EndFrame()
    {
        LogTools.Action("FrameModule EndFrame, current status: {0}", [Status]);
        lock (_production)
            _status = FrameState.None;
    }

    /// <summary>Queues a command for the next frame that this peer will produce.</summary>
    public void AddAction(object?[] data)
    {
        lock (_production)
        {
            if (!_actionMap.TryGetValue(_times + 1, out var queued))
                _actionMap[_times + 1] = queued = [];
            queued.Add(data);
        }
    }

    /// <summary>Replaces the commands queued for a frame.</summary>
    public void SetFrameActions(int frame, object?[]? actions)
    {
        lock (_production)
            _actionMap[frame] = [.. actions ?? []];
    }

    /// <summary>Removes and returns the commands queued for a frame.</summary>
    public object?[] GetAllAction(int frame)
    {
        lock (_production)
            return _actionMap.Remove(frame, out var queued) ? [.. queued] : [];
    }
}
