/*
 * Drives a ConnectDefine channel through a real Namespace, with the test class itself as the
 * protocol beneath it. What the namespace sends is collected in _sent, and the test answers with
 * packets that Receive hands back, matched to a request by id. The constructor leaves the channel
 * connected, so _sent already holds the connect packet when a test body starts. Answers arrive in
 * _answer through Keep and log lines in _page. Replies are checked without pumping, while events
 * wait for _mainThread.Pump.
 */
namespace Hexmarch.Tests;

using Kiv;
using Kiv.Halvex;
using Kiv.Halvex.Network;
using project.core.define;

/// <summary>The request channel over a real namespace, whose server the test plays.</summary>
public sealed class ChannelTests : RecordTest, DravinProtocol
{
    private const byte Key = 7;

    private readonly ConnectDefine _channel = new();
    private readonly MainThread _mainThread = new();
    private readonly PageLog _page = new();
    private readonly List<NsData> _sent = [];
    private readonly List<bool> _connects = [];
    private readonly Namespace _namespace;
    private Json _answer = Json.Missing;

    /// <summary>
    /// The order matters: Init runs while the main thread's synchronization context is installed,
    /// and the former context is put back straight after it. Connect then sends its packet, which
    /// the last line answers as the server.
    /// </summary>
    public ChannelTests()
    {
        _namespace = new(this, [9]);
        var before = SynchronizationContext.Current;
        _mainThread.Install();
        _channel.Init(_namespace);
        SynchronizationContext.SetSynchronizationContext(before);
        ConnectDefine.Connect(_channel, _page, _connects.Add);
        Receive(DataType.Connect);
    }

    private Json LastRequest => StringTools.ToArray((object?[])_sent[^1].data!);

    [Fact]
    public void ARequestIsAnsweredWithARecordAndLogged()
    {
        // The null argument is dropped and the number becomes text, so [5, null, "x"] is logged as
        // ["5","x"]. Of the reply, just the first element, [3, 1], is read as the record.
        _channel.Request(Key, [5, null, "x"], SortListInfo.fields, Keep);
        Reply("[[3, 1], 'ignored']");

        AssertJson("{'id': 3, 'sort': 1}", _answer);
        Assert.Equal(["""DATA Send->7 ["5","x"]""", """DATA Receive<-7 {"id":3,"sort":1}"""], _page.Lines);
    }

    [Fact]
    public void ScalarsAndCellsAreConverted()
    {
        var answers = new List<object>();

        _channel.Request(Key, null, (int number) => answers.Add(number));
        Reply("['12']");
        _channel.Request(Key, null, (bool flag) => answers.Add(flag));
        Reply("[0]");
        _channel.Request(Key, null, (Vector2Int cell) => answers.Add(cell));
        // JSON has no byte arrays, so this reply is built without Raw. 129 comes out as -1, not as
        // the -127 of a plain signed cast.
        Receive(DataType.Ack, _sent[^1].id, new object[] { new byte[] { 3, 129 } });

        Assert.Equal([12, false, new Vector2Int(3, -1)], answers);
    }

    [Fact]
    public void KeysAreAnsweredWithTheirRows()
    {
        Define.SetRefererData("things", Tree("{'1': {'name': 'one'}, '2': {'name': 'two'}}"));

        _channel.Request(Key, null, "things", Keep);
        Reply("[2]");
        AssertJson("{'name': 'two'}", _answer);

        _channel.RequestList(Key, null, "things", rows => Json.List(rows.Reverse()), Keep);
        Reply("[[1, 2]]");
        AssertJson("[{'name': 'two'}, {'name': 'one'}]", _answer);
    }

    [Fact]
    public void ADamagedRecordEndsItsOwnReplyButNotAList()
    {
        _channel.Request(Key, null, SortListInfo.fields, Keep);
        Reply("[['damaged']]");
        Assert.True(_answer.IsMissing);
        Errors.Expect("id: cannot read String");

        // In a list the damaged record is left out and reported by its position, counted from one.
        // Records 1 and 3 survive, and the short [3] gets a null sort.
        _channel.RequestList(Key, null, SortListInfo.fields, Keep);
        Reply("[[[1, 1], ['damaged'], [3]]]");
        AssertJson("[{'id': 1, 'sort': 1}, {'id': 3, 'sort': null}]", _answer);
        Errors.Expect("reply 7: record 2 is damaged");
    }

    /// <summary>
    /// An acknowledgement whose first element is null or absent counts as a failure too: the
    /// handler gets an empty text, while the log says Empty.
    /// </summary>
    [Theory]
    [InlineData(DataType.Error, "'refused'", "refused", "DATA Error<-7 refused")]
    [InlineData(DataType.Ack, "[null]", "", "DATA Error<-7 Empty")]
    [InlineData(DataType.Ack, "[]", "", "DATA Error<-7 Empty")]
    public void AFailureIsShownAndTheCallbackIsNotCalled(DataType type, string data, string shown, string logged)
    {
        var messages = new List<string>();
        ConnectManager.OnError = messages.Add;

        _channel.Request(Key, null, SortListInfo.fields, Keep);
        Receive(type, _sent[^1].id, Raw(data));
        // OnError is static, so it is cleared before the assertions, where a failure would
        // otherwise leave it set for later tests.
        ConnectManager.OnError = null;

        Assert.True(_answer.IsMissing);
        Assert.Equal([shown], messages);
        Assert.Equal(logged, _page.Lines[^1]);
    }

    [Fact]
    public void AMockIsAnsweredAtOnceWithoutTheServer()
    {
        _sent.Clear();

        _channel.RequestList(Key, null, SortListInfo.fields, Keep, mock: true);
        Assert.Equal(20, _answer.Count);
        _channel.Request(Key, null, SortListInfo.fields, Keep, mock: true, mockData: [4, 2]);
        AssertJson("{'id': 4, 'sort': 2}", _answer);

        Assert.Empty(_sent);
        Assert.All(_page.Lines, line => Assert.StartsWith("DATA Mock<-7", line));
    }

    [Fact]
    public void ACachedListAsksOnlyForWhatChanged()
    {
        using var folder = new DataFolder();

        // With nothing cached, the request carries time 0 after the key. The second reply holds
        // just the changes, merged by id: 1 keeps 10, 2 goes from 20 to 21, and 3 is added.
        _channel.Cache(Key, "id", null, SortListInfo.fields, Keep);
        AssertJson("['7', '0']", LastRequest);
        Reply("[[[1, 10], [2, 20]]]");

        _channel.Cache(Key, "id", null, SortListInfo.fields, Keep);
        Assert.True(LastRequest[1].Int > 0, "the time of the first answer is sent");
        Reply("[[[2, 21], [3, 30]]]");

        Assert.Equal([10, 21, 30], _answer.Select(entry => entry["sort"].Int));
    }

    [Fact]
    public void EventsReachTheLatestHandlerOnTheMainThreadUntilItIsCleared()
    {
        _channel.OnEvent(Key, () => Assert.Fail("this handler was replaced"));
        _channel.OnEvent(Key, SortListInfo.fields, Keep);

        Receive(DataType.Event, data: Raw("[7, [1, 2]]"));
        Receive(DataType.Event, data: Raw("[8, 'nobody listens']"));
        Assert.True(_answer.IsMissing);
        _mainThread.Pump();
        AssertJson("{'id': 1, 'sort': 2}", _answer);

        // This event is received before Clear but pumped after it, so it must find no handler: the
        // id stays 1 instead of becoming 3.
        Receive(DataType.Event, data: Raw("[7, [3, 4]]"));
        ConnectDefine.Clear(_channel);
        _mainThread.Pump();
        Assert.Equal(1, _answer["id"].Int);
        Assert.True(_namespace.IsConnected);
    }

    [Fact]
    public void ConnectingTwiceSucceedsAtOnceAndAFailedReconnectIsReported()
    {
        ConnectDefine.Connect(_channel, _page, _connects.Add);
        Assert.Single(_sent);

        _namespace.Reconnect();
        Receive(DataType.Error, data: "gone");

        Assert.Equal([true, true, false], _connects);
    }

    [Fact]
    public void ARequestThatIsRefusedAfterAnOutageDoesNotEndTheReconnect()
    {
        _channel.Request(Key, null, SortListInfo.fields, Keep);
        var request = _sent[^1].id;
        _namespace.Reconnect();
        // The error carries the request's id, not the 0 used for the connection, so it ends the
        // request alone and leaves the reconnect waiting for the Connect packet.
        Receive(DataType.Error, request, "no connect");
        Receive(DataType.Connect);
        Assert.Equal("DATA Error<-7 no connect", _page.Lines[^1]);

        // The next outage finds the namespace connected, and connects it again.
        _sent.Clear();
        _namespace.Reconnect();
        Assert.Equal(DataType.Connect, Assert.Single(_sent).type);
        Assert.DoesNotContain(false, _connects);
    }

    void DravinProtocol.Packet(NsData data, Namespace ns, bool force) => _sent.Add(data);

    void DravinProtocol.AddNamespace(Namespace ns) { }

    void DravinProtocol.AuthSuccess() { }

    long DravinProtocol.GetTimeout() => long.MaxValue;

    long DravinProtocol.GetLocalTimestamp() => 0;

    private void Keep(Json answer) => _answer = answer;

    /// <summary>
    /// Answers the newest packet, so it has to be called before another request goes out.
    /// </summary>
    private void Reply(string result) => Receive(DataType.Ack, _sent[^1].id, Raw(result));

    private void Receive(DataType type, int id = 0, object? data = null)
    {
        var packet = new NsData
        {
            type = type,
            id = id,
            data = data,
        };
        // DispatchSync gets the packet just when DispatchAsync returns false, so one packet is not
        // handed to both.
        if (!_namespace.DispatchAsync(packet))
            _namespace.DispatchSync(packet);
    }
}
