namespace Hexmarch.Tests.Profile;

using Hexmarch.Servers;
using Kiv;
using Kiv.Ashwyrm;
using project.game.request;

/// <summary>A player with an account, against the development servers.</summary>
public sealed class AccountLifeTests : AccountTest
{
    [Fact]
    public void TheFirstEveningTravelsAsDifferencesAndComesBackOnASecondDevice()
    {
        Assert.True(Succeeds(Account.SyncUserDataNow));
        Assert.Equal(20, LastBatch().Count);

        var gold = PlayFirstEvening();
        Assert.True(Succeeds(Account.SyncUserDataNow));
        Assert.True(Succeeds(done => Account.SaveUserName("Ada", done)));

        var batch = LastBatch();
        Assert.Equal(gold, batch[$"userAttr.{GoldId}"].Int);
        AssertJson("{'101': 2, '102': 0}", batch["characterMap.1"]);
        Assert.DoesNotContain(
            batch.Keys,
            key => key is "userAttr" or "characterMap" or "characterMap.0" or "titleList"
        );
        var firstDevice = Profile.GetSaveUserData();

        LogInOn("second device", Auth.SessionToken);

        AssertFirstEveningIsKept(gold);
        Assert.Equal("Ada", Profile.GetUserName());
        Assert.NotNull(Profile.GetHero(1));

        // Every login but the first marks the opening tips as seen.
        firstDevice["guideFinish"].With("new-tip", true).With("first-tip", true);
        Assert.Equal(firstDevice.ToString(), Profile.GetSaveUserData().ToString());
    }

    [Fact]
    public void ASecondPersonsAccountOnADeviceDoesNotGetTheFirstOnesName()
    {
        Assert.True(Succeeds(done => Account.SaveUserName("Ada", done)));

        var brother = Server.Accounts.SignInGuest("another device");
        LogInOn("first device", Server.Tokens.Issue(TokenKind.Login, brother.Id));

        Assert.True(Profile.NeedsName());
        Assert.NotEqual("Ada", Profile.GetUserName());
    }

    [Fact]
    public void HeroesFollowTheGoldThatTheyCostToAnotherDevice()
    {
        Profile.BuyHero(2);
        Profile.UpgradeHero(1);
        Profile.UnLockHeroItem(2, "active", 21, free: false);
        Assert.True(Succeeds(Account.SyncUserDataNow));

        LogInOn("second device", Auth.SessionToken);

        var spent = Prices.Hero("ranger") + Prices.HeroLevel(2) + Prices.Trick(id: 21);
        Assert.Equal(StartGold - spent, Gold);
        Assert.Equal(["1|2|0|0|0|0|0|0", "2|1|21|0|0|0|0|0"], Profile.CurrentHeroList().Select(hero => hero.Text));
    }

    private void ExpectAnOlderCopyToTakeAHeroAndGiveItsGoldBack()
    {
        var older = Read(done => Account.GetFullUserData((data, _) => done(data)));
        Server.Dispose();
        Errors.Allow("/auth/updateUserData failed");
        Assert.Equal("", Profile.BuyHero(2));

        Account.LoadUserData(older);

        Assert.Equal(StartGold, Gold);
        Assert.Null(Profile.GetHero(2));
    }

    [Fact]
    public void AHeroOfTheFirstSessionGoesWithTheGoldToo()
    {
        Assert.True(Succeeds(Account.SyncUserDataNow));
        ExpectAnOlderCopyToTakeAHeroAndGiveItsGoldBack();
    }

    [Fact]
    public void AHeroGoesWithTheGoldWhenAnOlderCopyComesBack()
    {
        Assert.True(Succeeds(Account.SyncUserDataNow));
        LogInOn("first device", Auth.SessionToken);
        Assert.True(Succeeds(Account.SyncUserDataNow));
        ExpectAnOlderCopyToTakeAHeroAndGiveItsGoldBack();
        Assert.NotNull(Profile.GetHero(1));
    }

    [Fact]
    public void AChangeMadeWhileTheBackendIsDownIsSentWhenItIsUpAgain()
    {
        Assert.True(Succeeds(Account.SyncUserDataNow));
        Server.Dispose();

        Assert.Equal("", Profile.BuyCharacter(1));
        Errors.Allow("/auth/updateUserData failed");
        Assert.False(Succeeds(Account.SyncUserDataNow));

        Server = DevelopmentServer.Start(Server.Options);
        Frames.Until(() => !UpdateQueueManager.single.HasPendingUpdates());
        LogInOn("second device", Auth.SessionToken);

        Assert.Equal(StartGold - Prices.Commander("marksman"), Gold);
        Assert.NotNull(Profile.GetCharacter(1));
    }

    [Fact]
    public void APublishedMapLeavesTheLocalListAndCanBeCopiedBack()
    {
        var map = Profile.CreateLocalMap().With("name", "Ford");
        WriteArchive(MapFile(map));

        Assert.True(Succeeds(done => MapRequest.UploadMyMap(map, done)));
        Assert.Empty(Profile.GetLocalMaps());

        var published = Assert.Single(Read(done => MapRequest.GetMyList("stage", "", done)));
        var copy = Read(done => GameRequest.CopyCustomMap(published, done));
        Assert.Equal("", Answer<string>(done => Profile.DownloadCustomMap(copy["no"].Text, copy["id"].Int, done)));
        Assert.NotEqual(MapFile(map), MapFile(copy));
        Assert.Equal(File.ReadAllBytes(MapFile(map)), File.ReadAllBytes(MapFile(copy)));

        Assert.True(Succeeds(done => MapRequest.UpdateMyMap(copy.With("name", "Bridge"), reStart: true, done)));
        Assert.Equal("Bridge", Read(done => MapRequest.GetMyList("stage", "", done))[0]["title"].Text);
        Assert.Equal("地图载入失败", Answer<string>(done => Profile.DownloadCustomMap("unknown", 5, done)));
        Errors.Expect("/map/unknown");
    }

    private Json LastBatch()
    {
        var line = LogLines.Last(line => line.Contains("开始批量提交"));
        return Json.Parse(line[line.IndexOf('{')..]);
    }
}
