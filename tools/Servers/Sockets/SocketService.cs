namespace Hexmarch.Servers;

using System.Buffers.Binary;
using Kiv.Halvex.Network;
using Microsoft.AspNetCore.Http;

/// <summary>
/// What the centre and the game server share: links, sessions and their timeouts. Everything a derived service does
/// runs under one lock, one frame or tick at a time. Bad input is an <see cref="InvalidDataException"/> and drops its
/// frame.
/// </summary>
public abstract partial class SocketService<TSession> : IDisposable
    where TSession : Session, new()
{
    private const int MostMissedPings = 6;

    private static readonly TimeSpan TickInterval = TimeSpan.FromMilliseconds(100);

    private readonly Lock _lock = new();

    /// <summary>
    /// One at a time: two would compete for the lock, which a flood takes again and again while somebody else waits for it.
    /// </summary>
    private readonly Turns _turns;
    private readonly Turns _databaseTurns;
    private readonly Allowances _spent;
    private readonly Dictionary<string, TSession> _sessions = [];
    private readonly HashSet<Link> _links = [];
    private readonly TimeProvider _calendar;
    private readonly ITimer _timer;
    private bool _isDisposed,
        _isTicking;
    private string _lastWarning = "";

    /// <summary>To all clients. Like all sending, it is counted under the lock.</summary>
    private long _framesSent;

    protected SocketService(DevelopmentServer server)
    {
        var options = server.Options;
        _turns = new(atOnce: 1, restTime: options.Time);
        _databaseTurns = server.Turns;
        _spent = server.Spent;
        _calendar = options.Time;
        Options = options with { Time = new RunningTime(options.Time) };
        _timer = options.Time.CreateTimer(_ => _ = TickAlone(), null, TickInterval, TickInterval);
    }

    public int SessionCount
    {
        get
        {
            lock (_lock)
                return _sessions.Count;
        }
    }

    /// <summary>Their clock stands still while the server does.</summary>
    protected ServerOptions Options { get; }
    protected DateTimeOffset Now => Options.Time.GetUtcNow();
    protected IEnumerable<TSession> Sessions => _sessions.Values;

    /// <summary>The body of a pong.</summary>
    protected byte[] Clock
    {
        get
        {
            var bytes = new byte[sizeof(long)];
            BinaryPrimitives.WriteInt64LittleEndian(bytes, _calendar.GetUtcNow().ToUnixTimeMilliseconds());
            return bytes;
        }
    }

    public async Task ServeWebSocket(HttpContext context)
    {
        if (!context.WebSockets.IsWebSocketRequest)
        {
            context.Response.StatusCode = StatusCodes.Status400BadRequest;
            return;
        }
        var accepting = await _turns.Take(context, () => context.WebSockets.AcceptWebSocketAsync());
        using var socket = await accepting;
        var keepsLinks = context.Request.Headers.ContainsKey(WebSocketAgent.KeepLinksHeader);
        await Serve(
            new WebSocketLink(socket, context.Request.Host.Host)
            {
                Address = $"{context.Connection.RemoteIpAddress}",
                KeepsLinks = keepsLinks,
            }
        );
    }

    public async Task Serve(Link link)
    {
        link.LastHeard = Now;
        link.OnSend = () => _framesSent++;
        lock (_lock)
        {
            if (_isDisposed)
                return;
            _links.Add(link);
        }
        try
        {
            await new LinkReader(this, link).ReadAll();
        }
        finally
        {
            // The client's next link may get much that is said again, and one program can lose many links at once.
            await _turns.Take(link.Address, () => Locked(() => Drop(link)));
        }
    }

    public virtual void Dispose()
    {
        _timer.Dispose();
        lock (_lock)
        {
            _isDisposed = true;
            foreach (var link in _links)
                link.Close();
        }
    }

    /// <summary>Whether the client's frames of this code have a length and a body.</summary>
    protected abstract bool HasBody(int code);

    protected abstract void Receive(Link link, Frame frame);

    /// <summary>Whether the client may send as much as it likes.</summary>
    protected virtual bool IsTrusted(Link link) => false;

    /// <summary>Whether the client's next frames are read while its questions still wait for the database.</summary>
    protected virtual bool ReadsOn(Link link) => false;

    /// <summary>Gets all that end at the same moment, since everybody waits for what is done for each.</summary>
    protected abstract void OnEnded(IReadOnlyCollection<TSession> sessions);

    /// <summary>
    /// What was sent on the session's carrier since it was last heard may be lost. It may have another carrier already.
    /// </summary>
    protected virtual void OnCarrierLost(TSession session, Link lost) { }

    protected virtual void OnTick() { }

    protected virtual TimeSpan LifeWithoutLink(TSession session) => Options.Sockets.SessionWithoutLink;

    /// <summary>Gives the link the session of that id, or a new one, and tells the client which.</summary>
    protected TSession Open(Link link, string knownId, int openCode, int reopenCode)
    {
        if (link.Session is not null)
            throw new InvalidDataException("a link is opened twice");
        var isKnown = _sessions.TryGetValue(knownId, out var session);
        session ??= new();
        _sessions[session.Id] = session;
        // Unless it says otherwise, a client that opens a new WebSocket has lost all its links, whether we have noticed
        // or not.
        foreach (var old in session.Links.Where(old => IsReplacedBy(old, link)).ToList())
            Drop(old);
        link.Session = session;
        session.Links.Add(link);
        link.Send(new Frame(isKnown ? reopenCode : openCode, session.Id));
        session.CarryOn(session.Carrier ?? link);
        return session;
    }

    /// <summary>
    /// A client pings on all its links. One that stays silent meanwhile swallows what we send, so it is given up after six.
    /// </summary>
    protected void CountPing(Link link)
    {
        foreach (var other in link.Session?.Links.Where(other => other != link).ToList() ?? [])
        {
            if (++other.MissedPings > MostMissedPings)
                Drop(other);
        }
    }

    protected static TSession SessionOf(Link link) =>
        link.Session as TSession ?? throw new InvalidDataException("a frame came before the open");

    /// <summary>The carrier goes last. Else the next link would be told once more what may be lost, and end too.</summary>
    protected void DropLinks(TSession session) =>
        session.Links.OrderBy(link => link == session.Carrier).ToList().ForEach(Drop);

    protected void End(params IReadOnlyCollection<TSession> sessions)
    {
        foreach (var session in sessions)
        {
            _sessions.Remove(session.Id);
            DropLinks(session);
        }
        if (sessions.Count > 0)
            OnEnded(sessions);
    }

    /// <summary>
    /// Asks the database in the client's turn and without the lock, since matches must not wait for it. The answer is used under the
    /// lock again, unless the client has gone.
    /// </summary>
    protected void Ask<T>(TSession session, Func<T> question, Action<T> use) =>
        session.Questions.Enqueue(() =>
        {
            var answer = question();
            return () =>
            {
                if (_sessions.ContainsKey(session.Id))
                    use(answer);
            };
        });

    /// <summary>Does it while no client is served.</summary>
    public void Locked(Action work)
    {
        lock (_lock)
        {
            if (!_isDisposed)
                Guarded(work);
        }
    }

    protected void Guarded(Action work)
    {
        try
        {
            work();
        }
        catch (InvalidDataException error)
        {
            // After an outage a client may send hundreds of frames that nobody wants any more.
            if (error.Message != _lastWarning)
                PlatformLog.Warning($"[Servers] {GetType().Name} drops a frame: {error.Message}");
            _lastWarning = error.Message;
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, $"[Servers] {GetType().Name} failed");
        }
    }

    private void HandleFrame(Link link, Frame frame)
    {
        if (!_links.Contains(link))
            return;
        link.LastHeard = Now;
        link.MissedPings = 0;
        Receive(link, frame);
    }

    private void Drop(Link link)
    {
        link.Close();
        if (!_links.Remove(link) || link.Session is not TSession session)
            return;
        session.Links.Remove(link);
        if (session.Carrier != link)
            return;
        session.CarryOn(session.Links.FirstOrDefault());
        session.AwaySince = Now;
        OnCarrierLost(session, link);
    }

    private static bool IsReplacedBy(Link old, Link link) =>
        link is WebSocketLink { KeepsLinks: false } || old.GetType() == link.GetType();

    /// <summary>
    /// The game server's tick may wait for the database. Each tick that falls due meanwhile would keep a thread waiting too, until
    /// none was left for the matches. It has a turn like any frame, so after a long one the frames get theirs first.
    /// </summary>
    private async Task TickAlone()
    {
        if (Interlocked.Exchange(ref _isTicking, true))
            return;
        await _turns.Take(nameof(Tick), () => Locked(Tick));
        Volatile.Write(ref _isTicking, false);
    }

    private void Tick()
    {
        // One of each address, like everything that its clients do.
        var silent = _links.Where(link => Now - link.LastHeard > Options.Sockets.SilentLink);
        foreach (var link in silent.DistinctBy(link => link.Address).ToList())
            Drop(link);
        // Whoever asks for much and reads nothing would fill the memory, with a link or without. A link without a session is sent nothing.
        var tooMuch = Sessions.Sum(session => session.Unread) - Options.Sockets.UnreadBytes;
        var largest = Sessions.LargestOfTheLargestUsers(session => session.Address, session => session.Unread, tooMuch);
        // A client that loses its links can come back for what else is kept for it.
        var absent = largest.FindAll(session => session.Links.Count == 0);
        largest.ForEach(DropLinks);
        End(absent);
        // Everybody waits for what is done for each, and a ranked match whose players are away takes as much memory as any. So an address
        // that has too many players loses those who have been away for longest.
        var tooMany = Sessions
            .GroupBy(session => session.Address)
            .SelectMany(own =>
                own.Where(session => session.Carrier is null)
                    .OrderByDescending(session => session.AwaySince)
                    .Skip(Options.Sockets.PlayersOfAnAddress - own.Count(session => session.Carrier is not null))
            );
        End([.. Sessions.Where(HasExpired).Union(tooMany)]);
        OnTick();
    }

    private bool HasExpired(TSession session) =>
        session.Carrier is null && Now - session.AwaySince > LifeWithoutLink(session);
}
