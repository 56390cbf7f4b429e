/*
 * Tests the rounds of SyncActionService from both sides, as the master who checks the members and
 * as a member who answers. Recorders write the calls the service makes into _heard, one line each,
 * so order and arguments are compared as text. The constructor clears the lines that opening the
 * service leaves. Time passes through Wait, which runs ten frames for a second and calls OnUpdate
 * after each.
 */
namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using Kiv;
using Kiv.Halvex.Core;
using Kiv.Halvex.Network;
using MessageType = Kiv.SyncActionService.MessageType;

public sealed class SyncActionTests : ShellTest
{
    private readonly ConcurrentQueue<string> _heard = [];
    private readonly SyncActionService _service = new();

    public SyncActionTests()
    {
        _service.OnInit();
        _service.Open(Recorder.Of<RoomRuntimeAction>(_heard));
        _heard.Clear();
    }

    [Fact]
    public void TheMasterChecksOnceASecondAndEveryRoundHasItsFifteenSeconds()
    {
        _service.master = true;
        _service.Ready(Recorder.Of<SyncActionService.Task>(_heard));
        _service.Connect(7);
        // Two seconds bring two checks.
        Wait(seconds: 2);
        _service.ReceiveFromClient(new(false, "ben"), Message(MessageType.Check));
        // A second answer from the same member must not report him ready again.
        _service.ReceiveFromClient(new(false, "ben"), Message(MessageType.Check));
        _service.ConnectAll();
        _service.Send(MessageType.Action, 1);
        // This is longer than a round's limit, yet no timeout follows, since the members are
        // connected.
        Wait(seconds: 20);
        Assert.Equal(["BroadcastRoom [0 7]", "BroadcastRoom [0 7]", "HandleReady ben"], _heard);

        // The new round counts from here, not from the 22 seconds before: nothing happens after 14
        // seconds, and one timeout has come after 18.
        _service.Connect(8);
        Wait(seconds: 14);
        Assert.DoesNotContain("ConnectTimeOut", _heard);
        Wait(seconds: 4);
        Assert.Equal("ConnectTimeOut", _heard.Last());
        Assert.Single(_heard, "ConnectTimeOut");
    }

    [Fact]
    public void AMemberAnswersOnlyOnceItIsReadyAndTakesOnlyWhatIsMeantForMembers()
    {
        // Before Ready, neither a check nor a broadcast leads to a call.
        _service.ReceiveFromMaster(Message(MessageType.Check, 7));
        _service.Broadcast(MessageType.Start, null);
        Assert.Empty(_heard);

        _service.Ready(Recorder.Of<SyncActionService.Task>(_heard));
        _service.ReceiveFromMaster(Message(MessageType.Check, 7));
        // An action sent as a message leaves no line; the one below, which comes as a frame, does.
        _service.ReceiveFromMaster(Message(MessageType.Action, 1));
        _service.ReceiveFrame(new FrameData(4, Wire.Encode<object[]>(["march"])));
        _service.ReceiveFromMaster(Message(MessageType.End, "won"));
        Assert.Throws<InvalidDataException>(() => _service.ReceiveFromMaster("start"));
        _service.OnDestroy();
        string[] calls =
        [
            "SendToMaster [0 nil]",
            "HandleCheck 7",
            "HandleFrame 4 [march]",
            "HandleEnd won",
            "BindRoomRuntimeListener nil",
        ];
        Assert.Equal(calls, _heard);
    }

    /// <summary>
    /// The type goes out as a number before the payload, as in the line "[0 7]".
    /// </summary>
    private static object?[] Message(MessageType type, object? payload = null) => [(int)type, payload];

    private void Wait(int seconds)
    {
        for (var frame = 0; frame < seconds * 10; frame++)
        {
            Run();
            _service.OnUpdate();
        }
    }
}
