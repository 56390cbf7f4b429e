namespace Hexmarch.Tests;

using global::Game.Spaces;
using Hexmarch.Servers;
using Hexmarch.Tests.Online;
using Kiv;
using Kiv.Halvex.Logic;
using Microsoft.AspNetCore.Http;
using static GameDriver;

/// <summary>What the menu shows only to a player with an account.</summary>
public sealed class MenuAccountTests
{
    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void NewsCampaignsAndTrophyLocksComeWithTheServer(string language)
    {
        const string Markup =
            """<dialog title="Harvest"><btn act="toast" arg="Well met">Greet</btn><btn act="goto_match">Play</btn></dialog>""";
        using var servers = new TestServers(
            new() { Announcements = [new("News", "A new season")], Campaigns = [new("Harvest week", Markup)] }
        );
        using var game = new GameDriver(language, servers.Address);
        game.AllowLayoutFault("A new season");
        servers.OpenMenuWithAccount(game, "Rowan");
        game.ExpectPart("A new season");
        game.Expect("MENU_AGAINST_PLAYERS");

        game.Click("Harvest week");
        game.Click("Greet");
        game.ExpectToast("Well met");
        game.LookAtMenu("event");
        game.Click("Play");
        game.Expect("MAP_MATCH_DESC");
        game.ExpectGone("Greet");
        game.Press(Engine.Key.Escape);
        game.Run(3);
        game.LookAtMenu("home-account");

        game.Click("MAP_TYPE_CAMPAIGN");
        game.LookAtMenu("campaign-account");
        game.Find("MAP_TYPE_CHALLENGE");
        game.Click("back");

        game.Click("match-mode");
        game.LookAtMenu("modes-locked");
        game.Click(Local("UNLOCK_NEED", 50));
        game.Expect("UNLOCK_HINT");
    }

    [Theory]
    [InlineData(English, "The Hunt", "Holdout")]
    [InlineData(Chinese, "狩猎", "坚守")]
    public void EachMapHasItsBoardOfTimesScoresOrHandicaps(string language, string scoredMap, string timedMap)
    {
        using var servers = new TestServers();
        using var game = new GameDriver(language, servers.Address);
        var player = servers.OpenMenuWithAccount(game, "Rowan");
        servers.Server.Leaderboards.Submit("challenge-1", player, 95_000, lowestFirst: true);
        servers.Server.Leaderboards.Submit("endless-2", player, 137, lowestFirst: false);

        game.Click("MAP_TYPE_CAMPAIGN");
        game.Click("RANK_TITLE");
        game.Expect("01:35");
        game.Click("close");
        game.Click("MAP_TYPE_CHALLENGE");
        game.Click("BTN_CONFIRM");
        game.Click(scoredMap);
        game.Click("RANK_TITLE");
        game.Expect("137");
        game.LookAtMenu("map-ranks");
        // Points are had without a victory, and so with any handicap.
        Assert.False(game.Shows("MENU_FOR_HANDICAP"));
        game.Click("close");
        game.Click(timedMap);
        game.Click("RANK_TITLE");
        game.Click("MENU_FOR_HANDICAP");
        game.Expect("MENU_NO_RANKS");
        game.LookAtMenu("map-ranks-empty");
    }

    [Fact]
    public void LastSeasonHasItsOwnRowsAndSaysWhenThereWasNone()
    {
        using var servers = new TestServers();
        using var game = new GameDriver(English, servers.Address);
        var player = servers.OpenMenuWithAccount(game, "Rowan");
        servers.Server.Leaderboards.Submit("challenge-1", player, 95_000, lowestFirst: true);
        servers.Server.Leaderboards.BeginSeason("spring");
        servers.Server.Leaderboards.Submit("challenge-1", player, 61_000, lowestFirst: true);
        game.Click("MAP_TYPE_CAMPAIGN");
        game.Click("RANK_TITLE");
        game.Expect("01:01");

        game.Click("MENU_LAST_SEASON");
        game.Expect("01:35");
        // This season's answer may come last.
        var late = Json.Object().With("identity", "challenge-1").With("result", Json.List());
        game.Page.Send(SystemMessage.SceneListLeaderboard, late);
        game.Settle();
        Assert.True(game.Shows("01:35"));
        Assert.False(game.Shows("01:01"));
        Assert.Equal(1, game.Page.state["rank"]["playerRank"].Int);

        servers.Server.Leaderboards.BeginSeason("summer");
        servers.Server.Leaderboards.BeginSeason("autumn");
        game.Click("MENU_THIS_SEASON");
        game.Expect("MENU_NO_RANKS");
        game.Click("MENU_LAST_SEASON");
        game.Expect("MENU_NO_OLD_RANKS");
        game.LookAtMenu("map-ranks-no-season");
    }

    [Fact]
    public void ABoardThatIsRefusedIsNotShownAsEmpty()
    {
        using var servers = new TestServers();
        using var game = new GameDriver(English, servers.Address);
        servers.Refuse("/rank", "closed");
        servers.OpenMenuWithAccount(game, "Rowan");
        game.Click("MAP_TYPE_CAMPAIGN");

        game.Click("RANK_TITLE");

        game.Expect("MENU_RANKS_OVERDUE");
        Assert.False(game.Shows("MENU_NO_RANKS"));
    }

    [Fact]
    public void ABoardWithoutAnAnswerSaysSoAndIsAskedForAgain()
    {
        using var servers = new TestServers();
        using var game = new GameDriver(English, servers.Address);
        var trophies = new TaskCompletionSource();
        servers.Hold("/trophy", trophies.Task);
        servers.OpenMenuWithAccount(game, "Rowan");
        game.Click("MAP_TYPE_CAMPAIGN");
        var requests = new List<string>();
        game.Page.On(SystemEvent.SceneListLeaderboard, (string key) => requests.Add(key));

        game.Click("RANK_TITLE");
        game.Expect("加载中");
        trophies.SetResult();
        game.Run(11);
        game.Expect("MENU_RANKS_OVERDUE");
        Assert.False(game.Shows("加载中"));

        game.Click("close");
        game.Click("RANK_TITLE");
        game.Expect("加载中");
        Assert.False(game.Shows("MENU_RANKS_OVERDUE"));
        Assert.Equal(["challenge-1", "challenge-1"], requests);
    }

    [Fact]
    public void TheRoadOfTrophiesOpensAlsoWhenTheServerRefuses()
    {
        using var servers = new TestServers();
        using var game = new GameDriver(English, servers.Address);
        servers.Refuse("/trophy", "closed");
        servers.OpenMenuWithAccount(game, "Rowan");

        game.Click("trophies");

        game.ExpectToast("MENU_TROPHIES_OVERDUE");
        game.Expect("UNLOCK_HINT");
    }

    [Fact]
    public void APlayerWithoutTrophiesHasNoneEvenWhenTheServerNamesNoTotal()
    {
        using var servers = new TestServers();
        using var game = new GameDriver(English, servers.Address);
        servers.Answer("/trophy", http => http.Response.WriteAsync("""{"status":200,"result":{}}"""));
        servers.OpenMenuWithAccount(game, "Rowan");

        // The menu waits three seconds for an answer.
        game.IsRealTime = true;
        game.Click("trophies");

        game.Expect("UNLOCK_HINT");
        Assert.False(game.Shows("MENU_TROPHIES_OVERDUE"));
    }

    /// <summary>The player may quit at once, and go on with another device.</summary>
    [Fact]
    public void PurchasesAndChoicesReachTheServerWithoutThePeriodicUpload()
    {
        using var servers = new TestServers();
        using var game = new GameDriver(English, servers.Address);
        var account = servers.OpenMenuWithAccount(game, "Rowan");
        game.Page.CancelRound("syncData");
        var profile = global::Game.Managers.GameSingleManager.single;

        Assert.Equal("", profile.UpgradeCharacter(0));
        ExpectUpload("characterMap");

        // This one raises no change notice.
        Assert.Equal("", profile.SwitchCharacterSkin("any", 0));
        game.Click("MAP_TYPE_CAMPAIGN");
        game.Click("GAME_START");
        game.WaitForScene("Single");
        ExpectUpload("characterSkin");

        void ExpectUpload(string key) => game.RunUntil(() => IsUploaded(servers, account, key), $"the upload of {key}");
    }

    [Fact]
    public void AGameThatWasLeftOpenLoadsWhatWasWonOnAnotherDevice()
    {
        const int Xp = 3;
        using var servers = new TestServers();
        using var game = new GameDriver(English, servers.Address);
        var account = servers.OpenMenuWithAccount(game, "Rowan");
        var profile = global::Game.Managers.GameSingleManager.single;
        profile.SaveUserName("Robin", callback: null);
        MenuSteps.WinCampaignMap(1, 60);
        game.RunUntil(() => servers.Server.Accounts.GetUserData(account)["changes"].Count > 0, "the first upload");
        game.OpenRoom(OnlineSteps.MapForTwo);

        servers.Server.Accounts.LoadUserData(account, "the phone's token");
        var wonOnPhone = Json.Object()
            .With("finishChallengeMapId", 5)
            .With($"userAttr.{Xp}", 450)
            .With("changes.phone", 4);
        servers.Server.Accounts.UpdateUserData(account, "the phone's token", wonOnPhone);
        var failures = 0;
        servers.Intercept(
            "/auth/getUserData",
            (http, _) =>
            {
                failures++;
                return http.Response.WriteAsync("""{"status":400,"message":"busy"}""");
            }
        );
        MenuSteps.WinCampaignMap(2, 60);
        game.RunUntil(() => game.Toasts.Count > 0, "the reason why the profile cannot be loaded");
        game.RunUntil(() => game.Toasts.Count == 0, "the end of the message", seconds: 10);
        var before = failures;
        game.RunUntil(() => failures >= before + 2, "two more attempts", seconds: 60);
        game.Run(1);
        Assert.Empty(game.Toasts);
        servers.AnswerNormally();

        game.Expect("PROFILE_PLAYED_ELSEWHERE");
        game.Screenshot("played-elsewhere");
        Assert.Equal((5, 450), (profile.GetFinishChallengeMapId(), profile.GetUserAttr(Xp)));
        Assert.Equal("Robin", profile.GetUserName());
        game.Click("BTN_CONFIRM");
        game.Expect("ROOM_YOU");
        Assert.Equal("", profile.UpgradeCharacter(0));
        game.RunUntil(() => IsUploaded(servers, account, "characterMap"), "the next upload");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void WhenTheServerIsBackFromYesterdayThePlayerSaysWhoseProgressCounts(string language)
    {
        using var servers = new TestServers();
        using var game = new GameDriver(language, servers.Address);
        var account = servers.OpenMenuWithAccount(game, "Rowan");
        var accounts = servers.Server.Accounts;
        MenuSteps.WinCampaignMap(1, 60);
        game.RunUntil(() => LastMapOnServer() == 1, "the first upload");
        var yesterday = accounts.GetUserData(account);
        MenuSteps.WinCampaignMap(2, 60);
        game.RunUntil(() => LastMapOnServer() == 2, "the second upload");

        servers.Server.Database.Execute($"UPDATE accounts SET user_data = {yesterday} WHERE id = {account.Id}");
        accounts.LoadUserData(account, "as after a start, not this game's");
        global::Game.Managers.GameSingleManager.single.UpgradeCharacter(0);
        game.Expect("PROFILE_SERVER_OLDER");
        game.Settle();
        game.Screenshot("older-server");
        game.Click("PROFILE_USE_OWN");
        game.RunUntil(() => LastMapOnServer() == 2, "the game's own progress");

        int LastMapOnServer() => accounts.GetUserData(account)["finishChallengeMapId"].Int;
    }

    [Fact]
    public void QuittingWaitsForAPendingUploadButNotForEver()
    {
        using var servers = new TestServers();
        using var game = new GameDriver(English, servers.Address);
        var account = servers.OpenMenuWithAccount(game, "Rowan");
        var profile = global::Game.Managers.GameSingleManager.single;
        var mayAnswer = new TaskCompletionSource();
        servers.Hold("/auth/", mayAnswer.Task);
        Assert.Equal("", profile.UpgradeCharacter(0));
        game.Frames(2);
        Engine.App.Close();

        ClientProgram.FinishUpload(Frame, TimeSpan.FromMilliseconds(50));
        Assert.False(IsUploaded(servers, account, "characterMap"));

        mayAnswer.SetResult();
        ClientProgram.FinishUpload(Frame, TimeSpan.FromMinutes(2));
        Assert.True(IsUploaded(servers, account, "characterMap"));

        static void Frame() => Engine.Stage.Step(0);
    }

    [Fact]
    public void TheYearlySummaryIsOfferedOnlyToAnAccountThatHasOne()
    {
        using var game = MenuSteps.InMenu();
        Assert.False(game.Shows("MENU_SUMMARY"));

        AuthConnect.player.Instance!["summary_2025"] = "a code";
        game.Page.Send(CoreSystemMessage.GameReconnect);
        Assert.True(game.Page.state["activity"]["summaryNew"].Flag);
        game.Click("MENU_SUMMARY");

        game.Page.Send(CoreSystemMessage.GameReconnect);
        game.Expect("MENU_SUMMARY");
        Assert.False(game.Page.state["activity"]["summaryNew"].Flag);
    }

    private static bool IsUploaded(TestServers servers, Account account, string key) =>
        servers
            .Server.Accounts.GetUserData(account)[key]
            .SameAs(global::Game.Managers.GameSingleManager.single.GetSaveUserData()[key]);
}
