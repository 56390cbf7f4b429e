/*
 * Plays the first lesson in the real program through clicks and the guide's gestures, then checks
 * the menu's count of finished lessons and the exit code. Both tests share PlayAndQuit, and the
 * Windows one starts again on the same data folder to see that the progress was kept.
 */
namespace Hexmarch.Tests.RealProgram;

public sealed class FirstLessonTests : IDisposable
{
    private readonly DataFolder _folder = new();

    public FirstLessonTests() => Assert.SkipUnless(OperatingSystem.IsLinux(), "xdotool needs an X server");

    public void Dispose() => _folder.Dispose();

    [Fact]
    public void TheProgramPlaysTheFirstLessonReturnsToTheMenuAndQuits()
    {
        using var game = new GameProcess(_folder.At("data"));
        PlayAndQuit(game);
        // QuitWith has waited until the error output was read to its end, so no late line can slip
        // past.
        Assert.Equal("", game.Errors);
    }

    [LongFact]
    public void TheWindowsProgramPlaysItTooAndRemembersItAfterARestart()
    {
        // The block must end before the second start: the first process holds the Wine lock until
        // disposed, and the second would wait for it forever.
        using (var game = GameProcess.OnWindows(_folder.At("data")))
            PlayAndQuit(game);

        using var again = GameProcess.OnWindows(_folder.At("data"));
        again.Click("LOGIN_PLAY", next: "MENU_LESSONS");
        again.Click("MENU_LESSONS", next: "GUIDE_LATER");
        Assert.Contains(again.Texts, IsOneLessonDone);
    }

    private static void PlayAndQuit(GameProcess game)
    {
        game.Click("LOGIN_PLAY", next: "GUIDE_GO");
        game.FollowGuide(next: "GUIDE_PLAY_NEXT");
        game.Click("GUIDE_PLAY_NEXT", next: "GUIDE_START_LESSON");
        game.Click("GUIDE_START_LESSON", next: "BATTLE_PAUSE");
        game.FollowGuide(next: "BATTLE_NEXT_LESSON");
        game.Click("BATTLE_LEAVE", next: "GUIDE_LATER");
        Assert.Contains(game.Texts, IsOneLessonDone);

        game.Click("GUIDE_LATER", next: "GUIDE_END_TOUR");
        game.Click("GUIDE_END_TOUR", next: "离开确认标题");
        game.Click("离开确认标题", next: "BTN_CONFIRM");
        Assert.Equal(0, game.QuitWith("BTN_CONFIRM"));
    }

    private static bool IsOneLessonDone(string text) => text.Contains("1 of 10");
}
