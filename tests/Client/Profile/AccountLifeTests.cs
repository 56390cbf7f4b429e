namespace Hexmarch.Tests.Profile;

using Game.Managers;
using Hexmarch.Servers;
using Kiv;
using Kiv.Ashwyrm;
using Microsoft.AspNetCore.Http;
using project.game.request;

/// <summary>A player with an account, against the development servers.</summary>
public sealed class AccountLifeTests : AccountTest
{
    /// <summary>The servers' disk is full: they save nothing.</summary>
    private volatile bool _isFull;

    [Fact]
    public void TheFirstEveningTravelsAsDifferencesAndComesBackOnASecondDevice()
    {
        Assert.True(Succeeds(Account.SyncUserDataNow));
        Assert.Equal(21, LastBatch().Count);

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

    private void ExpectTheCopyOfAnotherDeviceToTakeAHeroAndGiveItsGoldBack()
    {
        var copy = Read(done => Account.GetFullUserData((data, _) => done(data)));
        copy.ObjectAt("changes")["another device"] = 1;
        Server.Dispose();
        Errors.Allow("/auth/updateUserData failed");
        Assert.Equal("", Profile.BuyHero(2));

        Account.LoadUserData(copy);

        Assert.Equal(StartGold, Gold);
        Assert.Null(Profile.GetHero(2));
        Assert.Equal("PROFILE_PLAYED_ELSEWHERE", Profile.TakeNotice());
    }

    [Fact]
    public void AHeroOfTheFirstSessionGoesWithTheGoldToo()
    {
        Assert.True(Succeeds(Account.SyncUserDataNow));
        ExpectTheCopyOfAnotherDeviceToTakeAHeroAndGiveItsGoldBack();
    }

    [Fact]
    public void AHeroGoesWithTheGoldWhenAnOlderCopyComesBack()
    {
        Assert.True(Succeeds(Account.SyncUserDataNow));
        LogInOn("first device", Auth.SessionToken);
        Assert.True(Succeeds(Account.SyncUserDataNow));
        ExpectTheCopyOfAnotherDeviceToTakeAHeroAndGiveItsGoldBack();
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
        // The servers refuse the game's changes until it has loaded the profile again, as the menu does.
        Frames.Until(() => LogLines.Any(line => line.Contains(UpdateQueueManager.PlayedElsewhere)));
        Account.LoadUserData(ServerCopy());
        Account.SyncUserData(null);
        Frames.Until(() => !UpdateQueueManager.single.HasPendingUpdates());
        LogInOn("second device", Auth.SessionToken);

        Assert.Equal(StartGold - Prices.Commander("marksman"), Gold);
        Assert.NotNull(Profile.GetCharacter(1));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhatTheServersCouldNotSaveIsStillThereAtTheNextLogin(bool haveSavedBefore)
    {
        if (haveSavedBefore)
            Assert.True(Succeeds(Account.SyncUserDataNow));
        var token = Auth.SessionToken;
        _isFull = true;
        Profile.HandleResult(Profile.Win(CampaignMap(1), 60)[1] as object?[]);
        Profile.HandleResult([Profile.GetResult(ProfileAttr.Gold, StartGold)]);
        var gold = Gold;
        Assert.Equal("", Profile.BuyCharacter(1));
        Assert.Equal("", Profile.BuyHero(2));
        Profile.FinishGuide(1);
        Assert.False(Succeeds(Account.SyncUserDataNow));

        // A sister's account on the same device changes nothing.
        LogInOn("first device", Server.Tokens.Issue(TokenKind.Login, Server.Accounts.SignInGuest("her secret").Id));
        Assert.Equal(StartGold, Gold);
        _isFull = false;
        LogInOn("first device", token);
        AssertIsKept();
        Assert.True(Succeeds(Account.SyncUserDataNow));

        LogInOn("second device", token);
        AssertIsKept();
        Assert.Null(Profile.TakeNotice());

        void AssertIsKept()
        {
            Assert.Equal(gold - Prices.Commander("marksman") - Prices.Hero("ranger"), Gold);
            Assert.Equal(1, Profile.GetFinishChallengeMapId());
            Assert.NotNull(Profile.GetCharacter(1));
            Assert.NotNull(Profile.GetHero(2));
            Assert.Contains(1, Profile.GetFinishedGuides());
        }
    }

    [Theory]
    [InlineData(500, 100, 500)]
    [InlineData(100, 500, 500)]
    public void OfTwoDevicesThatBothPlayedTheOneWithMoreExperienceCounts(int unsent, int elsewhere, int kept)
    {
        Assert.True(Succeeds(Account.SyncUserDataNow));
        var token = Auth.SessionToken;
        _isFull = true;
        GainExperience(unsent);
        Assert.False(Succeeds(Account.SyncUserDataNow));
        _isFull = false;

        LogInOn("second device", token);
        GainExperience(elsewhere);
        Assert.True(Succeeds(Account.SyncUserDataNow));

        foreach (var notice in new[] { "PROFILE_PLAYED_ELSEWHERE", null })
        {
            LogInOn("first device", token);
            // The title and the page's common part both ask for it.
            Account.LoadUserData(ServerCopy());
            Assert.Equal(kept, Profile.GetUserAttr(ProfileAttr.Xp));
            Assert.Equal(notice, Profile.TakeNotice());
            Assert.True(Succeeds(Account.SyncUserDataNow));
        }
        LogInOn("second device", token);
        Assert.Equal(kept, Profile.GetUserAttr(ProfileAttr.Xp));
        // Whoever has lost something reads it on both devices.
        Assert.Equal(unsent > elsewhere ? "PROFILE_PLAYED_ELSEWHERE" : null, Profile.TakeNotice());
    }

    /// <summary>The club has put yesterday's data back, while the game was open or not.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void AServerThatGoesBackInTimeTakesNothing(bool isOwnWanted)
    {
        Assert.True(Succeeds(Account.SyncUserDataNow));
        var yesterday = ServerCopy();
        Profile.HandleResult([Profile.GetResult(ProfileAttr.Gold, 500)]);
        Assert.Equal("", Profile.BuyHero(2));
        var gold = Gold;
        Assert.True(Succeeds(Account.SyncUserDataNow));
        Assert.Null(Profile.TakeOlderCopy());

        Server.Dispose();
        Server = DevelopmentServer.Start(Server.Options);
        Server.Database.Execute($"UPDATE accounts SET user_data = {yesterday} WHERE id = {Auth.UserId}");
        Profile.HandleResult([Profile.GetResult(ProfileAttr.Gold, 5)]);
        Assert.False(Succeeds(Account.SyncUserDataNow));
        AssertJson(yesterday.ToString(), Server.Accounts.GetUserData(Server.Accounts.Find(Auth.UserId)!));

        Account.LoadUserData(ServerCopy());
        Assert.Equal(gold + 5, Gold);
        Assert.NotNull(Profile.GetHero(2));
        var copy = Profile.TakeOlderCopy();
        Assert.NotNull(copy);
        if (!isOwnWanted)
            Profile.UseCopy(copy);
        Assert.True(Succeeds(Account.SyncUserDataNow));

        LogInOn("second device", Auth.SessionToken);
        Assert.Equal(isOwnWanted ? gold + 5 : StartGold, Gold);
        Assert.Equal(isOwnWanted, Profile.GetHero(2) is not null);
        Assert.Null(Profile.TakeOlderCopy());
    }

    private static void GainExperience(int amount) => Profile.HandleResult([Profile.GetResult(ProfileAttr.Xp, amount)]);

    protected override async Task Serve(HttpContext http, RequestDelegate servers)
    {
        if (_isFull && http.Request.Path.Value!.Contains("updateUserData"))
            await http.Response.WriteAsync("""{"status":400,"message":"SERVER_FULL"}""");
        else
            await servers(http);
    }

    [Fact]
    public void APublishedMapCanBeChangedHereAndOnAnotherDevice()
    {
        var map = Profile.CreateLocalMap().With("name", "Ford");
        WriteArchive(MapFile(map));

        Assert.True(Succeeds(done => MapRequest.UploadMyMap(map, done)));
        var published = Assert.Single(Read(done => MapRequest.GetMyList("stage", "", done)));
        Assert.Equal(map["id"].Int, Read(done => GameRequest.CopyCustomMap(published, done))["id"].Int);

        Profile.DelLocalMap(map["id"].Int);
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
