namespace Hexmarch.Tests.Progress;

using global::Game.Managers;
using Kiv;
using project.core.view;
using project.game.view;

/// <summary>What the tests of the progression pages share.</summary>
public static class ProgressSteps
{
    public static GameSingleManager Profile => GameSingleManager.single;
    public static MainView MenuView => ViewRoot.Get<MainView>()!;
    public static int Gold => Profile.GetUserAttr("gold");

    public static void GiveDiamonds(int count) => Profile.SetUserAttr(ProfileAttr.Diamonds, count);

    /// <summary>The name of a table's row in the present language.</summary>
    public static string NameOf(string table, string key) =>
        GameDriver.Local(Define.GetRefererData(table).First(row => row["key"].Text == key)["name"].Text);

    /// <summary>One after the other, each when the buttons with a price have rested from the last payment.</summary>
    public static void ClickAll(this GameDriver game, params string[] texts)
    {
        foreach (var text in texts)
        {
            game.RunUntil(() => !game.Page.state["hasPaid"].Flag, "the end of the rest");
            game.Click(text);
        }
    }

    /// <summary>From the home screen into the first map of the campaign.</summary>
    public static void StartCampaign(this GameDriver game)
    {
        game.ClickAll("main-single", "GAME_START");
        game.WaitForScene("Single");
        game.WaitForStart();
    }

    /// <summary>A screenshot without the toasts of the last clicks.</summary>
    public static void Look(this GameDriver game, string name)
    {
        game.RunUntil(() => game.Toasts.Count == 0, "the end of the toasts", seconds: 10);
        game.LookAtMenu(name);
    }
}
