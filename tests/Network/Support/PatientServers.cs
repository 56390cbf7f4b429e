namespace Hexmarch.Tests;

using Hexmarch.Servers;

public static class PatientServers
{
    private static readonly TimeSpan Never = TimeSpan.FromHours(1);

    /// <summary>No timeout of the centre runs out, however long a busy machine holds a test up.</summary>
    public static SocketOptions Sockets { get; } =
        new()
        {
            SilentLink = Never,
            SessionWithoutLink = Never,
            SeatInMatch = Never,
            MasterAway = Never,
            SilentMaster = Never,
            IdleMaster = Never,
            LoadingMaster = Never,
            LoadingStarter = Never,
            BotsAfter = Never,
            SilentInQueue = Never,
            RoomSetUp = Never,
        };
}
