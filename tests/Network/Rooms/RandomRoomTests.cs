namespace Hexmarch.Tests;

using static RoomAction;
using static RoomStep;

/// <summary>
/// Players who do anything in a room while their lines break, their games die and the server stands still. When all works again,
/// everybody must know the same room, and be able to play in it. The servers, the players' games and their matches are real, on a simulated
/// clock and without sockets: a seed does the same each time.
/// </summary>
public sealed class RandomRoomTests : NetworkTest
{
    /// <summary>What has split battles. Three have begun one.</summary>
    public static readonly TheoryData<string, RoomStep[]> Accidents = new()
    {
        { "of the master's links one falls silent", [Break(0, SilenceOneLink, 12)] },
        {
            "frames are lost with a link of the next master, and the answer takes long",
            [Break(1, Slow, 20), Break(1, SilenceOneLink, 3, 2.9), Do(0, Leave)]
        },
    };

    private readonly DataFolder _folder = new();
    private int _rooms;

    public RandomRoomTests()
    {
        Own(_folder);
        Errors.Allow("TransferMaster failed");
    }

    [Theory]
    [MemberData(nameof(Accidents))]
    public void AllSeeTheSameBattleWhen(string what, RoomStep[] steps)
    {
        List<RoomStep> before = [Do(0, Create, 1), Do(1, Join, 2), Do(2, Join, 2), Do(0, Start, 7)];
        var problem = Play(1, [.. before, .. steps]).Problem;
        Assert.True(problem is null, $"{what}: {problem}");
    }

    [Fact]
    public void ASeedDoesTheSameEachTime()
    {
        var steps = RoomStep.Draw(new(1), OnServer);
        var traces = new long[8];
        Parallel.For(0, traces.Length, run => traces[run] = Play(1, steps).Trace);
        Assert.Single(traces.Distinct());
    }

    [LongFact]
    public void WhateverHappensEverybodyIsInTheSameRoomAfterwards() =>
        Play("1-2000", random => RoomStep.Draw(random, OnServer));

    [LongFact]
    public void WhoeverComesBackInTimePlaysOn() => Play("1-2000", random => DrawBattle(random, OfServerBattles));

    private void Play(string seeds, Func<Random, List<RoomStep>> draw) =>
        new RoomSeeds(Environment.ProcessorCount, draw, (seed, steps) => Play(seed, steps).Problem).Play(seeds);

    private (string? Problem, long Trace) Play(int seed, List<RoomStep> steps)
    {
        var time = new SimulatedTime();
        var random = new Random(seed);
        using var server = new SimulatedServer(_folder.At($"{Interlocked.Increment(ref _rooms)}"), time);
        var problem = OnlineRoomPlayer.PlayRoom(
            server.Server,
            () => new SimulatedComputer(server, time, random),
            time,
            random,
            wait: () => time.Pass(TimeSpan.FromMilliseconds(20)),
            steps
        );
        return (problem, time.Trace);
    }
}
