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
}

public enum SyncSubType : byte
{
    Request,
    Response,
    Ack,
}
