/*
 * Starts the real program several times on one data folder, plays a random battle in each run and
 * notes pairs of frame and state hash on the way. Afterwards the records left in that folder are
 * copied into an in-process game, which replays them one by one. A replay has to reach almost the
 * last noted moment, and its rules have to give the same hashes at the moments compared.
 */
namespace Hexmarch.Tests.RealProgram;

using System.Diagnostics;
using global::Game;
using global::Game.Managers;
using global::Game.Spaces;
using Hexmarch.Engine;
using Hexmarch.Tests.Match;

/// <summary>
/// Random battles in the real program and in real time, on a machine that is as busy as it can be for the drawing threads
/// of software OpenGL. Each program is killed in the middle of its battle.
/// </summary>
public sealed class RandomBattleTests
{
    private const int Battles = 10;
    private const int FrameTime = 200;
    /// <summary>
    /// In milliseconds, like FrameTime. With a last noted frame of 150, seen at 30000, the replay
    /// has to reach at least 28000.
    /// </summary>
    private const int MostLost = 2000;
    private const int ComparedMoments = 10;

    [LongFact]
    public void EveryBattleCanBeWatchedToTheMomentInWhichTheProgramWasKilled()
    {
        using var folder = new DataFolder();
        var busyMachine = Compile(folder.At("busy-machine.so"));
        var battles = new List<List<(int Frame, int Hash)>>();
        for (var battle = 0; battle < Battles; battle++)
        {
            using var program = new GameProcess(Machine.DataFolder, busyMachine);
            // All runs share one data folder, so only the first meets the guide's question. Later
            // ones are asked something else, in a text that names the old log.
            var question = battle == 0 ? "GUIDE_LATER" : "BTN_CONFIRM";
            program.Click("LOGIN_PLAY", next: question);
            Assert.Equal(battle > 0, program.Texts.Exists(text => text.Contains(LogFile.OldPath)));
            program.Click(question, next: "MENU_BATTLE");
            program.Click("MENU_BATTLE", next: "BATTLE_PAUSE");
            battles.Add(program.PlayAtRandom(TimeSpan.FromSeconds(Random.Shared.Next(10, 60))));
        }
        Watch(Machine.DataFolder, battles);
    }

    private static string Compile(string library)
    {
        var source = Path.Combine(Places.Root, "tests/Play/RealProgram/busy-machine.c");
        using var compiler = Process.Start("gcc", ["-O2", "-fPIC", "-shared", "-o", library, source, "-ldl"]);
        compiler.WaitForExit();
        Assert.Equal(0, compiler.ExitCode);
        return library;
    }

    /// <summary>The records show what the players saw, up to the last two seconds.</summary>
    private static void Watch(string data, List<List<(int Frame, int Hash)>> battles)
    {
        using var game = new GameDriver();
        // The argument was evaluated before the driver brought its own data folder. The copy has
        // to be there before Launch.
        CopyFiles(data, Machine.DataFolder);
        var device = Machine.DeviceId;
        game.BeforeStop(() => Machine.DeviceId = device);
        Machine.DeviceId = File.ReadAllText(Path.Combine(data, "device"));
        game.Launch();
        game.WaitForScene("Login");
        game.Click("LOGIN_PLAY");
        game.WaitForScene("Main");
        Assert.Equal(battles.Count, GameSingleManager.single.GetRecords().Count);
        foreach (var (index, seen) in battles.Index())
        {
            Replays.Open(game, index);
            Replays.WatchToTheEnd(game);
            var end = Global.gameTime;
            Assert.InRange(end, seen[^1].Frame * FrameTime - MostLost, int.MaxValue);

            var replay = (PlayRecordSpace)Scenes.Find<CoreGameSpace>()!;
            // Both the filter and the seeks below need the end as it was: PlayWithTime moves
            // Global.gameTime, so it is kept in a local.
            var recorded = seen.Where(moment => moment.Frame > 0 && moment.Frame * FrameTime <= end);
            foreach (var moment in recorded.TakeLast(ComparedMoments))
            {
                replay.PlayWithTime(moment.Frame * FrameTime);
                var rules = replay.GameCore.GameModule.GameLogicModule;
                Assert.Equal(moment, (Global.gameTime / FrameTime, rules.ComputeStateHash()));
            }
            game.JumpTo("Main");
        }
    }

    private static void CopyFiles(string from, string to)
    {
        // File.Copy creates no folders, so a file in any other subfolder would fail here unless
        // the target already has that subfolder.
        Directory.CreateDirectory(Path.Combine(to, "record"));
        foreach (var file in Directory.EnumerateFiles(from, "*", SearchOption.AllDirectories))
            File.Copy(file, Path.Combine(to, Path.GetRelativePath(from, file)), overwrite: true);
    }
}
