namespace Hexmarch.Tests;

using static RoomAction;
using static RoomStep;

/// <summary>
/// The same as <see cref="RandomRoomTests"/> on the local network, where the master's device plays the server's part. The network is
/// simulated: a thousand rooms take half a minute, and a seed does the same each time.
/// </summary>
public sealed class RandomLocalRoomTests : NetworkTest
{
    /// <summary>What players have once suffered from. Three have begun a battle, which ends when the host leaves it.</summary>
    public static readonly TheoryData<string, RoomStep[]> Accidents = new()
    {
        { "leaves while the line is broken for a moment", [Break(1, Silence, 0.3), Do(1, Leave)] },
        { "leaves while the host has no cable", [Break(0, Cut, 8), Do(1, Leave)] },
        { "misses the end with the line of the host", [Break(0, Silence, 12), Do(0, Leave)] },
        { "misses the end, and the host leaves the room too", [Break(1, Cut, 25), Do(0, Leave, 6), Do(0, Leave)] },
        { "leaves while another one gets a new address", [Do(2, Leave), Do(1, NewAddress)] },
        {
            "leaves as the battle ends, while another one with a new address cannot hear it",
            [Do(2, NewAddress, 0.1), Break(0, Cut, 2), Do(1, Leave, 0.5), Do(0, Leave)]
        },
        { "plays on when the host gets a new address", [Do(0, NewAddress, 7)] },
        { "gets a new address together with the host", [Do(0, NewAddress), Do(1, NewAddress, 7)] },
        {
            "has just found the host again from a new address when the host gets one too",
            [Do(1, NewAddress), Break(0, Deafen, 6, 6.16), Do(0, NewAddress, 7)]
        },
        {
            "does not hear the host, who gets two new addresses while the battle is loaded",
            [
                Do(0, Leave, 6),
                Do(0, Start, 1),
                Do(0, NewAddress, 0.1),
                Do(0, SecondAddress, 1),
                Do(0, NewAddress),
                Break(1, Deafen, 5.5, 7),
            ]
        },
        { "does not hear the host, who begins again", [Do(0, Leave, 6), Break(1, Deafen, 25), Do(0, Start, 7)] },
        {
            "is away when another one has come back",
            [Do(0, Leave, 6), Break(2, Cut, 2), Do(0, Start, 1.5), Break(1, Cut, 25)]
        },
        { "opens another room while the host is away", [Break(0, Silence, 12, 3), Do(1, Leave, 1), Do(1, Create, 1)] },
        { "opens another room after a crash, and misses the end", [Do(1, Restart), Do(0, Leave, 1), Do(1, Create, 1)] },
        {
            "does not hear the start at first, and then loses the line",
            [Do(0, Leave, 6), Do(0, Start), Break(1, Deafen, 0.1, 0.5), Break(1, Cut, 25)]
        },
    };

    private readonly SimulatedNetwork _network = new(new(1));

    [Theory]
    [MemberData(nameof(Accidents))]
    public void NobodyWaitsInVainWhenAGuest(string what, RoomStep[] steps)
    {
        List<RoomStep> before = [Do(0, Create, 1), Do(1, Join, 2), Do(2, Join, 2), Do(0, Start, 7)];
        var problem = PlaySeed(1, [.. before, .. steps], PlayOn);
        Assert.True(problem is null, $"{what}: {problem}");
    }

    /// <summary>His own plug still has a signal, and the next switch hangs.</summary>
    [Fact]
    public void NobodyWinsWhenThePacketsOfTheHostAreLost()
    {
        LocalRoomPlayer[] players =
        [
            .. Enumerable.Range(0, 3).Select(number => new LocalRoomPlayer(_network, number, 1)),
        ];
        using var room = new RandomRoom([.. players], _network, () => _network.Pass(TimeSpan.FromMilliseconds(20)));
        room.Play([Do(0, Create, 1), Do(1, Join, 2), Do(2, Join, 2), Do(0, Start, 7), Break(0, Silence, 75)]);
        Assert.All(players, player => Assert.Null(player.Ends[0].Result));
    }

    /// <summary>He could keep the others from every battle, and the host would not know whom to send away.</summary>
    [Fact]
    public void WhoeverAnswersTooLateForABattleIsNamed()
    {
        var (host, guest) = OpenRoomOfTwo();
        var guests = host.Rooms.GetAllClient();
        Assert.True(Assert.Single(guests).isReady);

        guest.Latency = TimeSpan.FromSeconds(1.3);
        Pass(seconds: 5, [host, guest], () => guests[0].isSilent);
        Assert.False(guests[0].isSilent);
        host.Start();
        Pass(seconds: 10, [host, guest], () => guests[0].isSilent);
        Assert.True(guests[0].isSilent);
        Assert.False(host.Rooms.IsRunning());
    }

    /// <summary>As on a busy computer. The others would wait for that guest without end.</summary>
    [Theory]
    [InlineData(15)]
    [InlineData(5)]
    public void AHostWhoStandsStillNowAndThenLetsGoOfAGuestWhoIsGone(int secondsBetween)
    {
        var (host, guest) = OpenRoomOfTwo();
        host.Start();
        Pass(seconds: 7, [host, guest]);
        guest.Restart();
        Pass(seconds: 15, [host]);
        Assert.Single(host.Rooms.GetAllClient());
        for (var awake = 0; awake < 60; awake += secondsBetween)
        {
            Pass(seconds: 1.6, awake: []);
            Pass(secondsBetween, [host]);
        }
        Assert.Empty(host.Rooms.GetAllClient());
    }

    /// <summary>
    /// After an outage each computer has to resolve the other's address again. So the line may recover in one direction first, when the
    /// other side has already given the link up.
    /// </summary>
    [Theory]
    [InlineData(9.5, 11.5)]
    [InlineData(11.5, 9.5)]
    public void NobodyStaysInAWaitingRoomWithoutTheOtherWhenALineWorksInOneDirectionFirst(double host, double guest)
    {
        var players = OpenRoomOfTwo();
        players.Host.Break(Break(0, Mute, host));
        players.Guest.Break(Break(1, Mute, guest));
        Pass(seconds: 13, [players.Host, players.Guest]);
        Assert.Null(players.Guest.Rooms.CurrentRoom);
        Assert.Empty(players.Host.Rooms.GetAllClient());
    }

    /// <summary>The battle could not tell him any more that it has gone on without him.</summary>
    [Fact]
    public void AGuestWhoHasJustWokenDoesNotTakeTheOwnSleepForALostHost()
    {
        var (host, guest) = OpenRoomOfTwo();
        host.Start();
        Pass(seconds: 7, [host, guest]);
        guest.Break(Break(1, Silence, 70));
        Pass(seconds: 70, [host]);
        Pass(seconds: 3, [host, guest]);
        Assert.True(guest.Rooms.IsRunning());
    }

    [LongFact]
    public void WhateverHappensEverybodyIsInTheSameRoomAfterwards() =>
        Play(
            "1-2000",
            random => Draw(random, OnLocalNetwork),
            static (room, steps) => room.Play(steps) ?? room.FindWrongEnd(mayBeLost: true)
        );

    [LongFact]
    public void WhoeverComesBackInTimePlaysOn() => Play("1-2000", random => DrawBattle(random, OfLocalLines), PlayOn);

    /// <summary>A host, and a guest who is ready for the battle.</summary>
    private (LocalRoomPlayer Host, LocalRoomPlayer Guest) OpenRoomOfTwo()
    {
        var host = Own(new LocalRoomPlayer(_network, 0, 1));
        var guest = Own(new LocalRoomPlayer(_network, 1, 1));
        host.Create();
        guest.SeeksRoom = true;
        Pass(seconds: 5, [host, guest]);
        return (host, guest);
    }

    /// <summary>The games of all others stand still.</summary>
    private void Pass(double seconds, LocalRoomPlayer[] awake, Func<bool>? isOver = null)
    {
        var end = _network.GetUtcNow().AddSeconds(seconds);
        while (_network.GetUtcNow() < end && isOver?.Invoke() != true)
        {
            Array.ForEach(awake, player => player.Pump());
            _network.Pass(TimeSpan.FromMilliseconds(20));
        }
    }

    private static string? PlayOn(RandomRoom room, List<RoomStep> steps) =>
        room.Play(steps) ?? room.FindWrongEnd(mayBeLost: false);

    private static void Play(
        string seeds,
        Func<Random, List<RoomStep>> draw,
        Func<RandomRoom, List<RoomStep>, string?> play
    )
    {
        new RoomSeeds(Environment.ProcessorCount, random => draw(random).ConvertAll(Wait), PlaySteps).Play(seeds);

        string? PlaySteps(int seed, List<RoomStep> steps) => PlaySeed(seed, steps, play);

        // Whoever loses the line in the very moment of the start has missed it.
        static RoomStep Wait(RoomStep step) =>
            step.Action == Start ? step with { Pause = Math.Max(step.Pause, 0.1) } : step;
    }

    private static string? PlaySeed(int seed, List<RoomStep> steps, Func<RandomRoom, List<RoomStep>, string?> play)
    {
        var network = new SimulatedNetwork(new(seed));
        var players = Enumerable
            .Range(0, RandomRoom.Players)
            .Select(number => new LocalRoomPlayer(network, number, seed));
        using var room = new RandomRoom([.. players], network, wait: () => network.Pass(TimeSpan.FromMilliseconds(20)));
        return play(room, steps);
    }
}
