namespace Kiv.Halvex.Network;

using System.Net;
using System.Security.Cryptography;

/// <summary>
/// The way back into a running match for a member whose game has crashed or was closed. The host keeps the seat for a
/// minute, as the centre does. Every member has got a secret for its own seat at joining, and shows it only to the device
/// that gave it.
/// </summary>
public sealed partial class P2PRoomService
{
    private const int SecretLength = 16;

    /// <summary>This device's link to the host of the match that it has left.</summary>
    private ProtocolConn? _seatLink;
    private bool _isLinkingSeat;
    private Action<int?, bool> _seatAnswered = static (_, _) => { };

    /// <summary>A seat that the player has left for good, and the link over which the host was told so.</summary>
    private (LocalSeat Seat, string ClientId, long KeptUntil, UdpSocket? Said)? _givenUp;

    /// <summary>Who has left the running match. Whoever comes back to it may not have heard of them.</summary>
    private readonly List<RoomClient> _leavers = [];

    /// <summary>How long a match keeps the seat of a silent member. A member waits as long for its host.</summary>
    public TimeSpan SeatTime { get; set; } = TimeSpan.FromMinutes(1);

    /// <summary>This member's seat in the current room; null for a master.</summary>
    public LocalSeat? OwnSeat { get; private set; }

    /// <summary>
    /// Asks the host of a match that an earlier start of the game has left. The answer is for how many seconds the seat is still
    /// kept, 0 for no longer; null when nobody answers. It also says whether the match has ended, so that only its result waits. It
    /// comes on another thread.
    /// </summary>
    public void AskForSeat(LocalSeat seat, string clientId, Action<int?, bool> answered)
    {
        using var scope = Enter();
        _seatAnswered = answered;
        SpeakToHost(seat, () => SendSeat(SeatSubType.Ask, seat, clientId));
    }

    /// <summary>The others would wait for this player. While the host has no line, it is told again and again.</summary>
    public void GiveUpSeat(LocalSeat seat, string clientId)
    {
        using var scope = Enter();
        _seatAnswered = static (_, _) => { };
        _givenUp = (seat, clientId, stack.Now + (long)SeatTime.TotalMilliseconds, null);
        SayGivenUp();
    }

    /// <summary>Once a second, until the host has heard it.</summary>
    private void SayGivenUp()
    {
        // A match may have to call its own host.
        if (_givenUp is not { } left || IsRunning())
            return;
        if (left.Said is { Connected: true, IsConfirmed: true } || stack.Now > left.KeptUntil)
            _givenUp = null;
        else
            SpeakToHost(left.Seat, Say);

        void Say()
        {
            _givenUp = left with { Said = _seatLink as UdpSocket };
            SendSeat(SeatSubType.GiveUp, left.Seat, left.ClientId);
        }
    }

    /// <summary>
    /// Takes the room of the match whose host has answered. <see cref="Rejoin"/> asks for the seat, once the match can take
    /// its frames. False when the host is gone by now.
    /// </summary>
    public bool ReturnTo(RoomInfo room, string clientId, LocalSeat seat)
    {
        using var scope = Enter();
        if (_seatLink is not { Connected: true } link)
            return false;
        EnterLeftMatch(room, clientId);
        OwnSeat = seat;
        SetMaster(link);
        return true;
    }

    public override void Rejoin()
    {
        using var scope = Enter();
        if (CurrentRoom is not { running: true } room || OwnSeat is not { } seat)
            return;
        AwaitAdmission(room);
        SendSeat(SeatSubType.Return, seat, LocalClient.clientId);
    }

    private void SpeakToHost(LocalSeat seat, Action speak)
    {
        if (_seatLink is UdpSocket { Connected: true } link && $"{link.RemoteEndPoint.Address}" == seat.Host)
            speak();
        else
            CallHost(seat, speak);
    }

    /// <summary>Opens a link to the host of the match, and then says on it what there is to say.</summary>
    private void CallHost(LocalSeat seat, Action speak)
    {
        if (_isLinkingSeat || _server is not { } server || !IPAddress.TryParse(seat.Host, out var address))
            return;
        _isLinkingSeat = true;
        AfterUnlock(() =>
            server.Connect(new(new(address, seat.Port)), OnLinked, _ => OnSeatAnswered(seconds: null, hasEnded: false))
        );

        void OnLinked(ProtocolConn link)
        {
            using var scope = Enter();
            _isLinkingSeat = false;
            _seatLink = link;
            speak();
        }
    }

    private void SendSeat(SeatSubType what, LocalSeat seat, string clientId)
    {
        if (_seatLink is { Connected: true } link)
            proxy?.SendToConn((byte)RoomType.Seat, link, new RoomMessage(seat.Secret, false, clientId, (byte)what));
    }

    private void OnSeatAnswered(int? seconds, bool hasEnded)
    {
        using var scope = Enter();
        _isLinkingSeat = false;
        var answered = _seatAnswered;
        AfterUnlock(() => answered(seconds, hasEnded));
    }

    private void ProcessSeat(RoomMessage message, ProtocolConn sender)
    {
        var what = (SeatSubType)message.subType;
        // The battle is gone, and this player may want to join the room again.
        if (what is SeatSubType.Ask or SeatSubType.Return && !KeepsMatch && OwnerOfSeat(message) is { } late)
            RemoveClient(late, ExitSubType.Leave);
        switch (what)
        {
            case SeatSubType.Given when sender == _master && sender is UdpSocket giver:
                var given = Wire.Require<SeatGrant>(message.data);
                var secret = given.Secret ?? throw new InvalidDataException("a seat came without its secret");
                OwnSeat = new($"{giver.RemoteEndPoint.Address}", given.Port, secret);
                TellPort();
                break;
            case SeatSubType.Given when MemberOn(sender) is { conn: UdpSocket link } teller:
                teller.device = new(link.RemoteEndPoint.Address, Wire.Require<ushort>(message.data));
                break;
            case SeatSubType.HostMoved when IsRunning() && _master is { } former && sender is UdpSocket moved:
                var host = moved.RemoteEndPoint.Address;
                if (OwnSeat is not { } seat || !IsSame(ProofOf(seat.Secret, host), message.data))
                    break;
                OwnSeat = seat with { Host = $"{host}" };
                MoveTo(moved, former);
                break;
            case SeatSubType.Ask when sender == _seatLink:
                OnSeatAnswered(Wire.Require<int>(message.data), hasEnded: !message.state);
                break;
            case SeatSubType.Ask:
                var answer = Wire.Encode(SecondsLeft(LeftMember(message)));
                proxy?.SendToConn(
                    (byte)RoomType.Seat,
                    sender,
                    new RoomMessage(answer, IsRunning(), "", message.subType)
                );
                break;
            case SeatSubType.Return:
                TakeBack(LeftMember(message), message.clientId, sender);
                break;
            case SeatSubType.GiveUp when OwnerOfSeat(message) is { } member:
                RemoveClient(member, ExitSubType.Leave);
                break;
        }
    }

    protected override void BeginMatch(RoomInfo room)
    {
        _leavers.Clear();
        base.BeginMatch(room);
        KeepLinks();
    }

    private void GiveSeat(RoomClient joiner)
    {
        if (joiner.conn is not { } link || _server?.UdpListener is not { } listener)
            return;
        joiner.secret = RandomNumberGenerator.GetBytes(SecretLength);
        var grant = RoomMessage.Of(new SeatGrant((ushort)listener.ActualPort, joiner.secret), joiner.clientId);
        proxy?.SendToConn((byte)RoomType.Seat, link, grant);
    }

    /// <summary>The link of a game that has crashed is still open.</summary>
    private int SecondsLeft(RoomClient? member) =>
        member?.conn is UdpSocket link && KeepsMatch
            ? (int)Math.Max(0, Math.Ceiling(SeatTime.TotalSeconds - link.Silence / 1000.0))
            : 0;

    /// <summary>The member whose seat in this device's match the message proves to be its own.</summary>
    private RoomClient? LeftMember(RoomMessage message) => KeepsMatch ? OwnerOfSeat(message) : null;

    private RoomClient? OwnerOfSeat(RoomMessage message) =>
        IsMaster()
        && FindClientById(message.clientId) is { secret.Length: > 0 } member
        && IsSame(member.secret, message.data)
            ? member
            : null;

    private static bool IsSame(byte[] secret, byte[] shown) => CryptographicOperations.FixedTimeEquals(secret, shown);

    private void TakeBack(RoomClient? member, string clientId, ProtocolConn link)
    {
        if (member is null || CurrentRoom is not { } room)
        {
            var refusal = new RoomMessage("seat_gone".GetBytes(), false, clientId);
            proxy?.SendToConn((byte)RoomType.JoinResponse, link, refusal);
            return;
        }
        LogTools.Process("[ P2P RoomService ] {0} is back", [clientId]);
        if (member.conn != link)
        {
            // Nobody listens there any more. A goodbye would be sent again with all that was not confirmed, for a minute.
            if (member.conn is { } former)
                AfterUnlock(former.Close);
            member.conn = link;
            member.sentFrames = null;
        }
        SendRoomMessage(RoomType.JoinResponse, new(room.data, true, clientId), RoomTarget.Client);
        foreach (var other in clients.Where(other => other != member).Append(LocalClient))
            Introduce(other, member);
        foreach (var leaver in _leavers)
        {
            Introduce(leaver, member);
            proxy?.SendToConn(
                (byte)RoomType.Exit,
                link,
                new RoomMessage(null, false, leaver.clientId, (byte)ExitSubType.Leave)
            );
        }
        OnSyncRequest(clientId);
        if (IsRunning())
            return;
        foreach (var word in _lastWords.Where(word => word.clientId == "" || word.clientId == clientId))
            proxy?.SendToConn((byte)RoomType.Process, link, word);
        proxy?.SendToConn((byte)RoomType.Control, link, new RoomMessage(null, false, "", (byte)ControlSubType.End));
    }
}
