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

/// <summary>
/// An event of the room service with its sub-kind in the lower byte. The game has the numbers of both.
/// </summary>
public enum RoomAct
{
    Create = (int)RoomType.Create << 8,
    Join = (int)RoomType.Join << 8 | (int)JoinSubType.Normal,
    Back = (int)RoomType.Join << 8 | (int)JoinSubType.Back,

    /// <summary>Read as Join, with <see cref="RoomNote.Password"/>.</summary>
    LockedJoin = (int)RoomType.Join << 8 | (int)JoinSubType.Locked,
    JoinResponse = (int)RoomType.JoinResponse << 8,
    Leave = (int)RoomType.Exit << 8 | (int)ExitSubType.Leave,
    Kick = (int)RoomType.Exit << 8 | (int)ExitSubType.Kick,
    Disband = (int)RoomType.Exit << 8 | (int)ExitSubType.Disband,
    Ready = (int)RoomType.Control << 8 | (int)ControlSubType.Ready,
    Start = (int)RoomType.Control << 8 | (int)ControlSubType.Start,
    End = (int)RoomType.Control << 8 | (int)ControlSubType.End,
    ChangeMember = (int)RoomType.Change << 8 | (int)ChangeSubType.Client,
    ChangeRoom = (int)RoomType.Change << 8 | (int)ChangeSubType.Room,
    MasterSwitch = (int)RoomType.Change << 8 | (int)ChangeSubType.MasterSwitch,
    TransferMaster = (int)RoomType.Change << 8 | (int)ChangeSubType.TransferMaster,
    Chat = (int)RoomType.Change << 8 | (int)ChangeSubType.Chat,
    Line = (int)RoomType.Change << 8 | (int)ChangeSubType.Line,
    FromMember = (int)RoomType.Process << 8 | (int)ProcessSubType.ToClient,
    FromMaster = (int)RoomType.Process << 8 | (int)ProcessSubType.ToMaster,
    Find = (int)RoomType.Discovery << 8 | (int)DiscoverySubType.Find,
    RoomList = (int)RoomType.Discovery << 8 | (int)DiscoverySubType.Notice,
    AskForFrames = (int)RoomType.Sync << 8 | (int)SyncSubType.Request,
    Frames = (int)RoomType.Sync << 8 | (int)SyncSubType.Response,
    FrameAck = (int)RoomType.Sync << 8 | (int)SyncSubType.Ack,
}

/// <summary>A room message. What its fields mean depends on the act.</summary>
public sealed record RoomNote(RoomAct Act, string ClientId = "", byte[]? Data = null, bool State = false)
{
    private const int SubKinds = 256;

    public RoomEvent Event => (RoomEvent)((int)Act / SubKinds);

    /// <summary>What a joiner has typed. It is not passed on.</summary>
    public string Password { get; init; } = "";
    public int Size => Data?.Length ?? 0;

    /// <inheritdoc cref="RoomLimits.LargestOf"/>
    public int Largest => RoomLimits.LargestOf((RoomType)Event, (byte)((int)Act % SubKinds));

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
