namespace Kiv.Halvex.Network;

/// <summary>
/// The places of a room, and its largest messages in bytes. The centre and the games drop larger ones, since every player can send any.
/// </summary>
public static class RoomLimits
{
    public const int Places = 16;

    /// <summary>
    /// Joins of one address, whose players may fill the room and come back twice. Each departure is a notice on the screens of the others,
    /// so whoever comes and goes all the time has to wait.
    /// </summary>
    public const int JoinsAtOnce = 3 * Places;
    public const double JoinsPerSecond = 0.2;

    /// <summary>Why such a joiner is refused.</summary>
    public const string TooManyJoins = "too_many_joins";

    /// <summary>What a member tells the room, such as "ready". Each makes the master's game seat everybody anew.</summary>
    public const int NewsAtOnce = 40,
        NewsPerSecond = 4;

    /// <summary>Lines of a member. Those that were written during an outage come together.</summary>
    public const int ChatAtOnce = 40,
        ChatPerSecond = 1;

    /// <summary>What a member says to the master of the match. A command has some dozens of bytes.</summary>
    public const int FromMember = 8 << 10;

    /// <summary>A larger message to the master counts as several.</summary>
    public const int UsualFromMember = 256;

    /// <summary>A game sends the master a few messages a second, and after an outage what it has kept.</summary>
    public const int FromMemberAtOnce = 200,
        FromMemberPerSecond = 40;

    /// <summary>What the master says to members. The result of a match with eight sides has some KB.</summary>
    public const int FromMaster = 64 << 10;

    /// <summary>The data of a room, with that of all its players. A usual one has 1 or 2 KB.</summary>
    public const int Room = 64 << 10;

    /// <summary>
    /// The data of all rooms in the list. Everybody who looks at it decodes all of it once a second, which takes 50 to 150 ms.
    /// </summary>
    public const int List = 256 << 10;

    /// <summary>A player's data in a room: 400 bytes with all heroes. That of sixteen players must fit into the room.</summary>
    public const int Member = 3 << 10;

    /// <summary>The values in it. One with all heroes has about 100. Those of all seats must fit into the room, or nobody could read it.</summary>
    public const int ValuesOfMember = 250;

    public const int ChatLine = 1 << 10;

    /// <summary>What may come with a record: its version, or the password that a joiner has typed.</summary>
    private const int AroundData = 200;

    public const int Frame = 64 << 10;

    /// <summary>What keeping and sending a frame costs beside its content.</summary>
    public const int AroundAFrame = 100;

    /// <summary>All frames of a match. An hour has 18,000, and takes 3 MB.</summary>
    public const int Match = 16 << 20;

    /// <summary>
    /// Frames; three minutes. Whoever gives up a ranked match before has quit it. Later, such a player may have been beaten.
    /// </summary>
    public const int EarlyInMatch = 900;

    /// <summary>
    /// The data of a message from a player to a room. The centre and the host of a room on the local network drop a larger one before
    /// anything else.
    /// </summary>
    public static int LargestOf(RoomType kind, byte subKind) =>
        (kind, subKind) switch
        {
            (RoomType.Create, _) => Room + Member + AroundData,
            (RoomType.Join, (byte)JoinSubType.Locked) => Member + AroundData,
            (RoomType.Change, (byte)ChangeSubType.Room) => Room,
            (RoomType.Change, (byte)ChangeSubType.Chat) => ChatLine,
            (RoomType.Process, (byte)ProcessSubType.ToClient) => FromMember,
            (RoomType.Process, _) => FromMaster,
            // The player's record, or less.
            _ => Member,
        };
}
