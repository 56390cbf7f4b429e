namespace Hexmarch.Tests.Match;

using System.Diagnostics;
using global::Game;
using global::Game.Managers;
using Hexmarch.Engine;
using Kiv;
using static GameDriver;

/// <summary>
/// The figures of a whole match in its real scene. Times are printed and never judged: run a Release build with
/// <c>-showLiveOutput</c> to read them.
/// </summary>
public sealed class MatchMeasures(ITestOutputHelper output)
{
    [LongFact]
    public void TwentyMatchesInARowEndWithTheMemoryOfTheSecond()
    {
        using var game = InScene("Main");
        var memory = new List<long>();
        var starts = new List<long>();
        for (var match = 0; match < 20; match++)
        {
            SelectMap("match/3/301");
            var watch = Stopwatch.StartNew();
            game.JumpTo("Single");
            starts.Add(watch.ElapsedMilliseconds);
            game.WaitForStart();
            game.Play(60);
            Stage.IsSeen = true;
            GameWindow.Turn(Stage.Step, 0);
            game.GiveUp();
            game.Click("BATTLE_LEAVE");
            game.WaitForScene("Main");
            memory.Add(SettledHeap(game));
        }
        output.WriteLine($"ms from the jump to the uncovered board: {string.Join(' ', starts)}");
        output.WriteLine($"heap after the second and the last match: {memory[1] >> 10} and {memory[^1] >> 10} kB");
        Assert.InRange(memory[^1], 0, memory[1] * 1.1);
    }

    /// <summary>
    /// The record is that of a player who only watches while the computer players fight over the largest map. The first
    /// seek also pays for the JIT compiler.
    /// </summary>
    [LongFact]
    public void ASeekToAnyPointOfTwentyMinutesArrives()
    {
        const int Frames = 20 * 60 * 5;
        using var game = InBattle("challenge/12");
        game.GiveUp();
        var frames = Enumerable.Repeat<object?>(Array.Empty<object?>(), Frames).ToArray();
        var file = Global.RecordWithId(GameSingleManager.single.GetRecords()[0]["id"].Int);
        Manager.SaveToZip(file, new SavedMap { ["data"] = PackedBytes.Write(frames) });
        Replays.Open(game, 0);

        foreach (var part in new[] { 0.95f, 0.25f, 0.5f, 0.75f, 0.95f })
        {
            var watch = Stopwatch.StartNew();
            Replays.SeekTo(game, part);
            output.WriteLine(
                $"seek to {Global.gameTime / 1000} s: {watch.ElapsedMilliseconds} ms, {BigGameService.single.Units.Count} units"
            );
            Assert.InRange(Global.gameTime, (part - 0.05f) * Frames * 200, (part + 0.05f) * Frames * 200);
            Assert.NotEmpty(BigGameService.single.Units);
        }
    }

    /// <summary>The GPU's cache lets go of a mesh that has not been drawn for twenty seconds.</summary>
    private long SettledHeap(GameDriver game)
    {
        for (var look = 0; look < 3; look++)
        {
            game.Draw();
            game.Play(11);
        }
        var heap = GC.GetTotalMemory(forceFullCollection: true);
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        output.WriteLine($"the process holds {Environment.WorkingSet >> 20} MB");
        return heap;
    }
}
