namespace project.core.page;

using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;
using project.core.request;
using project.core.view;
using project.game.page;

// A new account's first login asks what the player has come for: to learn the game, or because a friend waits.
public sealed partial class LoginPage
{
    /// <summary>The other answer is "lessons".</summary>
    private const string Friends = "friends";

    private void ShowWelcome()
    {
        Toast.Dismiss("登陆中");
        SetBusy(false);
        state[Keys.HasPlayedAlone] = PlayerCache.Exists(Project.LocalPlayerId);
        Page.Set(Keys.GuideShow, true);
    }

    private void LeaveForFirstTime(string wish)
    {
        Page.Set(Keys.GuideShow, false);
        // The settings may have been open over the question, and log out there.
        if (!Auth.IsLogin())
            return;
        ShowJump();
        if (wish == Friends)
            History.Jump("Main", Json.Object().With(MainPage.OPEN_PARAM, RoomListPage.NETWORK_PAGE));
        else
            CoreRequest.CoreApi.SelectSingleMap(1, _ => JumpScene("Single"));
    }
}
