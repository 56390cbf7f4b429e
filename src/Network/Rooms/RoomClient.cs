namespace Kiv.Halvex.Network;

using System.Net;

/// <summary>A member of a room.</summary>
public sealed class RoomClient
{
    /// <summary>
    /// The link to this member; only a master on the local network has it. A match keeps the seat of a member whose link has
    /// closed.
    /// </summary>
    public ProtocolConn? conn
    {
        get;
        set
        {
            if (field is UdpSocket former)
                former.IsInRoom = false;
            field = value;
            if (value is UdpSocket link)
                link.IsInRoom = true;
        }
    }

    /// <summary>The way to this member; null when its link is closed.</summary>
    internal ProtocolConn? OpenLink => conn is { Connected: true } ? conn : null;

    /// <summary>The player's record, in the application's own form.</summary>
    public byte[]? data;
    public string clientId = "";
    public bool isReady,
        isMaster;

    /// <summary>Everybody has been told that this member's line is broken.</summary>
    public bool isSilent;

    /// <summary>Proves that a game which has started again is this member's. Only a master on the local network has it.</summary>
    internal byte[] secret = [];

    /// <summary>Where this member's device listens, once it has said so.</summary>
    internal IPEndPoint? device;

    /// <summary>The master's device is calling from a new address.</summary>
    internal bool isCalled;

    /// <summary>How many frames the match had when this member was last sent all of them. Null when it never was.</summary>
    internal int? sentFrames;
}

/// <summary>A room that was found, and on the local network the way to its master.</summary>
/// <param name="HeardAt">When the local network last announced it, on the network stack's clock.</param>
public sealed record RoomContainer(ProtocolConn? master, RoomInfo room, long HeardAt = 0);
