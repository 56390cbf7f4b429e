namespace Hexmarch.Tests;

using Hexmarch.Servers;

/// <summary>
/// Players who do anything in a room while their lines break, their games die and the server stands still. When all works again,
/// everybody must know the same room, and be able to play in it.
/// </summary>
public sealed class RandomRoomTests : NetworkTest
{
    private const int SideBySide = 48;

    /// <summary>Seconds. Whoever is away for less keeps the place in a battle.</summary>
    private const double ShortAbsence = 50;

    [LongFact]
    public void WhateverHappensEverybodyIsInTheSameRoomAfterwards()
    {
        using var folder = new DataFolder();
        var time = new FastTime(speed: 5);
        var rooms = 0;
        Errors.Allow("TransferMaster failed");
        // A server that stands still keeps some.
        ThreadPool.GetMinThreads(out var threads, out var ports);
        ThreadPool.SetMinThreads(8 * SideBySide, ports);
        AtEnd(() => ThreadPool.SetMinThreads(threads, ports));
        new RoomSeeds(SideBySide, random => RoomStep.Draw(random, RoomStep.OnServer), Play).Play("1-200");

        string? Play(int seed, List<RoomStep> steps)
        {
            var options = new ServerOptions(folder.At($"{Interlocked.Increment(ref rooms)}")) { Time = time };
            using var server = new RestlessServer(options);
            var numbers = Enumerable.Range(0, RandomRoom.Players);
            List<OnlineRoomPlayer> players = [.. numbers.Select(_ => new OnlineRoomPlayer(server, time))];
            using var room = new RandomRoom([.. players], time, wait: () => Thread.Sleep(4));
            var problem = room.Play(steps) ?? FindWrongEnd(players, steps);
            return problem is null ? null : $"{problem}\n  {string.Join("\n  ", players)}\n";
        }
    }

    /// <summary>
    /// All who have seen the end of a battle have read the same result, and nobody has lost a battle to a short outage.
    /// </summary>
    private static string? FindWrongEnd(List<OnlineRoomPlayer> players, List<RoomStep> steps)
    {
        var absence = steps.Where(step => step.BreaksLine).Sum(step => step.Outage);
        var mayBeLost = absence > ShortAbsence || steps.Exists(step => step.Action == RoomAction.ServerRestarts);
        // Whoever was there alone may have begun the battle without a line.
        var battles = players
            .SelectMany(player => player.Ends)
            .GroupBy(end => end.Battle)
            .Where(ends => ends.Count() > 1);
        foreach (var ends in battles)
        {
            var isLost = ends.Any(end => end.Error is not (null or "start_lost" or "no_opponent"));
            if (isLost && !mayBeLost || ends.Select(end => end.Result).OfType<string>().Distinct().Count() > 1)
                return $"ends of one battle: {string.Join(", ", ends.Select(end => end.Result ?? end.Error))}";
        }
        return null;
    }
}
