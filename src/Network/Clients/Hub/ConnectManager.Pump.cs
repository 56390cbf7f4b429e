namespace Kiv.Halvex;

/// <summary>Takes part in every pump pass. Times are milliseconds of the pump.</summary>
public interface FrameDispatch
{
    void BeforeFrame(long time);

    /// <summary>Once a network frame, between the other two.</summary>
    void UpdateFrame();
    void AfterFrame(long time);
}

/// <summary>The steps of a pump pass, and the count of the centre's traffic.</summary>
public static partial class ConnectManager
{
    private const int PacketsAtOnce = 10;

    private static readonly List<FrameDispatch> FrameList = [];
    private static long _total,
        _recentIn,
        _recentOut;
    private static bool _isStat;

    // Milliseconds.
    public static int pingInterval { get; set; } = 1000;
    public static int frameInterval { get; set; } = 100;
    public static int statInterval { get; set; } = 1000;

    /// <summary>Seconds in the background after which the connections are closed; 0 for never.</summary>
    public static float backgroundTimeout { get; set; } = 60;

    /// <summary>The frame hooks run only while this is set.</summary>
    public static bool frameStatus { get; set; }

    public static void RegisterFrame(FrameDispatch hook) => FrameList.Add(hook);

    public static void Refresh()
    {
        GameClient.Refresh();
        CenterClient.Refresh();
        P2PServer.Refresh();
    }

    public static void DispatchIncomingCommands()
    {
        while (GameClient.ReadQueue(PacketsAtOnce)) { }
        CenterClient.ReadQueue();
        P2PServer.ReadQueue();
    }

    public static void SendOutgoingCommands()
    {
        while (GameClient.WriteQueue(PacketsAtOnce)) { }
        CenterClient.WriteQueue();
        P2PServer.WriteQueue();
    }

    public static void BeforeFrame(long time) => EachHook(time, (hook, time) => hook.BeforeFrame(time));

    public static void UpdateFrame() => EachHook(0, (hook, _) => hook.UpdateFrame());

    public static void AfterFrame(long time) => EachHook(time, (hook, time) => hook.AfterFrame(time));

    public static void SetStatic(bool on)
    {
        _total = 0;
        _isStat = on;
        CenterClient.InData -= InDataStat;
        CenterClient.OutData -= OutDataStat;
        if (!on)
            return;
        CenterClient.InData += InDataStat;
        CenterClient.OutData += OutDataStat;
    }

    /// <summary>Logs all bytes since the count began, and those since the last call.</summary>
    public static void Stat()
    {
        if (_isStat)
        {
            LogTools.Log(
                "All: {0}, in: {1}, out: {2}",
                [_total, Interlocked.Exchange(ref _recentIn, 0), Interlocked.Exchange(ref _recentOut, 0)]
            );
        }
    }

    private static void InDataStat(long length) => Count(ref _recentIn, length);

    private static void OutDataStat(long length) => Count(ref _recentOut, length);

    private static void Count(ref long recent, long length)
    {
        Interlocked.Add(ref _total, length);
        Interlocked.Add(ref recent, length);
    }

    private static void EachHook(long time, Action<FrameDispatch, long> call)
    {
        if (!frameStatus)
            return;
        foreach (var hook in FrameList)
            call(hook, time);
    }
}
