/*
 * Plays matches on the simulation itself and judges them by their outcome: who wins, how many
 * buildings a side holds, which commands were recorded and whether a replay gives the same states.
 * A test loads a Battlefield, fills its seats, hands both with a seed to ComputerMatch and then
 * calls Play or Step, often with a callback that samples the running match. Hashes and Commands
 * turn a match into plain data that can be compared. The log switch and the game's managers are
 * shared by the process, so the constructor prepares them and Dispose puts the switch back.
 */
namespace Hexmarch.Tests;

using System.Runtime.CompilerServices;
using global::Game;
using global::Core.Defines;
using global::Game.AiScript;
using global::Game.Defines;
using Hexmarch.Matches;
using Kiv;

/// <summary>Whole matches between computer players on the game's own maps.</summary>
public sealed class ComputerMatchTests : IDisposable
{
    private const int HalfAnHour = 1800;

    /// <summary>
    /// Field initializers run before the constructor's body, so this holds the value from before
    /// logging is turned off. Dispose needs it because the switch is static and would otherwise
    /// stay off for later tests.
    /// </summary>
    private readonly bool _logs = LogTools.debug;

    public ComputerMatchTests()
    {
        ContentFiles.Use();
        GameCoreManager.single.OnInit();
        LogTools.debug = false;
    }

    public void Dispose() => LogTools.debug = _logs;

    /// <summary>
    /// The second value of a seat runs through 1, 2, 3, 4 and begins again at 1, so a fifth side
    /// would get the same one as the first.
    /// </summary>
    private static Seat[] Sides(params AiMode[] modes) => [.. modes.Select((mode, i) => new Seat(mode, i % 4 + 1))];

    /// <summary>The commands of a record, each with the number of buildings that it names.</summary>
    private static List<(GameAction Code, int Buildings)> Commands(ComputerMatch match) =>
        [
            .. match
                .Core.GameModule.RecordModule.GetData()
                .SelectMany(frame => (object?[])frame!)
                .Select(command => PlayerAction.FromFrame((object?[])command!)!.Value)
                .Select(command => (command.action, command.data is [object?[] builds, ..] ? builds.Length : 1)),
        ];

    /// <summary>The state hash after every tenth frame.</summary>
    private static SortedDictionary<int, int> Hashes(Action<Action<GameCore>> play)
    {
        // Live play and replay both report the running core to a callback, so either can be passed
        // in as the play argument. Sorted keys let two results be compared entry by entry.
        SortedDictionary<int, int> hashes = [];
        play(core =>
        {
            // Frame 0 is left out, so the keys are 10, 20, 30 and so on. A frame that is reported
            // twice keeps its last hash.
            if (core.GameModule.FrameModule.CurrentFrame is var frame && frame > 0 && frame % 10 == 0)
                hashes[frame] = core.GameModule.GameLogicModule.ComputeStateHash();
        });
        return hashes;
    }

    /// <summary>These maps end only with the loss of the capital, so a player must never be left without enemies.</summary>
    [Theory]
    [InlineData("official/$52")]
    [InlineData("official/$54")]
    public void RebelsReturnWhereTheScoreCounts(string map)
    {
        var field = Battlefield.Load(map);
        // All seats are idle from second 0, so no computer disturbs the ownership that is set up
        // below.
        var match = new ComputerMatch(field, [.. Enumerable.Repeat(Seat.IdleAfter(0), field.Seats)], seed: 1);
        var winner = match.Sides.First();
        match.Play(1);
        // A unit of the winner is made on the spot of each foreign building and used to hand it
        // over. That gives one player the whole map without waiting for fights.
        foreach (var build in match.Logic.BuildList.Where(build => !build.IsSelf(winner.account)))
            match.Logic.ChangeBuild(match.Logic.MakeUnit(winner.account, build.GetPosition(), 1, 1, 0, 10)!, build);
        Assert.Equal(match.Logic.BuildList.Count, winner.buildList.Count);

        // The match goes on in single steps up to second 245 although one player owns everything.
        // By then at least one building must belong to rebels.
        while (match.Seconds < 245)
            match.Step();
        Assert.Contains(match.Logic.BuildList, build => build.GetIdentity() == (int)Identity.Rebel);
    }

    /// <summary>
    /// A building that is never full must not keep its computer from sending troops, also after it has been hit or healed.
    /// </summary>
    [Theory]
    [InlineData(AiMode.Easy)]
    [InlineData(AiMode.Hard)]
    public void ComputersExpandWithoutATroopLimitToo(AiMode mode)
    {
        const int Healer = 4;
        Seat[] seats = [.. Enumerable.Repeat(new Seat(mode, Hero: Healer), 3)];
        var match = new ComputerMatch(Battlefield.Load("match/301"), seats, seed: 1);
        // With the limit raised to MaxTroops no building fills up within the 40 seconds, so a
        // computer that waited for a full building would stay at home and miss the lower bound of
        // two buildings below.
        foreach (var build in match.Logic.BuildList)
        {
            build.MaxHealth = GameLogicModule.MaxTroops;
            match.Logic.UpdateBuild(build, null);
        }
        match.Play(40);
        Assert.All(match.Sides, side => Assert.InRange(side.buildList.Count, 2, 20));
    }

    [Fact]
    public void TwoGraphsFightUntilOneHasWon()
    {
        var match = new ComputerMatch(Battlefield.Load("match/103"), Sides(AiMode.Hell, AiMode.Easy), 3);
        // Both values are peaks, gathered by the callback while the match runs, because high
        // buildings and machines may be gone again by the end.
        var grown = 0;
        var machines = 0;
        match.Play(
            HalfAnHour,
            () =>
            {
                grown = Math.Max(grown, match.Logic.BuildList.Max(build => build.ParentLevel));
                machines = Math.Max(machines, match.Logic.UnitList.Count(unit => unit.UnitCategory == 1));
            }
        );
        // The highest level must be exactly 3, and one machine at any time is enough. Without a
        // winner the id is null, so a match that is still open after half an hour fails here too.
        Assert.Equal((1, 3, true), (match.Winner?.id, grown, machines > 0));
        // Graphs run on every peer, so their commands are not recorded.
        Assert.Empty(Commands(match));
    }

    /// <summary>
    /// The flag chooses code agents instead of graphs, so both kinds of computer are held to the
    /// same time limits on the same six maps.
    /// </summary>
    [Theory]
    [InlineData("match/101", false)]
    [InlineData("match/102", false)]
    [InlineData("match/103", false)]
    [InlineData("match/301", false)]
    [InlineData("match/302", false)]
    [InlineData("match/303", false)]
    [InlineData("match/101", true)]
    [InlineData("match/102", true)]
    [InlineData("match/103", true)]
    [InlineData("match/301", true)]
    [InlineData("match/302", true)]
    [InlineData("match/303", true)]
    public void TheEasiestComputerDefeatsAnIdlePlayerBeforeTheTimeIsUp(string map, bool codeAgents)
    {
        const int Earliest = 120;
        const int Latest = 840;
        var field = Battlefield.Load(map);
        // One match for each of the seeds 1 to 3. A match that the idle player survives gives
        // null, which becomes int.MaxValue and so sorts to the end instead of looking like a quick
        // defeat.
        int[] defeats =
        [
            .. Enumerable
                .Range(1, 3)
                .Select(seed =>
                    IdlePlayer.SecondsToDefeat(field, AiMode.Easy, opening: 0, seed, codeAgents) ?? int.MaxValue
                )
                .Order(),
        ];
        // The middle of the three sorted times counts, so one odd match does not fail the test:
        // 100, 500 and int.MaxValue pass because of the 500.
        Assert.True(
            defeats[1] is >= Earliest and <= Latest,
            $"this is about balance: who does nothing should lose after {Earliest} to {Latest} seconds, "
                + $"but did after {string.Join(", ", defeats)}. `tools/Matches idle easy 0` shows all maps"
        );
    }

    [Theory]
    [InlineData("official/$4")]
    [InlineData("official/$51")]
    [InlineData("official/$52")]
    [InlineData("official/$53")]
    [InlineData("official/$54")]
    public void TheComputersBonusMakesRebelsStronger(string map)
    {
        var field = Battlefield.Load(map);
        // Map, seats and seed are the same in both runs, so the bonus is the one thing that can
        // make the two sums differ.
        var (without, with) = (WarriorsWith(bonus: 0), WarriorsWith(bonus: 9));
        Assert.True(with > without, $"{without} and {with}");

        // Of camps that were just stormed: those who march and those who stay. Nobody else can lose anything.
        int WarriorsWith(int bonus)
        {
            var match = new ComputerMatch(
                field,
                [.. Enumerable.Repeat(Seat.IdleAfter(0), field.Seats)],
                seed: 1,
                bonus: bonus
            );
            // The map's own events would bring the camps new men.
            match.Core.GameModule.EventModule.OnInit();
            // Rebels begin with a single man per building, so nearly all that is counted after the
            // 60 seconds has been gained meanwhile. The others get garrisons far too large to fall
            // to them.
            foreach (var build in match.Logic.BuildList)
                build.BattleProp.Health = IsRebel(build) ? 1 : 100_000;
            // Maps a unit's id to the health at its first sighting. TryAdd ignores later
            // sightings, so a unit counts once however long it marches, and its losses on the way
            // do not lower the sum.
            var marching = new Dictionary<string, int>();
            match.Play(60, NoteMarching);
            return marching.Values.Sum() + match.Logic.BuildList.Where(IsRebel).Sum(build => build.BattleProp.Health);

            void NoteMarching()
            {
                foreach (var unit in match.Logic.UnitList.Where(IsRebel))
                    marching.TryAdd(unit.IdProp.Id, unit.BattleProp.Health);
            }
        }

        static bool IsRebel(CoreData thing) => thing.GetIdentity() == (int)Identity.Rebel;
    }

    [Fact]
    public void ARecordGivesTheSameMatchWhateverTheProcessHasPlayedBefore()
    {
        var match = new ComputerMatch(Battlefield.Load("match/101"), Sides(AiMode.Hell, AiMode.Hard), 7);
        var hashes = Hashes(onFrame => match.Play(150, () => onFrame(match.Core)));
        // These matches on another map, with other modes and another seed, stir up whatever state
        // the process shares. If any of it leaked into the simulation, the replay below would
        // drift from the first hashes.
        foreach (var mode in new[] { AiMode.Hell, AiMode.Hard, AiMode.Hell })
            new ComputerMatch(Battlefield.Load("match/103"), Sides(mode, AiMode.Normal), 9).Play(40);
        Assert.Equal(hashes, Hashes(match.Replay));
        // Guards the comparison above: a hash that hardly changed would also be equal on both
        // sides.
        Assert.True(hashes.Values.Distinct().Count() > 50);
    }

    [Fact]
    public void CodeAgentsCommandsAreRecordedAndReplay()
    {
        var match = new ComputerMatch(
            Battlefield.Load("match/101"),
            Sides(AiMode.Hell, AiMode.Hard),
            7,
            codeAgents: true
        );
        // Arguments are evaluated from left to right, so the match is played and its record filled
        // before the replay reads it. Swapping the two would replay an empty record.
        Assert.Equal(Hashes(onFrame => match.Play(150, () => onFrame(match.Core))), Hashes(match.Replay));
        Assert.Contains(Commands(match), command => command.Code == GameAction.MoreMove);
        Assert.True(match.Sides.Sum(side => side.buildList.Count) > 4);
    }

    [Fact]
    public void ADestroyedMatchIsGarbageCollected()
    {
        // Just a weak reference comes back, so this local does not keep the first match alive.
        var gone = PlayAndLeave();
        // The shared tables keep a reference to the last match that used them.
        PlayAndLeave();
        // Objects with finalizers outlive the first collection. Once their finalizers have run,
        // the second one can free them and what they refer to.
        GC.Collect();
        GC.WaitForPendingFinalizers();
        GC.Collect();
        Assert.False(gone.IsAlive);
    }

    /// <summary>
    /// If this were inlined, its local match could live on in the caller's frame, and the
    /// collection there would not free the core.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static WeakReference PlayAndLeave()
    {
        var match = new ComputerMatch(Battlefield.Load("match/101"), Sides(AiMode.Hell, AiMode.Hard), 7).Play(20);
        match.Core.Destroy();
        return new(match.Core);
    }

    [LongFact]
    public void EveryMapIsPlayedToItsEnd()
    {
        foreach (var field in Battlefield.All.Where(field => field.Seats >= 2))
        {
            var match = new ComputerMatch(
                field,
                [.. Enumerable.Range(0, field.Seats).Select(i => new Seat(AiMode.Hard, i % 4 + 1))],
                5
            ).Play(HalfAnHour);
            // The Harvest is played for points: when the rival has fallen, the last rebels go on attacking.
            var isDecided = field.Name == "official/$54" ? match.Sides.Count(side => side.live) == 1 : match.IsOver;
            Assert.True(isDecided, $"{field.Name} has no winner after half an hour");
        }
    }

    [LongFact]
    public void AHarderGraphBeatsAnEasierOne()
    {
        foreach (var map in new[] { "match/101", "match/102", "match/103" })
        {
            foreach (
                var (hard, easy) in new[]
                {
                    (AiMode.Hell, AiMode.Hard),
                    (AiMode.Hard, AiMode.Normal),
                    (AiMode.Normal, AiMode.Easy),
                }
            )
            {
                // A match without a winner counts against the harder side, just like a lost one.
                var won = Duel.Play(Battlefield.Load(map), hard, easy, 40, codeAgents: false)
                    .Count(result => result.Winner == 1);
                // At least 25 of 40 wins are needed, which is 62.5 percent, so a merely even
                // result fails.
                Assert.True(won > 24, $"{map}: {hard} won {won} of 40 against {easy}");
            }
        }
    }

    [LongFact]
    public void FourCodeAgentsPlayWholeMatchesThatAnyPeerCanRepeat()
    {
        // Collected over all six seeds, 11 to 16, and checked after the loop: a kind of command
        // has to occur in one of the matches, not in each.
        List<(GameAction Code, int Buildings)> commands = [];
        for (var seed = 11; seed < 17; seed++)
        {
            var match = new ComputerMatch(
                Battlefield.Load("match/403"),
                Sides(AiMode.Hell, AiMode.Hell, AiMode.Hell, AiMode.Hell),
                seed,
                codeAgents: true
            );
            Assert.Equal(Hashes(onFrame => match.Play(HalfAnHour, () => onFrame(match.Core))), Hashes(match.Replay));
            commands.AddRange(Commands(match));
        }

        // They gang up, buy things and use them.
        Assert.Contains(commands, command => command is { Code: GameAction.MoreMove, Buildings: > 1 });
        foreach (
            var code in new[]
            {
                GameAction.ChangeBuild,
                GameAction.BuyItem,
                GameAction.UseItem,
                GameAction.BuyItemToBuild,
                GameAction.UseSkill,
                GameAction.SelectCard,
            }
        )
        {
            Assert.Contains(commands, command => command.Code == code);
        }
    }

    [LongFact]
    public void ExpertsBeatBeginners()
    {
        var results = new[] { "match/101", "match/102" }
            .SelectMany(map =>
                Duel.Play(Battlefield.Load(map), AiMode.Hell, AiMode.Easy, 25, codeAgents: true, HalfAnHour)
            )
            .ToList();
        Assert.Equal(AiDifficulty.Expert, AiDifficultyManager.GetDifficultyFromBrain(95));
        // Two maps with 25 matches each make 50, so the expert needs 80 percent. Open matches
        // count as not won.
        Assert.True(
            results.Count(result => result.Winner == 1) >= 40,
            $"the expert won {results.Count(result => result.Winner == 1)} of 50"
        );
    }
}
