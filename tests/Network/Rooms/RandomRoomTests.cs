namespace Hexmarch.Tests;

/// <summary>
/// Players who do anything in a room while their lines break, their games die and the server stands still. When all works again,
/// everybody must know the same room, and be able to play in it.
/// </summary>
public sealed class RandomRoomTests : NetworkTest
{
    private const int SideBySide = 48;

    /// <summary>Seconds. Whoever is away for less keeps the place in a battle.</summary>
    private const double ShortAbsence = 50;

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
    public void WhoeverComesBackInTimePlaysOn()
    {
        Play("1-100", Draw);

        static List<RoomStep> Draw(Random random)
        {
            var steps = RoomStep.DrawBattle(random, RoomStep.OfServerBattles);
            var share = Math.Min(1, 0.99 * ShortAbsence / AbsenceIn(steps));
            return steps.ConvertAll(step => step with { Outage = Math.Round(share * step.Outage, 1) });
        }
    }

    private void Play(string seeds, Func<Random, List<RoomStep>> draw) =>
        new RoomSeeds(SideBySide, draw, (_, steps) => Play(steps)).Play(seeds);

    private string? Play(List<RoomStep> steps)
    {
        var folder = _folder.At($"{Interlocked.Increment(ref _rooms)}");
        using var server = new RestlessServer(new(folder) { Time = _time });
        var numbers = Enumerable.Range(0, RandomRoom.Players);
        List<OnlineRoomPlayer> players = [.. numbers.Select(_ => new OnlineRoomPlayer(server, _time))];
        using var room = new RandomRoom([.. players], _time, wait: () => Thread.Sleep(4));
        var problem = room.Play(steps) ?? FindWrongEnd(players, steps);
        return problem is null ? null : $"{problem}\n  {string.Join("\n  ", players)}\n";
    }

    private static double AbsenceIn(List<RoomStep> steps) =>
        steps.Where(step => step.BreaksLine).Sum(step => step.Outage);

    /// <summary>
    /// All who have seen the end of a battle have read the same result, and nobody has lost a battle to a short outage.
    /// </summary>
    private static string? FindWrongEnd(List<OnlineRoomPlayer> players, List<RoomStep> steps)
    {
        var mayBeLost =
            AbsenceIn(steps) > ShortAbsence || steps.Exists(step => step.Action == RoomAction.ServerRestarts);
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
