namespace Hexmarch.Tests;

/// <summary>
/// Players who do anything in a room while their lines break, their games die and the server stands still. When all works again,
/// everybody must know the same room, and be able to play in it.
/// </summary>
public sealed class RandomRoomTests : NetworkTest
{
    private const int SideBySide = 48;

    private readonly DataFolder _folder = new();
    private readonly FastTime _time = new(speed: 5);
    private int _rooms;

    public RandomRoomTests()
    {
        Own(_folder);
        Errors.Allow("TransferMaster failed");
        // A server that stands still keeps some.
        ThreadPool.GetMinThreads(out var threads, out var ports);
        ThreadPool.SetMinThreads(8 * SideBySide, ports);
        AtEnd(() => ThreadPool.SetMinThreads(threads, ports));
    }

    [LongFact]
    public void WhateverHappensEverybodyIsInTheSameRoomAfterwards() =>
        Play("1-150", random => RoomStep.Draw(random, RoomStep.OnServer));

    [LongFact]
    public void WhoeverComesBackInTimePlaysOn() =>
        Play("1-100", random => RoomStep.DrawBattle(random, RoomStep.OfServerBattles));

    private void Play(string seeds, Func<Random, List<RoomStep>> draw) =>
        new RoomSeeds(SideBySide, draw, (_, steps) => Play(steps)).Play(seeds);

    private string? Play(List<RoomStep> steps)
    {
        var folder = _folder.At($"{Interlocked.Increment(ref _rooms)}");
        using var server = new RestlessServer(new(folder) { Time = _time });
        var numbers = Enumerable.Range(0, RandomRoom.Players);
        List<OnlineRoomPlayer> players = [.. numbers.Select(_ => new OnlineRoomPlayer(server, _time))];
        using var room = new RandomRoom([.. players], _time, wait: () => Thread.Sleep(4));
        var mayBeLost =
            RoomStep.AbsenceIn(steps) > RoomStep.ShortAbsence
            || steps.Exists(step => step.Action == RoomAction.ServerRestarts);
        var problem = room.Play(steps) ?? room.FindWrongEnd(mayBeLost);
        return problem is null ? null : $"{problem}\n  {string.Join("\n  ", players)}\n";
    }
}
