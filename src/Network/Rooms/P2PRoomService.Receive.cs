namespace Kiv.Halvex.Network;

using System.Net;
using System.Net.Sockets;
using Hexmarch;

/// <summary>
/// Any device on the network can send anything. A message counts by the link that it came on, not by the id that it
/// claims: a member's link is bound to its id when it joins.
/// </summary>
public sealed partial class P2PRoomService
{
    /// <summary>
    /// One device can have or forge many addresses. The page reads the whole list some times a second, and needs about half a
    /// millisecond for a room.
    /// </summary>
    private const int MostListedRooms = 64;

    /// <summary>Several games may run on one computer.</summary>
    private const int MostRoomsOfADevice = 8;

    /// <summary>
    /// Announcements that are reported at once, until the next search. Each costs the page its whole list, and a single device
    /// can send thousands a second. The search reports the rest.
    /// </summary>
    private const int NewsBetweenSearches = 4;

    /// <summary>
    /// Letters. The host sends the ids of all members in one message, and one of more than 1 MiB would end everybody's link.
    /// </summary>
    private const int LongestId = 128;

    /// <summary>Letters. The id of a room names each address of its host.</summary>
    private const int LongestRoomId = 1024;

    /// <summary>Bytes of a message, also unpacked. The largest is the announcement of a room.</summary>
    private const int LargestFromStranger = RoomLimits.Room + 1024;

    private int _newsLeft = NewsBetweenSearches;

    /// <summary>
    /// Searches that get an answer of their own. Anybody can ask thousands of times a second, and each answer holds the whole room:
    /// they would fill the line that a match needs.
    /// </summary>
    private readonly Allowance _answers = new(atOnce: 100, perSecond: 50);

    /// <summary>What everybody hears instead when there are more searches.</summary>
    private readonly Allowance _announcements = new(atOnce: 1, perSecond: 1);

    /// <summary>What a device may tell its room. It counts by address, since whoever hangs up and calls again has a new link.</summary>
    private readonly Allowances<IPAddress> _news = new(
        stack.Time.GetSeconds,
        RoomLimits.NewsAtOnce,
        RoomLimits.NewsPerSecond
    );
    private readonly Allowances<IPAddress> _chat = new(
        stack.Time.GetSeconds,
        RoomLimits.ChatAtOnce,
        RoomLimits.ChatPerSecond
    );

    /// <summary>
    /// News of those who are no members. Anybody can open a link in a member's name beside his own, and must not use up what the
    /// member may tell.
    /// </summary>
    private readonly Allowances<IPAddress> _requests = new(stack.Time.GetSeconds, atOnce: 20, perSecond: 2);

    /// <summary>What it may say to the game of the host, which answers some of it with more. It counts by its size.</summary>
    private readonly Allowances<IPAddress> _words = new(
        stack.Time.GetSeconds,
        atOnce: RoomLimits.FromMemberAtOnce,
        perSecond: RoomLimits.FromMemberPerSecond
    );

    /// <summary>Lines in the log about what is refused. Anybody can send thousands a second.</summary>
    private readonly Allowance _warnings = new(atOnce: 20, perSecond: 1);

    /// <summary>Where the message that is being processed came from.</summary>
    private ProtocolConn? _sender;

    public bool OnAcceptAsync(byte code, MessageReader message)
    {
        var kind = (RoomType)code;
        if (message.conn is not { } sender || (message.IsDatagram && kind != RoomType.Discovery))
        {
            LogTools.Warn("[ P2P RoomService ] Unhandled broadcast message type: {0}", [kind]);
            return true;
        }

        // Read before the lock, for which the game's own frames wait: a stranger can pack a million values into some KB.
        var isFromMaster = sender == _master;
        if (!isFromMaster)
            message.Limit(LargestFromStranger);
        var frame = isFromMaster && kind == RoomType.Frame ? message.Read<FrameData>() : null;
        var roomMessage = kind == RoomType.Frame ? null : message.Read<RoomMessage>();

        using var scope = Enter();
        if (frame is not null && sender == _master)
        {
            ProcessFrameData(frame);
        }
        else if (roomMessage is not null && MaySend(sender, kind, roomMessage))
        {
            _sender = sender;
            if (kind == RoomType.Seat)
            {
                ProcessSeat(roomMessage, sender);
                return true;
            }
            if (IsMaster() && kind == RoomType.Change && (ChangeSubType)roomMessage.subType == ChangeSubType.Chat)
                SendToMembers(kind, roomMessage);
            ProcessRoomMessage(kind, roomMessage);
        }
        else if (_warnings.Take(stack.Time.GetSeconds()))
        {
            LogTools.Warn("[ P2P RoomService ] {0} from {1} is refused", [kind, sender]);
        }

        return true;
    }

    /// <summary>Every message is handled on the receive thread.</summary>
    void ServiceListener.OnAcceptSync(byte code, object?[]? objects) { }

    protected override void AssociateClientConn(RoomClient client) => client.conn = IsMaster() ? _sender : null;

    protected override void OnAdmitted(RoomInfo room, RoomMessage message)
    {
        // Whoever has come back is in the battle already, and the frames follow.
        var isBack = IsRunning();
        CurrentRoom = room;
        room.data = message.data;
        room.running = isBack;
        // A member neither sees nor answers the search for rooms.
        _server?.UdpListener?.Pause();
        foreach (var other in _server?.Peers.Where(peer => peer != _master) ?? [])
            AfterUnlock(() => _server?.HangUp(other));
        if (isBack)
            TellPort();
        else
            ReportJoin("", room);
    }

    protected override void ProcessDiscovery(RoomMessage message)
    {
        if (_sender is not { } sender)
            return;
        switch ((DiscoverySubType)message.subType)
        {
            case DiscoverySubType.Find when CurrentRoom is { } room && IsMaster():
                AnswerFind(room, sender);
                break;
            // Anybody can announce thousands of rooms a second, and reading them would slow down the battle.
            case DiscoverySubType.Notice when !IsRunning():
                OnNoticeRoomReceived(Wire.Require<RoomInfo>(message.data), sender);
                break;
            case DiscoverySubType.Remove when !IsRunning() && message.data.Length > 0:
                OnRemoveRoomReceived(Wire.Require<RoomInfo>(message.data), sender);
                break;
            case DiscoverySubType.Moved
                when IsRunning() && IsMaster() && sender is UdpSocket { RemoteEndPoint.Address: var address }:
                OnGuestMoved(message, address);
                break;
        }
    }

    private bool MaySend(ProtocolConn sender, RoomType kind, RoomMessage message)
    {
        if (message.clientId.Length > LongestId)
            return false;
        if (kind == RoomType.Discovery)
            return true;
        // Whoever takes a seat back is told of the whole room.
        if (kind == RoomType.Seat)
            return MayTake(sender == _master || LeftMember(message) is not null ? _news : _requests, sender);
        if (!IsMaster())
            return sender == _master;
        if (message.data.Length > RoomLimits.LargestOf(kind, message.subType))
            return false;
        if (MemberOn(sender) is not { } member)
            return IsRequestToJoin(kind, message) && MayTake(_requests, sender);
        return member.clientId == message.clientId
            && IsForMembers(kind, message.subType)
            && kind switch
            {
                RoomType.Change when (ChangeSubType)message.subType == ChangeSubType.Chat => MayTake(_chat, sender),
                RoomType.Join or RoomType.Control or RoomType.Change => MayTake(_news, sender),
                RoomType.Process => MayTake(_words, sender, 1 + message.data.Length / RoomLimits.UsualFromMember),
                _ => true,
            };
    }

    private static bool IsRequestToJoin(RoomType kind, RoomMessage message) =>
        kind == RoomType.Join
        && (JoinSubType)message.subType is JoinSubType.Normal or JoinSubType.Locked
        && message.clientId.Length > 0;

    private static bool MayTake(Allowances<IPAddress> allowances, ProtocolConn sender, int amount = 1) =>
        sender is not UdpSocket link || allowances.Take(link.RemoteEndPoint.Address, amount);

    private static bool IsForMembers(RoomType kind, byte subType) =>
        kind switch
        {
            RoomType.Join => (JoinSubType)subType == JoinSubType.Back,
            RoomType.Exit => (ExitSubType)subType == ExitSubType.Leave,
            RoomType.Control => (ControlSubType)subType == ControlSubType.Ready,
            RoomType.Change => (ChangeSubType)subType is ChangeSubType.Client or ChangeSubType.Chat,
            RoomType.Process => (ProcessSubType)subType == ProcessSubType.ToClient,
            RoomType.Sync => (SyncSubType)subType != SyncSubType.Response,
            _ => false,
        };

    private void AnswerFind(RoomInfo room, ProtocolConn seeker)
    {
        var now = stack.Time.GetSeconds();
        if (!_answers.Take(now))
        {
            if (_announcements.Take(now))
                OnNotifyRoomStateChange();
            return;
        }
        LogTools.Process("[ P2P RoomService ] Responding to FindRoom");
        var notice = AnnouncementOf(room);
        notice.subType = (byte)DiscoverySubType.Notice;
        // The address of a linked device is that of its link's socket, which takes no single datagrams.
        if (seeker.Connected)
            proxy?.SendToConn((byte)RoomType.Discovery, seeker, notice);
        else if (proxy is not null)
            _server?.Direct(proxy.no, (byte)RoomType.Discovery, seeker, notice);
    }

    /// <summary>
    /// The id of a room names the addresses of its host. Whoever copies the announcement could otherwise be heard first, and keep
    /// everybody out of the room.
    /// </summary>
    private string NameHost(string identity)
    {
        var own = stack.CurrentAddresses();
        return string.Join('@', own.Where(IsIPv4).Select(address => $"{address}").Prepend(identity));

        static bool IsIPv4(IPAddress address) => address.AddressFamily == AddressFamily.InterNetwork;
    }

    private static bool IsNamedHost(RoomInfo room, ProtocolConn? device) =>
        device is UdpSocket { RemoteEndPoint.Address: var address }
        && room.identity?.Split('@').Contains($"{address}") == true;

    /// <summary>
    /// A room stays with the device that announces it, or a copy of its announcement would draw joiners away. Only its true host can
    /// take it back.
    /// </summary>
    private void OnNoticeRoomReceived(RoomInfo room, ProtocolConn sender)
    {
        if (room.identity?.Length > LongestRoomId)
            return;
        LogTools.Process(
            "[ P2P RoomService ] Received room notice: {0} ({1}/{2})",
            [room.identity, room.clients, room.number]
        );
        ForgetVanishedRooms();
        roomInfos.RemoveAll(listed => listed.master == sender && listed.room.identity != room.identity);
        var index = roomInfos.FindIndex(listed => listed.room.identity == room.identity);
        if (index >= 0 && !IsSameDevice(roomInfos[index].master, sender))
        {
            if (IsNamedHost(room, roomInfos[index].master) || !IsNamedHost(room, sender))
                return;
        }
        if (index >= 0)
        {
            roomInfos[index] = new(sender, room, stack.Now);
        }
        else
        {
            MakeRoomInList(sender);
            roomInfos.Add(new(sender, room, stack.Now));
        }
        while (roomInfos.Sum(BytesOf) > RoomLimits.List)
            roomInfos.Remove(roomInfos.MaxBy(BytesOf)!);
        ReportNews();
    }

    /// <summary>The room that was not announced for the longest time makes way.</summary>
    private void MakeRoomInList(ProtocolConn sender)
    {
        var ofSender = roomInfos.FindAll(listed => IsSameDevice(listed.master, sender));
        if (ofSender.Count >= MostRoomsOfADevice)
            roomInfos.Remove(ofSender.MinBy(listed => listed.HeardAt)!);
        else if (roomInfos.Count >= MostListedRooms)
            roomInfos.Remove(roomInfos.MinBy(listed => listed.HeardAt)!);
    }

    private static int BytesOf(RoomContainer listed) => listed.room.data?.Length ?? 0;

    private void OnRemoveRoomReceived(RoomInfo room, ProtocolConn sender)
    {
        LogTools.Process("[ P2P RoomService ] Removing room by identity: {0}", [room.identity]);
        if (
            roomInfos.RemoveAll(listed => listed.room.identity == room.identity && IsSameDevice(listed.master, sender))
            > 0
        )
        {
            ReportNews();
        }
    }

    /// <summary>Whoever is in a room looks for no other.</summary>
    private void ReportNews()
    {
        if (CurrentRoom is null && _newsLeft-- > 0)
            GetAllDiscoveredRooms();
    }

    private static bool IsSameDevice(ProtocolConn? one, ProtocolConn other) =>
        one == other
        || (
            one is UdpSocket first
            && other is UdpSocket second
            && first.RemoteEndPoint.Address.Equals(second.RemoteEndPoint.Address)
        );
}
