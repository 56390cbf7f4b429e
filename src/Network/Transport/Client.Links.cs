namespace Kiv.Halvex.Network;

using System.Net;
using System.Net.Sockets;

public abstract partial class Client
{
    private const string SameHost = "default";

    /// <summary>
    /// The links that are opening or open, at most one of a kind. They are known by object, not by kind: a replaced
    /// link reports its end late, and that must not concern the new one.
    /// </summary>
    private readonly Dictionary<ProtocolConn, Link> _links = [];

    /// <summary>Kinds of link that the server was asked for and that are not open yet.</summary>
    private readonly HashSet<ProtocolType> _requested = [];
    private volatile Link[] _open = [];

    /// <summary>The base address of the WebSocket, which reconnecting opens again.</summary>
    protected string mWebSocket = "";
    protected IPEndPoint? mTcp,
        mUdp;

    protected abstract string webSocketPath { get; }

    /// <summary>The open links in the order of their kinds.</summary>
    protected ReadOnlySpan<Link> allowConn => _open;

    /// <summary>Opens the WebSocket; true when an opening began.</summary>
    /// <param name="isExtra">It opens beside another link, or not at all when that is lost meanwhile.</param>
    public bool WebSocket(string url, bool isExtra = false)
    {
        mWebSocket = url;
        ProtocolConn agent;
        try
        {
            var target = new Uri(url + webSocketPath);
            var zone = Custom?.GetAddress(target);
            if (zone is null)
                LogTools.Info("[ SOCKET ] websocket {0} {1}:{2} {3}", [url, target.Host, target.Port, target]);
            else
                LogTools.Info("[ SOCKET ] websocket origin={0} -> zone={1}", [target, zone]);
            agent = Stack.OpenWebSocket(target, zone, isExtra);
        }
        catch (Exception error) when (error is UriFormatException or ArgumentException)
        {
            LogTools.Error("[ SOCKET ] {0}: Connect error {1}", [ProtocolType.Safe, error.Message]);
            Loss loss;
            lock (_lock)
                loss = AfterLoss();
            Report(loss);
            return false;
        }
        return Accept(ProtocolType.Safe, agent, isExtra);
    }

    protected bool Tcp(string host, int port)
    {
        if (Resolve(host, port) is not { } point)
            return false;
        mTcp = point;
        return Accept(ProtocolType.Default, Stack.OpenTcp(point));
    }

    protected bool Udp(string host, int port)
    {
        if (Resolve(host, port) is not { } point)
            return false;
        mUdp = point;
        return Accept(ProtocolType.Speed, new UdpSocket(point, Stack));
    }

    /// <summary>
    /// Adopts and opens a link in place of the open one of its kind. False while another of its kind is opening, and for an
    /// extra one when the links that it was to join are gone.
    /// </summary>
    protected bool Accept(ProtocolType protocolType, ProtocolConn conn, bool isExtra = false)
    {
        var link = new Link(protocolType, conn, OnSent) { IsExtra = isExtra };
        Link? former;
        lock (_lock)
        {
            former = Find(protocolType);
            if (former is { IsOpen: false } || (isExtra && _state != ConnectionState.Connected))
                return false;
            if (former is not null)
                Forget(former.Conn);
            _links[conn] = link;
        }
        former?.Conn.Close();
        LogTools.Info("[ SOCKET ] accept conn: {0}", [protocolType]);
        new FrameCutter(conn)
        {
            Cap = static () => FrameFormat.ClientCap,
            HasBody = code => NeedReadContinue(protocolType, code),
            Received = length => InData?.Invoke(length),
            Deliver = message => OnFrame(link, message),
            Fail = error => OnError(link, "Accept Error", error),
        }.Attach();
        conn.Connect(() => OnOpen(link), () => OnClose(link), error => OnError(link, "Connect error", error));
        return true;
    }

    protected void Write(MessageWriter message, ProtocolType protocolType, ProtocolConn conn)
    {
        foreach (var link in allowConn)
        {
            if (link.Conn != conn)
                continue;
            if (!conn.Connected)
            {
                LogTools.Error(
                    "[ CLIENT ] Write failed: conn.Connected=false, type={0}, state={1}, allowConn={2}",
                    [protocolType, State, allowConn.Length]
                );
            }

            link.Queue.Add(message);
            return;
        }
        LogTools.Error("send write queue is empty:" + protocolType);
        message.Close();
    }

    /// <summary>Notes that a kind of link is asked for; false when it was asked for before.</summary>
    protected bool Request(ProtocolType protocolType)
    {
        lock (_lock)
            return _requested.Add(protocolType);
    }

    /// <summary>
    /// Closes one link with its queue. The connection goes on as long as another confirmed link is open.
    /// </summary>
    protected void Drop(ProtocolConn conn)
    {
        var loss = new Loss();
        lock (_lock)
        {
            if (Forget(conn))
                loss = AfterLoss();
        }
        conn.Close();
        Report(loss);
    }

    /// <summary>Closes every link as a broken line would.</summary>
    protected void DropAll()
    {
        ProtocolConn[] all;
        lock (_lock)
            all = [.. _links.Keys];
        Array.ForEach(all, Drop);
    }

    private void OnOpen(Link link)
    {
        lock (_lock)
        {
            if (!_links.ContainsKey(link.Conn))
                return;
            link.IsOpen = true;
            link.OpenedAt = LocalTimestamp();
            ListOpenLinks();
            PP = 0;
        }
        LogTools.Info("[ SOCKET ] {0}: Connect open", [link.Type]);
        NetworkLog.Guard($"[ SOCKET ] {link.Type}: Connect Error", () => OnConnConnect(link.Type, link.Conn));
    }

    private void OnClose(Link link)
    {
        LogTools.Info("[ SOCKET ] {0}: Connect close", [link.Type]);
        NetworkLog.Guard($"[ SOCKET ] {link.Type}: Close Error", () => Drop(link.Conn));
    }

    private void OnError(Link link, string what, Exception error)
    {
        NetworkLog.Caught($"[ SOCKET ] {link.Type}: {what}", error);
        NetworkLog.Guard($"[ SOCKET ] {link.Type}: Error", () => Drop(link.Conn));
    }

    private void OnFrame(Link link, MessageReader message)
    {
        if (!link.IsOpen)
            return;
        LastTime = LocalTimestamp();
        link.UnansweredPings = 0;
        try
        {
            OnAccept(link.Conn, link.Type, message);
        }
        catch (Exception error)
        {
            // The frame was cut whole, so the link can go on with the next one.
            NetworkLog.Caught($"[ SOCKET ] {link.Type}: frame {message.code} is dropped", error);
        }
    }

    private void OnSent(long length)
    {
        LastTimestamp = LocalTimestamp();
        OutData?.Invoke(length);
    }

    /// <summary>
    /// Under the lock that has taken the link off the list: a pump pass in between would open a new link beside the lost one.
    /// </summary>
    private Loss AfterLoss()
    {
        Link? orphan = null;
        if (IsRuning && !Array.Exists(_open, link => link.IsUsable))
        {
            LogTools.Process("[ SOCKET ] UpdateReconnectState: state -> WaitReconnect, IsRuning:{0}", [IsRuning]);
            _state = ConnectionState.WaitReconnect;
            // It has told the server to keep links that are gone.
            orphan = _links.Values.FirstOrDefault(link => link.IsExtra);
            if (orphan is not null)
                Forget(orphan.Conn);
        }
        var hasFailed = _state == ConnectionState.Connecting && _links.Count == 0;
        // Before the listener hears of it, so that it can connect again at once.
        if (hasFailed)
            _state = ConnectionState.Disconnected;
        return new(orphan, hasFailed);
    }

    private void Report(Loss loss)
    {
        loss.Orphan?.Conn.Close();
        if (loss.HasFailed)
            listener?.OnConnect(false);
    }

    private void CloseLinks()
    {
        ProtocolConn[] all;
        lock (_lock)
        {
            all = [.. _links.Keys];
            foreach (var conn in all)
                Forget(conn);
        }
        foreach (var conn in all)
            conn.Close();
    }

    private Link? Find(ProtocolType protocolType) => _links.Values.FirstOrDefault(link => link.Type == protocolType);

    private bool Forget(ProtocolConn conn)
    {
        if (!_links.Remove(conn, out var link))
            return false;
        link.IsOpen = false;
        ListOpenLinks();
        return true;
    }

    private void ListOpenLinks() => _open = [.. _links.Values.Where(link => link.IsOpen).OrderBy(link => link.Type)];

    private IPEndPoint? Resolve(string host, int port)
    {
        if (host is "" or SameHost)
            host = new Uri(mWebSocket).IdnHost;
        if (Custom?.GetAddress(new UriBuilder(Uri.UriSchemeHttp, host, port).Uri) is { } zone)
            (host, port) = (zone.IdnHost, zone.Port);
        try
        {
            var address = IPAddress.TryParse(host, out var literal)
                ? literal
                : Dns.GetHostAddresses(host).FirstOrDefault();
            return address is null ? null : new(address, port);
        }
        catch (SocketException error)
        {
            NetworkLog.Caught($"[ SOCKET ] {host} has no address", error);
            return null;
        }
    }

    /// <param name="Orphan">A link that was opening beside the last one.</param>
    /// <param name="HasFailed">It was the first connect.</param>
    private readonly record struct Loss(Link? Orphan, bool HasFailed);

    protected sealed class Link
    {
        internal volatile bool IsOpen;
        internal long OpenedAt;

        /// <summary>Pings since the last frame from the server.</summary>
        internal volatile int UnansweredPings;

        internal Link(ProtocolType type, ProtocolConn conn, Action<long> sent)
        {
            Type = type;
            Conn = conn;
            Queue = new(conn, sent);
        }

        public ProtocolType Type { get; }
        public ProtocolConn Conn { get; }
        public bool IsUsable => Conn.Available && Conn.Connected;
        internal SendQueue Queue { get; }

        /// <summary>A WebSocket that was opened while another link lived.</summary>
        internal bool IsExtra { get; init; }
    }
}
