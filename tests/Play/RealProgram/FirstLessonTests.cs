namespace Hexmarch.Tests.RealProgram;

public sealed class FirstLessonTests
{
    [Fact]
    public void TheProgramPlaysTheFirstLessonReturnsToTheMenuAndQuits()
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "xdotool needs an X server");
        using var folder = new DataFolder();
        using var game = new GameProcess(folder.At("data"));

        game.Click("LOGIN_PLAY", next: "GUIDE_GO");
        game.FollowGuide(next: "GUIDE_START_LESSON");
        game.Click("GUIDE_START_LESSON", next: "BATTLE_PAUSE");
        game.FollowGuide(next: "BATTLE_NEXT_LESSON");
        game.Click("BATTLE_LEAVE", next: "GUIDE_LATER");
        Assert.Contains(game.Texts, text => text.Contains("1 of 10"));

        game.Click("GUIDE_LATER", next: "GUIDE_END_TOUR");
        game.Click("GUIDE_END_TOUR", next: "离开确认标题");
        game.Click("离开确认标题", next: "BTN_CONFIRM");
        Assert.Equal(0, game.QuitWith("BTN_CONFIRM"));
        Assert.Equal("", game.Errors);
    }
}
