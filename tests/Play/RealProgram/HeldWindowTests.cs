/*
 * Starts a battle, drags the window while frames go on, then leaves and starts another while the
 * first battle's record is held open. MoveWindow returns only after the match has advanced by the
 * given frames.
 */
namespace Hexmarch.Tests.RealProgram;

/// <summary>What only Windows does: it holds a program while its window is moved, and keeps files that another program reads.</summary>
public sealed class HeldWindowTests
{
    private const int Frames = 25;

    [LongFact]
    public void OnWindowsTheNextBattleGoesOnWhileItsWindowIsMovedAndTheRecordOfTheFormerIsRead()
    {
        using var folder = new DataFolder();
        using var game = GameProcess.OnWindows(folder.At("data"));
        game.Click("LOGIN_PLAY", next: "GUIDE_LATER");
        game.Click("GUIDE_LATER", next: "MENU_BATTLE");
        game.Click("MENU_BATTLE", next: "BATTLE_PAUSE");
        game.MoveWindow(Frames);

        // Taken during the first battle, when exactly one running record must exist; the second
        // battle would add its own.
        var record = Assert.Single(Directory.GetFiles(folder.At("data/record"), "*.running"));
        game.KeepOpen(record);
        game.Click("BATTLE_PAUSE", next: "BATTLE_LEAVE");
        game.Click("BATTLE_LEAVE", next: "BTN_CONFIRM");
        game.Click("BTN_CONFIRM", next: "MENU_BATTLE");
        game.Click("MENU_BATTLE", next: "BATTLE_PAUSE");
        game.MoveWindow(Frames);
        Assert.True(File.Exists(record), "nothing has kept it open");
    }
}
