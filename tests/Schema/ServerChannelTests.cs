/*
 * Runs a real client and request channel against a development server and checks both the records
 * and the page's log. Connect opens the socket, then sets up the channel on it. Nothing moves on
 * the client by itself: each wait goes through PumpUntil, which drives the socket until a
 * condition holds.
 */
namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv;
using Kiv.Halvex.Network;
using project.core.define;

/// <summary>The request channel against the development game server, over a WebSocket on this machine.</summary>
public sealed class ServerChannelTests : RecordTest
{
    private const byte GuestLogin = 5;
    private const byte ListPlatforms = 13;

    private readonly Dravin _client = new();
    private readonly ConnectDefine _channel = new();
    private readonly PageLog _page = new();

    [Fact]
    public void ARequestIsRefusedBeforeTheLoginAndAnsweredAfterIt()
    {
        using var folder = new DataFolder();
        using var server = DevelopmentServer.Start(new(folder.At("servers")));
        var platforms = Json.Missing;
        try
        {
            Connect(server);

            _channel.Request(ListPlatforms, null, BaseInfo.fields, record => platforms = record);
            // The log is the sign that the refusal has arrived: its second line is the error. The
            // callback has not delivered a record by then.
            PumpUntil(() => _page.Lines.Length == 2);
            Assert.True(platforms.IsMissing);
            Assert.Equal($"DATA Error<-13 {Refusal.AuthError().Message}", _page.Lines[^1]);

            // The login is not waited for. It goes out before the request on the same connection.
            _channel.Emit(GuestLogin, null);
            _channel.Request(ListPlatforms, null, BaseInfo.fields, record => platforms = record);
            PumpUntil(() => platforms.Exists);
        }
        finally
        {
            // Closes the client while the server still runs, since the server is disposed only
            // when the method ends.
            _client.Close();
        }

        AssertJson("{'key': 'guest', 'label': null, 'value': null}", platforms);
        // The first two lines belong to the refused request, so the comparison starts after them.
        Assert.Equal(["DATA Send->5 []", "DATA Send->13 []", $"DATA Receive<-13 {platforms}"], _page.Lines[2..]);
    }

    private void Connect(DevelopmentServer server)
    {
        // On a busy machine the server may take longer than the client waits for it.
        _client.LocalTimestamp = () => 0;
        _client.SetApp("test", "1", "");
        _client.Connect($"ws://{server.Address}");
        PumpUntil(() => _client.IsConnected);

        // The main thread's context is needed only while the channel is set up. The test's own is
        // put back, so that later continuations do not wait for a thread nobody runs.
        var before = SynchronizationContext.Current;
        new MainThread().Install();
        _channel.Init(_client.Root());
        SynchronizationContext.SetSynchronizationContext(before);

        var connected = false;
        ConnectDefine.Connect(_channel, _page, success => connected = success);
        PumpUntil(() => connected);
    }

    private void PumpUntil(Func<bool> done)
    {
        // Each round refreshes the client, sends what is queued and reads what has come before it
        // asks again. After a minute the test fails and shows the log.
        var happened = SpinWait.SpinUntil(
            () =>
            {
                _client.Refresh();
                _client.WriteQueue(10);
                _client.ReadQueue(10);
                return done();
            },
            TimeSpan.FromMinutes(1)
        );
        Assert.True(happened, $"the server did not answer; the log holds: {string.Join("; ", _page.Lines)}");
    }
}
