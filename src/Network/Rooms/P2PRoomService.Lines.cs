namespace Kiv.Halvex.Network;

using System.Net;
using System.Security.Cryptography;

/// <summary>
/// The lines between a host and its guests: once a second both sides look which of them work, keep those that a match needs, and call
/// each other again when a computer has a new address.
/// </summary>
public sealed partial class P2PRoomService
{
    private readonly LineWatch _lines = new(stack);

    /// <summary>The line that keeps this member from its host: "" for the host's, or its own id. Null while both work.</summary>
    private string? _brokenLine;

    /// <summary>A host's to its members, or a member's to its host.</summary>
    private IEnumerable<UdpSocket> Links => clients.Select(client => client.conn).Append(_master).OfType<UdpSocket>();

    public override bool IsCutOff
    {
        get
        {
            using var scope = Enter();
            return IsRunning() && _lines.IsCutOff(Links);
        }
    }

    /// <summary>Tells everybody in the room whose line has just broken, or works again.</summary>
    public void CheckLines()
    {
        using var scope = Enter();
        _lines.StayAwake();
        KeepLinks();
        SayGivenUp();
        foreach (var link in Links)
            link.KeepAddress();
        if (!IsMaster())
        {
            CheckHost();
            return;
        }
        FreeSeats();
        CallGuestsAgain();
        foreach (var client in clients)
        {
            var isSilent = client.OpenLink is not { } link || _lines.IsSilent(link, client.isSilent);
            TellLine(client, works: !isSilent);
        }
    }

    private void TellLine(RoomClient client, bool works)
    {
        if (works != client.isSilent)
            return;
        client.isSilent = !works;
        SendRoomMessage(RoomType.Change, LineNews(client), RoomTarget.RoomClients, ChangeSubType.Line);
        Notify(listener => listener.OnLine(client.clientId, works));
    }

    private static RoomMessage LineNews(RoomClient client) =>
        new(null, !client.isSilent, client.clientId, (byte)ChangeSubType.Line);

    /// <summary>A host whose own line was broken says that everybody was away.</summary>
    protected override bool Believes(bool works) => works || _brokenLine is null;

    /// <summary>In a match the missing frames tell.</summary>
    private void CheckHost()
    {
        if (_master is not UdpSocket host || CurrentRoom is null)
            return;
        var hasWorked = _brokenLine is null;
        var works = !_lines.IsSilent(host, wasSilent: !hasWorked);
        // The host may have moved before it has heard from this device's new address.
        if (IsRunning() && !works)
            CallHostAgain(host);
        if (IsRunning() || works == hasWorked)
            return;
        var line = _brokenLine ?? (host.HasNetwork ? "" : LocalClient.clientId);
        _brokenLine = works ? null : line;
        Notify(listener => listener.OnLine(line, works));
    }

    /// <summary>
    /// A match waits for silent links: a cable that is plugged in again finds its own as it was. It begins with a silence, while
    /// both sides load the battle.
    /// </summary>
    private void KeepLinks()
    {
        foreach (var link in Links)
        {
            if (IsRunning())
                link.Patience = (long)SeatTime.TotalMilliseconds;
            // A guest who was not heard since the end has yet to see it.
            else if (!IsMaster() || link.IsConfirmed)
                link.Patience = null;
        }
    }

    /// <summary>
    /// Once a second: whoever has not come back in time has left. Without a network this device cannot tell, and its match
    /// stands still.
    /// </summary>
    private void FreeSeats()
    {
        if (IsRunning() && _lines.HasNoNetwork(Links))
            return;
        foreach (var member in clients.FindAll(member => member.OpenLink is null && SecondsLeft(member) == 0))
            RemoveClient(member, ExitSubType.Leave);
    }

    /// <summary>
    /// The host does not listen to another address than the one that has called it. This computer may have a new one by now, such
    /// as that of its Wi-Fi.
    /// </summary>
    private void CallHostAgain(UdpSocket former)
    {
        var host = former.RemoteEndPoint;
        var own = stack.SourceFor(host);
        if (OwnSeat is not { } seat || !stack.IsInUse(own))
            return;
        TellNewAddress(seat, own);
        // The host has got a new address since, and calls this device itself.
        if (former.HasNetwork)
            return;
        // The menu that has asked for an earlier seat is gone.
        _seatAnswered = static (_, _) => { };
        CallHost(seat, TakeSeat);

        void TakeSeat()
        {
            if (_master == former && _seatLink is { } link)
                MoveTo(link, former);
        }
    }

    private void MoveTo(ProtocolConn link, ProtocolConn former)
    {
        _seatLink = link;
        SetMaster(link);
        Rejoin();
        AfterUnlock(() => _server?.HangUp(former));
    }

    /// <summary>This master's computer has a new address. Its guests cannot know it, and listen to the old one.</summary>
    private void CallGuestsAgain()
    {
        foreach (var guest in clients)
        {
            // The links of a waiting room end soon, and a match waits for its own.
            if (guest is not { isCalled: false, device: { } device, conn: UdpSocket { Patience: not null } former })
                continue;
            if (former.HasNetwork || !stack.IsInUse(stack.SourceFor(device)))
                continue;
            guest.isCalled = true;
            AfterUnlock(() => _server?.Connect(new(device), OnLinked, _ => guest.isCalled = false));

            void OnLinked(ProtocolConn link)
            {
                guest.isCalled = false;
                var proof = ProofOf(guest.secret, ((UdpSocket)link).LocalAddress);
                var call = new RoomMessage(proof, false, guest.clientId, (byte)SeatSubType.HostMoved);
                proxy?.SendToConn((byte)RoomType.Seat, link, call);
            }
        }
    }

    /// <summary>The host may have a new address too, and then neither knows where to call the other.</summary>
    private void TellNewAddress(LocalSeat seat, IPAddress own) =>
        SendRoomMessage(
            RoomType.Discovery,
            new(ProofOf(seat.Secret, own), false, LocalClient.clientId),
            RoomTarget.Broadcast,
            DiscoverySubType.Moved
        );

    /// <summary>The port stays: the guest does not call from the one on which it listens.</summary>
    private void OnGuestMoved(RoomMessage message, IPAddress address)
    {
        var guest = FindClientById(message.clientId);
        if (guest?.device is { } former && IsSame(ProofOf(guest.secret, address), message.data))
            guest.device = new(address, former.Port);
    }

    /// <summary>
    /// Only the host and its guest know the secret of the seat. Somebody else may have the other one's address by now, who must not
    /// learn it, and can use this proof from no other address.
    /// </summary>
    private static byte[] ProofOf(byte[] secret, IPAddress own) => HMACSHA256.HashData(secret, own.GetAddressBytes());

    private void TellPort()
    {
        if (_master is not { } host || _server?.UdpListener is not { } listener)
            return;
        var port = RoomMessage.Of((ushort)listener.ActualPort, LocalClient.clientId);
        port.subType = (byte)SeatSubType.Given;
        proxy?.SendToConn((byte)RoomType.Seat, host, port);
    }
}
