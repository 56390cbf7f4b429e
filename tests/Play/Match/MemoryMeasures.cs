/*
 * Plays rounds of menu, battle, replay, editor and castle until the stage's clock has passed an
 * hour, then checks that the pages left behind were collected. Scenes are left through the local
 * Leave, which prints the memory and notes the root page in a weak reference before it jumps.
 * Browse, Fight and Watch supply the play, and Watch draws the frames. The number of pages still
 * alive is the only figure that is judged.
 */
namespace Hexmarch.Tests.Match;

using System.Diagnostics;
using Hexmarch.Engine;
using static GameDriver;

/// <summary>
/// An hour of game time in a window of 1280x720, with a drawn frame for each second. The process's size is printed and
/// means something only when this class runs alone (docs/testing.md). Nothing collects garbage but the game itself.
/// </summary>
public sealed class MemoryMeasures(ITestOutputHelper output)
{
    private const int Hour = 3600;

    private static readonly string[] Maps = ["match/3/301", "challenge/3", "endless/1", "match/1/102", "match/3/303"];
    private static readonly string[] Pages =
    [
        "main-character",
        "main-hero",
        "main-build",
        "main-task",
        "main-single",
        "main-workshop",
    ];

    [LongFact]
    public void AnHourOfPlayLeavesNothingBehind()
    {
        using var game = InScene("Main");
        Display.Quality = 0;
        List<WeakReference> pastScenes = [];
        // The hour is checked between rounds only, so the last round runs past it. The maps repeat
        // after five rounds: round 5 takes Maps[0] again.
        for (var round = 0; Stage.Clock.RealTime < Hour; round++)
        {
            Browse(game);
            Report("the menu");
            Fight(game, Maps[round % Maps.Length]);
            Leave("the battle", () => Replays.Open(game, 0));
            game.Click("REPLAY_SPEED_4");
            Watch(game, 45);
            Editing.SelectNewMap("match/101");
            Leave("the replay", () => game.JumpTo("Create"));
            game.PaintIsland();
            Watch(game, 30);
            Leave("the editor", () => game.JumpTo("Castle"));
            game.Run(1);
            game.BeginRaid();
            game.SendTroops(10, CastleSteps.Front);
            Watch(game, 30);
            Leave("the castle", () => game.JumpTo("Main"));
        }
        Browse(game);
        Report("the menu");
        output.WriteLine($"at most {Process.GetCurrentProcess().PeakWorkingSet64 >> 20} MB");

        // The forced collection has to come before the count below, since a weak reference reports
        // its page as alive until a collection has taken it.
        output.WriteLine($"{GC.GetTotalMemory(forceFullCollection: true) >> 20} MB of the heap are alive");
        // The last one may still hang on a local variable.
        Assert.InRange(pastScenes.Count(scene => scene.IsAlive), 0, 1);

        void Leave(string scene, Action jump)
        {
            Report(scene);
            // Noted before the jump, while game.Page is still the page being left. A strong
            // reference would itself keep the page alive and fail the test.
            pastScenes.Add(new(game.Page.rootPage));
            jump();
        }
    }

    private static void Browse(GameDriver game)
    {
        Watch(game, 5);
        foreach (var page in Pages)
        {
            // A page opened by the click before would cover the next entry, so Escape is pressed
            // until the menu is free.
            while (!new Monkeys.Sight().IsSceneUncovered)
            {
                game.Press(Key.Escape);
                game.Settle();
            }
            game.Click(page);
            Watch(game, 5);
        }
    }

    private static void Fight(GameDriver game, string map)
    {
        SelectMap(map);
        game.JumpTo("Single");
        game.WaitForStart();
        var player = new ScriptedPlayer(game);
        for (var turn = 0; turn < 100 && !game.IsOver; turn++)
        {
            player.TakeTurn();
            Watch(game, 2);
        }
        // After 100 turns an undecided battle is given up, so that the caller has a finished one
        // whose replay it can open.
        if (!game.IsOver)
            game.GiveUp();
        Watch(game, 5);
    }

    private static void Watch(GameDriver game, int seconds)
    {
        for (var second = 0; second < seconds; second++)
        {
            game.Play(1);
            game.Draw();
        }
    }

    private void Report(string scene) =>
        output.WriteLine(
            $"minute {Stage.Clock.RealTime / 60:F0}, {scene}: the process holds {Environment.WorkingSet >> 20} MB, "
                + $"{GC.GetGCMemoryInfo().TotalCommittedBytes >> 20} MB of them for the heap"
        );
}
