namespace Hexmarch.Tests;

using Core;
using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;

public sealed class SyncModuleTests : IDisposable
{
    private readonly LogCapture _log = new();
    private readonly List<string> _seen = [];
    private readonly SyncModule _sync = new();
    private readonly GamePlayer _anna = new(false, "anna");
    private readonly GamePlayer _bert = new(false, "bert");

    public SyncModuleTests()
    {
        var core = new Core();
        core.RegisterModule(_sync);
        core.Initialize();
        _sync.Bind(Spy.On<RoomRuntimeAction>(_seen));
    }

    public void Dispose() => _log.Dispose();

    [Fact]
    public void TheMasterChecksEverySecondCountsEachClientOnceAndRestartsLateOnes()
    {
        _sync.master = true;
        _sync.Ready(Spy.On<SyncHandle>(_seen));
        _sync.Connect();
        Run(9, 0.25f);
        Assert.Equal(["BroadcastRoom([0, -])", "BroadcastRoom([0, -])"], Seen());

        Client(_anna, 0);
        Client(_anna, 0);
        Client(_bert, 0);
        _sync.ConnectAll();
        Client(_bert, 0);
        Run(9, 0.25f);
        Assert.Equal(["HandleReady(anna)", "HandleReady(bert)", "SendToClient(bert, [3, -])"], Seen());
    }

    [Fact]
    public void TheStartCheckTimesOutAfterFifteenSeconds()
    {
        _sync.master = true;
        _sync.Ready(Spy.On<SyncHandle>(_seen));
        _sync.Connect();
        Run(61, 0.25f);
        Assert.DoesNotContain("ConnectTimeOut()", Seen());
        Run(10, 0.25f);
        Assert.Equal("ConnectTimeOut()", Assert.Single(Seen()));
    }

    [Fact]
    public void ValidMessagesReachTheMatchAndMalformedOnesAreDropped()
    {
        _sync.ReceiveFromMaster(new object?[] { 0, null });
        Assert.Empty(Seen());
        _sync.Ready(Spy.On<SyncHandle>(_seen));

        object?[] fromMaster =
        [
            null,
            "text",
            new object?[] { },
            new object?[] { "0" },
            Message((byte)0),
            Message(1),
            Message(3),
            Message(5, new object?[] { (short)4, new object?[] { 1 } }),
            Message(5, 4),
            Message(5, new object?[] { 5, "no command list" }),
            Message(15, "lost"),
            Message(15, 3),
            Message(99),
        ];
        foreach (var message in fromMaster)
            _sync.ReceiveFromMaster(message);
        Assert.Equal(
            [
                "SendToMaster([0, -])",
                "HandleCheck()",
                "HandleStart()",
                "HandleStart()",
                "RequestFrameSync(0)",
                "HandleFrame(4, [1])",
                "HandleError(lost)",
                "HandleError()",
            ],
            Seen()
        );

        Client(_anna, 14, new object?[] { (byte)10, -77 });
        Client(_anna, 14, new object?[] { 10L << 40, 1 });
        Client(_anna, 14, new object?[] { 10 });
        Client(_bert, 4, new object?[] { 1, "go" });
        _sync.OnPlayerLeave(_anna, 3);
        _sync.OnPlayerLeave(_anna, 4);
        Assert.Equal(
            [
                "HandleHash(anna, 10, -77)",
                "HandleAction(bert, [1, go])",
                "OnPlayerDisconnect(anna)",
                "OnPlayerLeave(anna)",
            ],
            Seen()
        );

        foreach (byte[] frame in new byte[][] { [0x90], [0x05], [0x92, 0x01], [], [0xC0] })
            _sync.ReceiveFrame(new(7, frame));
        Assert.Equal(["HandleFrame(7, [])"], Seen());
        Errors.Expect("frame 7 is damaged");
    }

    private static object?[] Message(object type, object? payload = null) => [type, payload];

    private void Client(GamePlayer player, int type, object? payload = null) =>
        _sync.ReceiveFromClient(player, Message(type, payload));

    private void Run(int updates, float seconds)
    {
        for (var i = 0; i < updates; i++)
            _sync.OnUpdate(seconds);
    }

    private List<string> Seen()
    {
        var seen = _seen.ToList();
        _seen.Clear();
        return seen;
    }
}
