namespace Kiv.Halvex.Network;

/// <summary>The kind of a room message; on the wire it is the event number of the room service.</summary>
public enum RoomType : byte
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

    /// <summary>Only on the local network.</summary>
    Seat,
}

public enum RoomTarget : byte
{
    /// <summary>The member that the message names.</summary>
    Client,
    Master,

    /// <summary>Every member but the master.</summary>
    RoomClients,
    All,

    /// <summary>Everybody within reach, in the room or not.</summary>
    Broadcast,
}

public enum JoinSubType : byte
{
    Normal,
    Back,

    /// <summary>As Normal, with a password: the data is a <see cref="LockedJoinRequest"/>.</summary>
    Locked,
}

public enum ExitSubType : byte
{
    Leave,
    Kick,
    Disband,
    Disconnect,
}

public enum ControlSubType : byte
{
    Ready,
    Start,
    End,
}

public enum ChangeSubType : byte
{
    Client,
    Room,
    MasterSwitch,
    TransferMaster,
    Chat,

    /// <summary>The line of the named member has broken, or with a state of true works again.</summary>
    Line,
}

/// <summary>The names mislead: ToClient marks a message from a member, ToMaster one from the master.</summary>
public enum ProcessSubType : byte
{
    ToClient,
    ToMaster,
}

public enum DiscoverySubType : byte
{
    Find,
    Notice,
    Remove,

    /// <summary>A guest of a running match has another address, and proves that it knows the secret of its seat.</summary>
    Moved,
}

/// <summary>What is said about a member's seat in a match that runs on the host's device.</summary>
public enum SeatSubType : byte
{
    /// <summary>The host gives a new member the secret of its seat. The member answers with the port on which its device listens.</summary>
    Given,

    /// <summary>A game that has started again asks how long its seat is still kept, and is answered in seconds.</summary>
    Ask,

    /// <summary>It takes the seat back.</summary>
    Return,
    GiveUp,

    /// <summary>The host calls from another address, and proves that it knows the secret.</summary>
    HostMoved,
}

public enum SyncSubType : byte
{
    Request,
    Response,
    Ack,
}
