/*
 * Plays one side of a ranked duel without a screen, through lines that can be broken on purpose.
 * The constructor signs in a new guest and queues; after that the owner drives everything by
 * calling Step, which mends lines, pumps the peer, enters a found match and advances the battle.
 * Trouble either drops the whole game or disturbs both lines for some seconds. After a dropped
 * game, Step calls Return until the player is back in the match kept in _match. The outcome is
 * read from Page, which receives the callbacks of the battle.
 */
namespace Hexmarch.Tests;

using System.Reflection;
using System.Text;
using global::Game;
using Hexmarch.Servers;

/// <summary>A player of a ranked duel over real sockets, who does what the battle's page does.</summary>
internal sealed class DuelPlayer : IDisposable
{
    private readonly RestlessServer _server;
    private readonly TimeProvider _time;
    private readonly Line _web,
        _tcp;
    private readonly string _id,
        _token;
    /// <summary>
    /// When the broken lines are to be mended; default means that they are not broken.
    /// </summary>
    private DateTimeOffset _mendAt;
    private Peer _peer;
    private RoomClient? _battle;
    private Page _page = null!;

    /// <summary>What the queue has found.</summary>
    private (string RoomId, byte[] Record)? _match;
    /// <summary>
    /// True from the loss of the game until Return has brought the player back.
    /// </summary>
    private bool _isLeft;

    public DuelPlayer(RestlessServer server, TimeProvider time)
    {
        _server = server;
        _time = time;
        // Both lines bear the same address, as they belong to one player.
        var address = Line.NewAddress();
        _web = new(server.Server.EndPoint.Port) { Address = address };
        _tcp = new(server.Server.Centre.TcpPort!.Value) { Address = address };
        _id = server.Server.Accounts.SignInGuest(Guid.NewGuid().ToString()).Id;
        _token = server.Server.Tokens.Issue(TokenKind.Centre, _id);
        _peer = StartGame();
        _peer.Proxy.Join();
        _peer.Queue(mapId: "1", Encoding.UTF8.GetBytes("""{"characterId":1}"""));
    }

    /// <summary>
    /// Turns true when Step has entered the match, not as soon as the peer hears of it. Result and
    /// Error can be read from then on, since there is no page before.
    /// </summary>
    public bool IsMatched => _match is not null;
    public bool IsRefused => _peer.Heard.Any(line => line.StartsWith("no match", StringComparison.Ordinal));
    public int Frame => _battle?.Frame ?? 0;
    public string? Result => _page.Result;
    public string? Error => _page.Error;
    public bool HasEnded => Result is not null || Error is not null;

    public void Dispose()
    {
        _peer.Dispose();
        _web.Dispose();
        _tcp.Dispose();
    }

    /// <summary>
    /// Needs a battle, so it cannot be called before the match or between the loss of a game and
    /// the return.
    /// </summary>
    public void GiveUp() =>
        _battle!.Core.HandleAction([_battle.Side.id, (byte)GameAction.GiveUp, Array.Empty<object?>()], null);

    /// <summary>The game dies, or the line breaks for a while.</summary>
    public void Trouble(Random random)
    {
        // One trouble at a time: nothing new happens while the lines are broken or the player is
        // away.
        if (_mendAt > _time.GetUtcNow() || _isLeft)
            return;
        var kind = random.Next(3);
        if (kind == 0)
        {
            // The peer is abandoned and replaced, but _match stays, because Return needs the room
            // and its record.
            _peer.Centre.Abandon();
            _peer = StartGame();
            _battle = null;
            _isLeft = true;
            return;
        }
        // The upper bound is exclusive, so the break lasts 1 to 19 seconds.
        _mendAt = _time.GetUtcNow() + TimeSpan.FromSeconds(random.Next(1, 20));
        foreach (var line in (Line[])[_web, _tcp])
        {
            if (kind == 1)
                line.Cut();
            else
                line.Swallow();
        }
    }

    public void Step(float seconds)
    {
        if (_mendAt != default && _time.GetUtcNow() > _mendAt)
        {
            foreach (var line in (Line[])[_web, _tcp])
            {
                // A line that only swallowed still holds its old connections. Cutting it first
                // ends them, so both kinds of trouble end with new connections.
                line.Cut();
                line.Mend();
            }
            _mendAt = default;
        }
        _peer.Pump();
        if (_isLeft)
            Return();
        else if (_peer.Match is { RoomData: { } record } match && _battle is null)
            Enter((match.RoomId, record), isRunning: false);
        _battle?.Update(seconds);
    }

    private Peer StartGame()
    {
        var peer = new Peer(_id, _token, _web.Port) { GrantedPort = _tcp.Port, Time = _time };
        peer.Rooms.BindRoomRuntimeListener(null);
        peer.Proxy.LocalTimestamp = peer.Now;
        return peer;
    }

    /// <summary>The new start offers the way back.</summary>
    private void Return()
    {
        // Called in each Step while the player is away, and gets one stage further when it can: it
        // waits for the lines and the server, then joins if the server knows of a left match, then
        // waits to be authenticated.
        if (_mendAt != default || _server.StandsStill)
            return;
        if (!_peer.Centre.IsStarting && _server.Server.Centre.FindLeftMatch(_id) is not null)
            _peer.Proxy.Join();
        if (!_peer.IsAuthenticated)
            return;
        _isLeft = false;
        // The order matters: the room is set, Enter builds the battle on it, and only then does
        // Rejoin ask for the way back in.
        _peer.Rooms.ReturnTo(new(2, "1", null) { identity = _match!.Value.RoomId }, _id);
        Enter(_match.Value, isRunning: true);
        _peer.Rooms.Rejoin();
    }

    private void Enter((string RoomId, byte[] Record) match, bool isRunning)
    {
        _match = match;
        _battle = new(match.RoomId, _id, match.Record, _peer.Rooms);
        var callback = DispatchProxy.Create<PlayGameCoreCallback, Page>();
        // The created object implements the callback interface and derives from Page, which the
        // compiler cannot know, hence the cast through object. For the same reason Page must not
        // be sealed.
        _page = (Page)(object)callback;
        _battle.Core.SetCallback(callback);
        _battle.Ready(isRunning);
    }

    /// <summary>What the player reads.</summary>
    public class Page : DispatchProxy
    {
        public string? Result { get; private set; }
        public string? Error { get; private set; }

        protected override object? Invoke(MethodInfo? method, object?[]? arguments)
        {
            if (method!.Name == nameof(PlayGameCoreCallback.OnSettlement))
            {
                var seats = (arguments![0] as Json)!["playerList"];
                // One "rank:trophy" pair for each seat in the order of playerList, such as "1:10
                // 2:0", so the results of two players can be compared as text.
                Result = string.Join(' ', seats.Select(seat => $"{seat["detail"]["rank"]}:{seat["detail"]["trophy"]}"));
            }
            else if (method.Name == nameof(PlayGameCoreCallback.OnSyncError))
            {
                Error = $"{arguments![0]}";
            }
            return null;
        }
    }
}
