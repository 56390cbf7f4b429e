namespace Hexmarch.Tests;

using Core;

/// <summary>Tiny rules whose state depends on every command, every random draw and their order.</summary>
internal sealed class TinyRules : LogicModule
{
    private const int HashEvery = 10;
    private readonly int[] _gold = new int[4];
    private int _troops = 1;

    /// <summary>The state's hash at every tenth frame.</summary>
    public readonly List<int> Hashes = [];

    public override string HandleAction(object?[] data)
    {
        if (data[2] is not int player)
            throw new InvalidCastException($"a player is no {data[2]?.GetType().Name}");
        var arguments = (object?[])data[4]!;
        if (_troops % 7 == 0)
            return "金币不足";
        _gold[player] += (int)arguments[0]! * GameRandom.Next(1, 5);
        _troops = unchecked(_troops * 31 + _gold[player]);
        return "";
    }

    public override void Play()
    {
        for (var i = 0; i < _gold.Length; i++)
            _gold[i] += GameRandom.Next(0, 100) < 30 ? GameTime / 1000 : i;
        _troops = unchecked(_troops * 17 + _gold[GameRandom.Next(_gold.Length)]);
        if (CurrentFrame % HashEvery == 0)
            Hashes.Add(unchecked(_troops + _gold.Sum()));
    }
}

/// <summary>
/// A minimal match core for lock-step: it queues commands, records and relays frames, and buffers early ones.
/// </summary>
internal sealed class Peer : Core, FrameHandle, SyncHandle
{
    private readonly Lock _lock = new();
    private readonly Dictionary<int, object?[]?> _early = [];
    private readonly bool _thread;
    private readonly int _player;
    private bool _master;
    private bool _waiting = true;
    private bool _leads;
    private int _next;
    private int _sent;
    private int _askedFor = -1;

    public readonly FrameModule Frames = new();
    public readonly SyncModule Sync = new();
    public readonly RecordModule Record = new();
    public readonly TinyRules Rules = new();

    public Peer(BadRoom room, int player, bool master, bool thread)
        : base($"player {player}")
    {
        _player = player;
        _master = master;
        _thread = thread;
        RegisterModule(Frames);
        RegisterModule(Sync);
        RegisterModule(Record);
        RegisterModule(Rules);
        Frames.SetSeed(1000);
        Initialize();
        Frames.Set(this);
        if (thread)
            Frames.OpenThread();
        Record.Create();
        Sync.master = master;
        Sync.Bind(room.Join(Name));
        Sync.Open();
        Sync.Ready(this);
        Sync.Connect();
    }

    public int Expected { get; set; }

    protected override void OnDestroy() => Frames.StopFrameThread();

    public void Command(int amount)
    {
        object?[] command = [_player, (byte)3, new object?[] { amount }];
        if (_master)
            HandleAction(Name, new object?[] { ++_sent, command });
        else
            Sync.Send(SyncMessageType.Action, new object?[] { ++_sent, command });
    }

    public void Step(float seconds)
    {
        // Hand over the old master's frames first, or their numbers would be used twice.
        var leads = Interlocked.Exchange(ref _leads, false);
        if (!_thread)
            HandOverEarly();
        if (leads)
            Frames.ContinueFrame();
        Update(seconds);
    }

    private void HandOverEarly()
    {
        lock (_lock)
        {
            while (_early.Remove(_next, out var frame))
                Frames.AddFrame(_next++, frame);
        }
    }

    public void Frame(int frame, object?[] data)
    {
        Record.RecordFrame(data);
        if (_master)
            Sync.SendFrame(frame, data);
        else if (_thread)
            HandOverEarly();
    }

    public void HandleFrame(int frameIndex, object?[]? frameData)
    {
        if (_waiting)
            return;
        KeepEarly(frameIndex, frameData);
        if (_thread)
            HandOverEarly();
    }

    private void KeepEarly(int frameIndex, object?[]? frameData)
    {
        lock (_lock)
        {
            if (frameIndex < _next)
                return;
            _early.TryAdd(frameIndex, frameData);
            // A request for every early frame would flood the connection with duplicates.
            if (_early.ContainsKey(_next) || _askedFor == _next)
                return;
            Sync.RequestMissingFrames(_askedFor = _next);
        }
    }

    public void HandleAction(string clientId, object? message)
    {
        var sent = (object?[])message!;
        var command = (object?[])sent[1]!;
        Frames.AddAction([clientId, sent[0], command[0], command[1], command[2], ""]);
    }

    public void HandleReady(string clientId)
    {
        if (--Expected == 0)
            ConnectTimeOut();
    }

    public void ConnectTimeOut()
    {
        Sync.ConnectAll();
        Sync.Broadcast(SyncMessageType.Start, null);
        _waiting = false;
        Frames.StartFrame();
    }

    public void HandleStart() => _waiting = false;

    public void OnMasterSwitch() => _master = Sync.master = _leads = true;

    public void FrameFinish(int frame) { }

    public void HandleAction(object?[] data, Action<string>? result) { }

    public void HandleResult(object?[] data, string result) { }

    public void HandleCheck() { }

    public void HandleRestart(string? clientId) { }

    public void HandleDie() { }

    public void HandleEnd(object? message) { }

    public void HandleSettlement(object? message) { }

    public void HandleHash(string clientId, int frame, int hash) { }

    public void HandleAllFrame(object? message) { }

    public void HandleGetFrame(string clientId, object? message) { }

    public void HandleError(string error) { }

    public void OnPlayerLeave(string clientId) { }

    public void OnPlayerDisconnect(string clientId) { }
}
