namespace Hexmarch.Servers;

using System.Text;
using Kiv.Halvex.Network;

/// <summary>The events of the room service. The last two pass between the centre and a room host only.</summary>
public enum RoomEvent
{
    Create,
    Join,
    JoinResponse,
    Exit,
    Control,
    Change,
    Process,
    Discovery,
    Frame,
    Sync,
    HostCommand,
    RoomDataReady,
}

/// <summary>An event of the room service with its sub-kind: the event times 256, plus the sub-kind.</summary>
public enum RoomAct
{
    Create = 0x000,
    Join = 0x100,
    Back = 0x101,

    /// <summary>Read as Join, with <see cref="RoomNote.Password"/>.</summary>
    LockedJoin = 0x102,
    JoinResponse = 0x200,
    Leave = 0x300,
    Kick = 0x301,
    Disband = 0x302,
    Ready = 0x400,
    Start = 0x401,
    End = 0x402,
    ChangeMember = 0x500,
    ChangeRoom = 0x501,
    MasterSwitch = 0x502,
    TransferMaster = 0x503,
    Chat = 0x504,
    Line = 0x505,
    FromMember = 0x600,
    FromMaster = 0x601,
    Find = 0x700,
    RoomList = 0x701,
    AskForFrames = 0x900,
    Frames = 0x901,
    FrameAck = 0x902,
}

/// <summary>A room message. What its fields mean depends on the act.</summary>
public sealed record RoomNote(RoomAct Act, string ClientId = "", byte[]? Data = null, bool State = false)
{
    private const int SubKinds = 256;

    public RoomEvent Event => (RoomEvent)((int)Act / SubKinds);

    /// <summary>What a joiner has typed. It is not passed on.</summary>
    public string Password { get; init; } = "";
    public int Size => Data?.Length ?? 0;

    /// <summary>In memory. Most have no data at all.</summary>
    public int KeptSize => Size + sizeof(char) * ClientId.Length + RoomLimits.AroundAFrame;

    public string Text => Encoding.UTF8.GetString(Data ?? []);

    public static RoomNote Read(RoomEvent what, byte[] bytes)
    {
        var fields = Pack.Read(bytes);
        var act = (RoomAct)((int)what * SubKinds + Math.Clamp(fields.Number(3), -1, SubKinds - 1));
        if (!Enum.IsDefined(act))
            throw new InvalidDataException($"{what} has no such sub-kind");
        var id = fields.Id(2);
        if (act != RoomAct.LockedJoin)
            return new(act, id, fields.Bytes(0), fields.Flag(1));
        var join = Pack.Read(fields.Bytes(0));
        return new(RoomAct.Join, id, join.Bytes(0)) { Password = join.Text(1) };
    }

    public static RoomNote Refusal(RoomAct act, string reason) => new(act, Data: Encoding.UTF8.GetBytes(reason));

    public byte[] ToBytes() => Pack.Write([Data ?? [], State, ClientId, (int)Act % SubKinds]);

    public Frame ToFrame() => Service.Rooms.Frame(Event, ToBytes());
}
