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
    /// <summary>What has split rooms and battles. Three players have met in a room.</summary>
    public static readonly TheoryData<string, RoomStep[]> Accidents = new()
    {
        { "somebody's game dies while the line of another one stalls", [Break(1, Stall, 8), Do(2, Restart)] },
        {
            "one leaves and the others begin while the line of a third is silent",
            [Break(1, Silence, 25, 0), Do(2, Restart, 1), Do(0, Start, 7)]
        },
        {
            "a slow line breaks as the battle begins",
            [Break(2, Slow, 12, 7), Do(0, Start, 1), Break(2, Silence, 12, 2)]
        },
        {
            "one leaves a battle as it begins, and the game of the other dies after its end",
            [Do(2, Leave, 2), Do(0, Start, 2), Do(0, Leave, 1), Do(1, Restart, 7)]
        },
        {
            "a battle begins and ends while somebody's line is silent",
            [Do(2, Leave), Break(1, Silence, 25, 2), Do(0, Start, 7), Do(0, End)]
        },
        { "the server starts again while a link is silent", [Break(1, SilenceOneLink, 25, 2), Do(2, ServerRestarts)] },
        { "of the master's links one falls silent in a battle", [Do(0, Start, 7), Break(0, SilenceOneLink, 12)] },
        {
            "frames are lost with a link of the next master, and the answer takes long",
            [Do(0, Start, 7), Break(1, Slow, 20), Break(1, SilenceOneLink, 3, 2.9), Do(0, Leave)]
        },
        {
            "the end of a battle is lost with the line of its master",
            [Do(2, Leave, 1), Do(0, Start, 7), Do(0, End, 0.1), Break(0, Silence, 2)]
        },
        {
            "the end of a battle is lost, and its master goes back to the room before the line works again",
            [Do(2, Leave, 1), Do(0, Start, 7), Break(0, Silence, 1, 0.8), Do(0, End)]
        },
        {
            "the end of a battle is lost, and its master begins the next one",
            [Do(2, Leave, 1), Do(0, Start, 7), Do(0, End), Break(0, Silence, 4, 2.6), Do(0, Start, 7)]
        },
        {
            "the end of a battle is lost, and another one leads it when the line of its master works again",
            [Do(2, Leave, 1), Do(0, Start, 7), Do(0, End), Break(0, Silence, 8)]
        },
        {
            "the end of a battle is lost with one link of its master",
            [Do(2, Leave, 1), Do(0, Start, 7), Do(0, End), Break(0, SilenceOneLink, 8)]
        },
        {
            "the last change before a battle is lost with one link of a member",
            [
                Do(3, Join, 0.1),
                Break(2, ServerHangs, 5.5, 0),
                Do(2, Leave, 0.5),
                Do(0, Start, 4.96),
                Do(1, CutOneLink, 7),
            ]
        },
        {
            "a goodbye is lost twice",
            [Break(0, Silence, 2, 1), Do(0, Leave, 0.1), Break(0, ServerHangs, 0.3, 1), Break(0, Cut, 5.5)]
        },
        {
            "a join has no answer, and its goodbye is lost twice",
            [Do(3, Join, 0.1), Break(3, Silence, 8, 8.1), Break(3, Silence, 8)]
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
    public void AllSeeTheSameWhen(string what, RoomStep[] steps)
    {
        List<RoomStep> before = [Do(0, Create, 1), Do(1, Join, 2), Do(2, Join, 2)];
        var problem = Play(1, [.. before, .. steps]).Problem;
        Assert.True(problem is null, $"{what}: {problem}");
    }

    [Fact]
    public void ASeedDoesTheSameEachTime()
    {
        var steps = DrawBattle(new(1), OfServerBattles);
        var traces = new long[8];
        Parallel.For(0, traces.Length, run => traces[run] = Play(1, steps).Trace);
        Assert.Single(traces.Distinct());
    }

    [Fact]
    public void WhateverHappensEverybodyIsInTheSameRoomAfterwards() => Play(random => Draw(random, OnServer));

    [Fact]
    public void WhoeverComesBackInTimePlaysOn() => Play(random => DrawBattle(random, OfServerBattles));

    private void Play(Func<Random, List<RoomStep>> draw) =>
        new RoomSeeds(Environment.ProcessorCount, draw, (seed, steps) => Play(seed, steps).Problem).Play(
            TestRun.IsLong ? "1-2000" : "1-50"
        );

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
