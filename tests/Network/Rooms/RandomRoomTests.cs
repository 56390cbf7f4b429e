namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using Hexmarch.Servers;

/// <summary>
/// Players who do anything in a room while their lines break. When all lines work again, everybody must know the same room, and be
/// able to play in it. HEXMARCH_ROOMS=17 or 100-299 plays other seeds.
/// </summary>
public sealed class RandomRoomTests : ServerTest
{
    private const int SideBySide = 24;

    public RandomRoomTests()
    {
        Time = new FastTime(RandomRoom.Speed);
        Sockets = new SocketOptions
        {
            TcpPort = 0,
            ConnectionsOfAnAddress = int.MaxValue,
            BytesPerSecond = int.MaxValue,
        };
        Errors.Allow("TransferMaster failed");
        Errors.Allow("SendFrame: ");
        Errors.Allow("RequestFrameSync: ");
    }

    [LongFact]
    public void WhateverHappensEverybodyIsInTheSameRoomAfterwards()
    {
        var seeds = (Environment.GetEnvironmentVariable("HEXMARCH_ROOMS") ?? "1-200")
            .Split('-')
            .Select(int.Parse)
            .ToArray();
        var runs = Enumerable
            .Range(seeds[0], seeds[^1] - seeds[0] + 1)
            .Select(seed => (seed, RoomStep.Draw(new(seed))));
        var failures = PlayAll(runs).Select(Shorten).ToList();
        Assert.True(failures.Count == 0, string.Join("\n\n", failures));
    }

    /// <summary>Leaves out the steps without which the room is broken all the same.</summary>
    private string Shorten((int Seed, List<RoomStep> Steps, string Problem) failure)
    {
        while (true)
        {
            var (seed, steps, _) = failure;
            var shorter = PlayAll(steps.Select(left => (seed, steps.Where(step => step != left).ToList())));
            if (shorter.Count == 0)
                return $"seed {seed}: {failure.Problem}\n  {string.Join("\n  ", steps)}";
            // Most often all those that could be left out one by one are needless together.
            var needed = steps.Where(step => shorter.TrueForAll(run => run.Steps.Contains(step))).ToList();
            failure = PlayAll([(seed, needed)]).Concat(shorter).First();
        }
    }

    /// <summary>The runs that fail. Each has a thread of its own, which sleeps most of the time.</summary>
    private List<(int Seed, List<RoomStep> Steps, string Problem)> PlayAll(IEnumerable<(int, List<RoomStep>)> runs)
    {
        var waiting = new ConcurrentQueue<(int Seed, List<RoomStep> Steps)>(runs);
        var failures = new ConcurrentBag<(int Seed, List<RoomStep>, string)>();
        var server = Server;
        var threads = Enumerable.Range(0, Math.Min(SideBySide, waiting.Count)).Select(_ => new Thread(Play)).ToList();
        threads.ForEach(thread => thread.Start());
        threads.ForEach(thread => thread.Join());
        return [.. failures.OrderBy(failure => failure.Seed)];

        void Play()
        {
            while (waiting.TryDequeue(out var run))
            {
                using var room = new RandomRoom(server, $"{Guid.NewGuid()}", Time);
                if (room.Play(run.Steps) is { } problem)
                    failures.Add((run.Seed, run.Steps, problem));
            }
        }
    }
}
