namespace Hexmarch.Tests;

using static GameDriver;

public sealed class TitleTests
{
    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void First(string language)
    {
        using var game = LoggedIn(language);
        game.CloseNews();
        game.Screenshot("title");
        game.Click("设置");
        game.Screenshot("settings");
        game.Click("close");
        game.Common.ReadyJump();
        game.Common.Ready();
        game.Frames(3);
        game.Screenshot("loading");
        game.WaitForScene("Login");
        game.Restart();
    }
}
