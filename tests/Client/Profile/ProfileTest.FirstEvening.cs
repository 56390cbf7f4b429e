/*
 * Plays a fixed series of purchases, claims and one victory on the logged-in player, then checks
 * what the profile holds of it. PlayFirstEvening returns the gold it expects to be left, and
 * AssertFirstEveningIsKept takes that number, so a test can log in again between the two calls.
 * The steps depend on their order: the victory comes before the spending, and the plan is saved
 * once the commander and the wall are in use.
 */
namespace Hexmarch.Tests.Profile;

using Game.Managers;
using Kiv;
using project.game.define;
using project.game.request;

// A new player's first evening, through the facades that the screens use. It is played with and without an account.
public abstract partial class ProfileTest
{
    private const int Marksman = 1;
    private const int InnerWall = 2;
    private const int SecondCommanderTask = 3;

    /// <summary>Returns the gold that is left.</summary>
    protected static int PlayFirstEvening()
    {
        Assert.True(Succeeds(done => GameRequest.SelectChallengeMap(1, "easy", done)));
        // The time goes in as seconds and comes out as whole milliseconds, 95.3 becoming 95300.
        // The result is a bare array, so its cells are named through MapEndInfo.fields.
        var result = Profile.Win(CampaignMap(1), 95.3f);
        var resultOnScreen = Define.Parse(MapEndInfo.fields, result);
        Assert.Equal(95300, resultOnScreen["value"].Int);
        Assert.True(resultOnScreen["new"].Flag);
        var reward = Prices.Victory(mapId: 1);
        // Each pair is the gain and the total after it: gold rises from StartGold by the reward,
        // experience from 0 to 50.
        AssertJson(
            $"{{'attr': {{'1': [{reward}, {StartGold + reward}], '3': [50, 50]}}}}",
            Profile.HandleResultTrack((object?[])result[1]!)
        );

        Assert.True(Succeeds(done => GameRequest.BuyCharacter(Marksman, done)));
        Assert.True(Succeeds(done => GameRequest.UpgradeCharacter(Marksman, done)));
        Assert.True(Succeeds(done => GameRequest.SwitchCharacter(Marksman, done)));
        Assert.True(Succeeds(done => GameRequest.BuyBuildConfig("castle", InnerWall, done)));
        Assert.True(Succeeds(done => GameRequest.SwitchBuildConfig("castle", InnerWall, done)));
        Assert.True(Succeeds(done => GameRequest.ReceiveTask("new", SecondCommanderTask, done)));
        // Saves the plan with the marksman and the inner wall chosen above. It is the first one,
        // hence index 0 in the renaming.
        Assert.True(Profile.SaveCurrentToSaved());
        Profile.RenameSaved(0, "Archers");
        Profile.FinishGuide(1);
        // Covers the three purchases: the commander, its step to level 2 and the wall. A new price
        // in the steps above must be added here too.
        var spent = Prices.Commander("marksman") + Prices.CommanderLevel(2) + Prices.Strengthening("castleWall");
        return StartGold + reward - spent + Prices.MainTask(SecondCommanderTask);
    }

    protected static void AssertFirstEveningIsKept(int gold)
    {
        Assert.Equal(gold, Gold);
        Assert.Equal(50, Profile.GetUserAttr(ProfileAttr.Xp));
        Assert.Equal(95300, Read(GameRequest.ChallengeMaps)["1"]["time"].Int);

        var commander = Read(GameRequest.CurrentCharacter);
        Assert.Equal("marksman", commander["info"]["key"].Text);
        Assert.Equal(2, commander["level"].Int);

        var castle = Read(GameRequest.BuildConfig)["castle"];
        Assert.Equal(InnerWall, castle["id"].Int);
        Assert.True(Profile.OwnsStrengthen(InnerWall));

        // The request lists unfinished tasks as well, so they are filtered out before the ids are
        // compared.
        var claimed = Read(done => GameRequest.GetTask("new", done)).Where(task => task["finish"].Flag);
        Assert.Equal([SecondCommanderTask], claimed.Select(task => task["id"].Int));
        Assert.Equal([1], Profile.GetFinishedGuides());

        var preset = Assert.Single(Profile.GetSavedPresets());
        Assert.Equal("Archers", preset["name"].Text);
        Assert.Equal(Marksman, preset["characterId"].Int);
        Assert.Equal(InnerWall, preset["strengthens"]["castle"].Int);
    }
}
