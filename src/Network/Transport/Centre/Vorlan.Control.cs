/*
 * Handles the link-level conversation with the centre, apart from the traffic of the services. A
 * new link sends Open or Reopen, and the answer leads to OnOpen, which confirms the link, sends
 * the application and any waiting tokens, then pings. OnAccept first offers each message to the
 * service table and acts only on what that leaves. Token answers go to the proxy they name, and a
 * granted protocol starts a TCP or UDP link. The queue of ping times links OnPingHandle with the
 * pongs that advance ArrivedUntil.
 */
namespace Kiv.Halvex.Network;

/// <summary>The control messages of the centre: the messages of service 0.</summary>
public enum VorlanType : byte
{
    /// <summary>
    /// The position is the number on the wire, so a new type goes at the end. Four bits hold it: 16
    /// and above belong to services.
    /// </summary>
    Open,
    Reopen,
    Close,
    Ping,
    Pong,
    Application,
    Auth,
    Protocol,
    Error,
    AuthError,
    Shutdown,
}

public sealed partial class Vorlan
{
    protected override void OnConnConnect(ProtocolType protocolType, ProtocolConn conn)
    {
        var known = sid;
        LogTools.Info(known.Length == 0 ? "[ VORLAN ] send open" : "[ VORLAN ] send reopen");
        SendControl(known.Length == 0 ? VorlanType.Open : VorlanType.Reopen, protocolType, conn, known.GetBytes());
    }

    protected override bool NeedReadContinue(ProtocolType protocolType, byte code) =>
        (VorlanType)code switch
        {
            VorlanType.Close => false,
            VorlanType.Pong => protocolType == ProtocolType.Safe,
            _ => true,
        };

    protected override void OnAccept(ProtocolConn conn, ProtocolType protocolType, MessageReader message)
    {
        if (NetworkLog.Traces)
        {
            LogTools.Info(
                "[ VORLAN ] accept: n={0}, t={1}, protocolType={2}, state={3}",
                [message.code >> 4, message.code & 15, protocolType, State]
            );
        }

        // The high four bits name the service: 35 is code 3 of service 2 and ends here. Below
        // this, the code is under 16 and can be read as a VorlanType.
        if (_services.TryDeliver(message))
            return;
        var type = (VorlanType)message.code;
        switch (type)
        {
            case VorlanType.Open or VorlanType.Reopen:
                OnOpen(conn, protocolType, message.ReadString() ?? "", isResumed: type == VorlanType.Reopen);
                break;
            case VorlanType.Close:
                LogTools.Process("[ VORLAN ] accept close");
                Drop(conn);
                break;
            case VorlanType.Pong when protocolType == ProtocolType.Safe:
                // Pongs are matched to pings by order alone: after pings at 1000 and 6000, the
                // first pong sets 1000. Without HasOneLink the queue stays empty and ArrivedUntil
                // keeps its value.
                if (_pings.TryDequeue(out var pingedAt))
                    ArrivedUntil = pingedAt;
                OnPong(conn, protocolType, message.RequireClock());
                break;
            // Keeps pongs of the other links out of the default case, which would log them as
            // errors.
            case VorlanType.Pong:
                break;
            case VorlanType.Auth or VorlanType.AuthError:
                OnAuthAnswer(message.ReadBytes() ?? [], isAccepted: type == VorlanType.Auth);
                break;
            case VorlanType.Protocol:
                OnProtocol(message.ReadString());
                break;
            case VorlanType.Error:
                LogTools.Error("Client accept error:{0}", [message.ReadString()]);
                break;
            // A body that reads as null fails this guard and is logged by the default case.
            case VorlanType.Shutdown when message.Read<ShutdownPacket>() is { } notice:
                LogTools.Info(
                    "[ VORLAN ] Server shutdown: reason={0}, delayMs={1}, zone={2}",
                    [notice.reason, notice.delayMs, notice.zone]
                );
                listener?.OnServerShutdown(notice.reason ?? "", notice.delayMs, notice.zone ?? "");
                break;
            default:
                LogTools.Error("Client accept error type:{0}", [message.code]);
                break;
        }
    }

    protected override void OnPingHandle()
    {
        if (!IsConnected)
            return;
        LogTools.Process("[ VORLAN ] send ping");
        // Queued before sending, so that a quick pong finds its time.
        if (HasOneLink)
            _pings.Enqueue(LastPingTimestamp);
        foreach (var link in allowConn)
        {
            if (link.IsUsable)
                SendControl(VorlanType.Ping, link.Type, link.Conn);
        }
    }

    protected override void OnPongHandle(ProtocolConn conn, ProtocolType protocolType, long time) =>
        SendControl(VorlanType.Pong, protocolType, conn);

    private void OnOpen(ProtocolConn conn, ProtocolType protocolType, string newSid, bool isResumed)
    {
        // Times left from an earlier line would be paired with the wrong pongs.
        _pings.Clear();
        // Taken before Confirm, so it tells how the link stood before this answer.
        var isNewLink = !conn.Available;
        var before = Confirm(conn, protocolType, newSid);
        if (isNewLink && !isResumed && before == ConnectionState.Connected)
        {
            // The centre has started again, and does not know the other links.
            DropAll();
            return;
        }
        var hasOpened = before is ConnectionState.Connecting or ConnectionState.Reconnecting;
        var isExtraLink = isResumed && before == ConnectionState.Connected;
        // True for a first open, a return after a break, and a further link that resumes a running
        // session.
        if (hasOpened || isExtraLink)
        {
            Write(MessageWriter.Get((byte)VorlanType.Application, compress: false, app), protocolType, conn);
            SendAuth(protocolType, conn);
        }
        ReportOpened(before);
        Ping(true);
    }

    private void OnAuthAnswer(byte[] body, bool isAccepted)
    {
        // The first byte is the service number, the rest the reason, which is used only for a
        // refusal.
        if (body is not [var no, .. var reason])
            throw new InvalidDataException("an answer to a token names no service");
        if (_services.Find(no) is not { } proxy)
        {
            LogTools.Error("vorlan auth no({0}) is error:", [no]);
            return;
        }
        LogTools.Info(isAccepted ? "onAuth success auth:{0}" : "onAuth refresh auth:{0}", [no]);
        if (isAccepted)
            proxy.OnAuthSuccess();
        else
            proxy.plugin?.OnAuthRefresh(reason.GetString());
    }

    private void OnProtocol(string? grant)
    {
        LogTools.Process("[ VORLAN ] protocol:{0}", [grant]);
        // "tcp://:9101" is no URI, but means the same as "tcp://default:9101".
        Uri.TryCreate(grant?.Replace("://:", "://default:"), UriKind.Absolute, out var address);
        var kind =
            address is { Port: > 0 } && Uri.CheckHostName(address.Host) != UriHostNameType.Unknown
                ? address.Scheme.ToProtocol()
                : (ProtocolType?)null;
        // DnsSafeHost gives an IPv6 address without its brackets.
        if (kind == ProtocolType.Speed)
            Udp(address!.DnsSafeHost, address.Port);
        else if (kind == ProtocolType.Default)
            Tcp(address!.DnsSafeHost, address.Port);
        else
            LogTools.Error("[ VORLAN ] accept protocol is error");
    }

    private void SendAuth(ProtocolType protocolType, ProtocolConn conn)
    {
        // The exchange lets one link take the flag, so two links opening together do not both send
        // the tokens. Connect and OnReconnecting set it again.
        if (!Interlocked.Exchange(ref _waitAuth, false))
            return;
        foreach (var proxy in _services.Joined.Where(proxy => proxy.token.Length > 0))
            SendControl(VorlanType.Auth, protocolType, conn, AuthBody(proxy.token, proxy.no));
    }

    /// <summary>
    /// Goes through SelectConn, so it may travel on another kind of link, and is dropped when none
    /// is usable.
    /// </summary>
    private void SendControl(VorlanType type, ProtocolType kind, byte[]? body = null) =>
        SendByte(0, (byte)type, kind, compress: false, body);

    /// <summary>
    /// Stays on the given link, as an opening handshake must.
    /// </summary>
    private void SendControl(VorlanType type, ProtocolType protocolType, ProtocolConn conn, byte[]? body = null) =>
        Write(MessageWriter.Get((byte)type, compress: false, body), protocolType, conn);

    private static byte[] AuthBody(string token, byte no) => [no, .. token.GetBytes()];
}
