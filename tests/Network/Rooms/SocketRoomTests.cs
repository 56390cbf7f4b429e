namespace Hexmarch.Tests;

/// <summary>
/// The same as <see cref="RandomRoomTests"/> over real sockets, at five times the speed of the real clock. The machine's load changes what
/// happens, so a failure may not come again.
/// </summary>
public sealed class SocketRoomTests : NetworkTest
{
    private const int SideBySide = 12;

    private readonly DataFolder _folder = new();
    private readonly FastTime _time = new(speed: 5);
    private int _rooms;

    public SocketRoomTests()
    {
        Own(_folder);
        Errors.Allow("TransferMaster failed");
        // A server that stands still keeps some.
        ThreadPool.GetMinThreads(out var threads, out var ports);
        ThreadPool.SetMinThreads(8 * SideBySide, ports);
        AtEnd(() => ThreadPool.SetMinThreads(threads, ports));
    }

    [LongFact]
    public void EverybodyIsInTheSameRoomAfterwards() =>
        new RoomSeeds(SideBySide, random => RoomStep.Draw(random, RoomStep.OverSockets), Play).Play("1-24");

    private string? Play(int seed, List<RoomStep> steps)
    {
        var folder = _folder.At($"{Interlocked.Increment(ref _rooms)}");
        using var server = new RestlessServer(new(folder) { Time = _time });
        return OnlineRoomPlayer.PlayRoom(
            server.Server,
            () => new SocketComputer(server),
            _time,
            new(seed),
            wait: () => Thread.Sleep(4),
            steps
        );
    }
}
