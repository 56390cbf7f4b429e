namespace Hexmarch.Tests.Profile;

using Game;
using Game.Managers;
using Hexmarch.Backend;
using Kiv;
using Kiv.Ashwyrm;
using project.game.request;

public sealed class MapsAndRecordsTests : ProfileTest
{
    [Fact]
    public void MapsMadeInOneSecondKeepTheirOwnEntriesAndFiles()
    {
        var original = Profile.CreateLocalMap().With("check", true).With("no", "M1");
        Profile.SaveLocalMap(original);
        WriteArchive(MapFile(original));
        var content = File.ReadAllBytes(MapFile(original));
        var castle = Profile.CreateCastleMap();

        Assert.True(Succeeds(done => GameRequest.CopyLocalMap(original["id"].Int, done)));
        Assert.True(Succeeds(done => GameRequest.CopyLocalMap(castle["id"].Int, done)));

        var maps = Read(GameRequest.GetLocalList);
        Assert.Equal(4, maps.DistinctBy(map => map["id"].Int).Count());
        Assert.Equal(2, Read(GameRequest.GetCastleMaps).Count);
        var copy = maps[2];
        Assert.Equal($"{original["name"].Text} {Texts.Translate("副本")}", copy["name"].Text);
        Assert.False(copy["check"].Flag);
        Assert.Equal("", copy["no"].Text);
        Assert.Equal(content, File.ReadAllBytes(MapFile(copy)));
        Assert.Equal(content, File.ReadAllBytes(MapFile(original)));

        // The file of a deleted map stays, and must not turn up in the next new one.
        Profile.DelLocalMap(original["id"].Int);
        Assert.False(File.Exists(MapFile(Profile.CreateLocalMap())));
    }

    [Fact]
    public void AMapIsNamedAfterItsPlayerUntilItHasANameOfItsOwn()
    {
        Profile.SaveUserName("Ada", callback: null);
        Profile.CreateLocalMap();
        Profile.CreateLocalMap();
        Profile.SaveLocalMap(Profile.CreateLocalMap().With("name", "Ford"));

        Profile.SaveUserName("Bea", callback: null);
        var title = "Ada" + Texts.Translate("的地图");
        Assert.Equal([title, title, "Ford"], Profile.GetLocalMaps().Select(map => map["name"].Text));
    }

    /// <summary>Only an account can publish a map, and most maps are begun without one.</summary>
    [Fact]
    public void WhatWasDrawnOfflineIsThereInTheFirstAccountOfTheDevice()
    {
        var drawn = Profile.CreateLocalMap()["id"].Int;
        Assert.Equal([drawn], MapsOf("ann"));
        var online = Profile.CreateLocalMap()["id"].Int;

        Assert.Empty(MapsOf("bob"));
        Profile.CreateLocalMap();
        Assert.Equal([drawn, online], MapsOf(""));
        Profile.DelLocalMap(drawn);
        Assert.Equal([online], MapsOf("ann"));

        static IEnumerable<int> MapsOf(string account)
        {
            Auth.SessionToken = account;
            Auth.UserId = account;
            if (account != "")
            {
                KnownPlayers.Keep(
                    Json.Object().With("userId", account).With("token", ""),
                    KnownPlayers.CodeForNewPlayer()
                );
            }
            CacheTools.LoadPlayer(account == "" ? "player" : account);
            return Profile.GetLocalMaps().Select(map => map["id"].Int).ToList();
        }
    }

    [Fact]
    public void AWorkshopMapIsCopiedOnceAndKeepsItsCategory()
    {
        var workshop = Tree("{'map_no': 'M7', 'title': 'Ford', 'classes': 'battle', 'type': 'fight'}");

        var entry = Profile.CopyCustomMap(workshop);
        Profile.CopyCustomMap(workshop);
        Profile.SelectLocalMap(entry["id"].Int);

        Assert.Single(Profile.GetLocalMaps());
        Assert.Equal("local", Profile.GetMapType());
        Assert.Equal("battle", Profile.GetSelectLocalMap()!["classes"].Text);
        AssertJson("[]", Profile.GetSelectLocalMap()!["tags"]);
    }

    [Fact]
    public void ANewerVersionReplacesAnUnchangedCopyButADraftOnlyWhenItsAuthorSaysSo()
    {
        var first = Profile.CopyCustomMap(Version(1));
        WriteArchive(Global.LocalMapWithId(first["id"].Text));
        Assert.False(Profile.HasOldDraftOf(Version(2)));
        var draft = Profile.CopyCustomMap(Version(2));
        Assert.NotEqual(first["id"].Int, draft["id"].Int);

        WriteArchive(Global.LocalMapWithId(draft["id"].Text));
        draft.Remove(GameSingleManager.Published);
        Profile.SaveLocalMap(draft);
        Assert.True(Profile.HasOldDraftOf(Version(3)));
        Assert.Equal(draft["id"].Int, Profile.CopyCustomMap(Version(3))["id"].Int);
        Assert.False(Profile.HasOldDraftOf(Version(3)));
        var next = Version(DateTools.GetTime(new(2039, 1, 1)));
        Assert.True(Profile.HasOldDraftOf(next));
        var latest = Profile.CopyCustomMap(next, keepsDraft: false);
        Assert.Equal(latest["id"].Int, Assert.Single(Profile.GetLocalMaps())["id"].Int);
    }

    [Fact]
    public void WorkThatACrashHasLeftOnAPublishedMapIsADraftOfIt()
    {
        var replaced = Profile.CopyCustomMap(Version(1));
        var deleted = Profile.CopyCustomMap(Version(1, "M8"));
        foreach (var map in new[] { replaced, deleted })
            WriteArchive(Global.LocalMapWithId(map["id"].Text) + GameSingleManager.UnsavedEnding);

        Assert.True(Profile.HasOldDraftOf(Version(2)));
        Assert.Equal(replaced["id"].Int, Profile.CopyCustomMap(Version(2))["id"].Int);
        Profile.ForgetPublished("M8");
        Assert.Equal("", Profile.GetLocalMap(deleted["id"].Int)!["no"].Text);
    }

    [Fact]
    public void TheOldestRecordAndItsFileMakeRoomForANewOne()
    {
        for (var id = 1; id <= GameSingleManager.MAX_RECORDS; id++)
            Save(id, timestamp: id is 5 or 9 ? 0 : id);

        Save(id: 3, timestamp: 99);
        Assert.Equal(Enumerable.Range(1, 20), Ids());
        Save(id: 21, timestamp: 21);

        Assert.Equal(Enumerable.Range(1, 21).Except([5]), Ids());
        Assert.False(File.Exists(Global.RecordWithId(5)));
        Profile.DelRecord(9);
        Assert.Equal(19, Directory.GetFiles(Path.GetDirectoryName(Global.RecordWithId(1))!).Length);

        // The clock is a year ahead for one battle.
        Save(id: 22, timestamp: DateTools.GetNowTime() + 31_536_000);
        Save(id: 23, timestamp: 23);
        Assert.Equal(Enumerable.Range(1, 23).Except([5, 9, 22]), Ids());

        // From 2038 on the times are negative.
        using var day = new Noon(new(2039, 1, 1));
        Save(id: 24, timestamp: DateTools.GetNowTime());
        Save(id: 25, timestamp: DateTools.GetNowTime());
        Assert.Equal([23, 24, 25], Ids().TakeLast(3));

        static IEnumerable<int> Ids() => Profile.GetRecords().Select(record => record["id"].Int);

        static void Save(int id, int timestamp)
        {
            WriteArchive(Global.RecordWithId(id));
            Profile.SaveRecord(Json.Object().With("id", id).With("timestamp", timestamp));
        }
    }

    [Fact]
    public void OnlyRecordsOfThisVersionCanBePlayed()
    {
        Profile.SaveRecords(
            Tree($"[{{'id': 1}}, {{'id': 2, 'version': '{Machine.Version}'}}, {{'id': 3, 'version': 'older'}}]")
        );

        Assert.Equal([true, true, false], Enumerable.Range(1, 3).Select(Profile.CanPlayRecord));
    }

    [Fact]
    public void ChoosingAMatchMapForgetsTheServersLastMatch()
    {
        Profile.SelectMatchInfo(Tree("{'roomInfo': {'mode': 'ranked', 'playerData': [], 'playerCount': 3}}"));
        Profile.SelectMatchInfo(Tree("{'roomInfo': 'none'}"));
        Assert.Equal(("ranked", 3), (Profile.GetMatchMode(), Profile.GetMatchPlayerNum()));

        Profile.SelectMatchMap(5, "501");
        Assert.Equal(("match", 2), (Profile.GetMatchMode(), Profile.GetMatchPlayerNum()));
        Assert.Equal((5, "501"), (Profile.GetSelectMatchMapId(), Profile.GetSelectMatchZipId()));

        var map = new Game.Defines.MatchMap();
        map.SetData(Profile.BuildLocalMatchInfo(5));
        Assert.True(map.IsPreview);
        Assert.Equal(("MAP_MATCH_5", 1), (map.Name, map.PlayerNumber));
        Assert.InRange(map.Seed, 1, 99998);
    }

    /// <summary>It deals the item cards. The others in a room have been sent theirs.</summary>
    [Theory]
    [InlineData("", false)]
    [InlineData("R1", true)]
    public void OnlyWhoPlaysAloneGetsANewSeedForEachBattle(string room, bool keepsSeed)
    {
        const int SeedOfTheMap = 1766944800;
        Profile.SelectRoomInfo(
            Tree(
                $"{{'id': '{room}', 'mapInfo': {{'id': 7}}, 'roomData': {{'seed': {SeedOfTheMap}}}, 'playerData': [{{}}]}}"
            )
        );

        Profile.RenewLocalSeed();

        Assert.Equal(keepsSeed, Profile.GetRoomInfo()["roomData"]["seed"].Int == SeedOfTheMap);
    }

    [Fact]
    public void LessonsAndCampaignMapsAreChosenWithinTheirTables()
    {
        Assert.True(Succeeds(done => GameRequest.SelectSingleMap(1, done)));
        Assert.Equal(("single", 1), (Profile.GetMapType(), Profile._singleMapInfo?["id"].Int));
        Assert.True(Succeeds(done => GameRequest.SelectSingleMap(777, done)));
        Assert.Null(Profile._singleMapInfo);

        Profile.SelectChallengeMap(11, "easy");
        Profile.NextChallengeMap();
        Profile.NextChallengeMap();
        Assert.Equal(("challenge", 12), (Profile.GetMapType(), Profile.GetSelectChallengeMapId()));
    }

    [Theory]
    [InlineData("hell", "{}", "easy")]
    [InlineData("hard", "{'2': {'time': 90}}", "hard")]
    [InlineData("hell", "{'2': {'time': 90}}", "hard")]
    [InlineData("hell", "{'2': {'time': 90, 'htime': 90}}", "hell")]
    public void TheNextCampaignMapIsPlayedOnTheHardestDifficultyThatIsOpenThere(string mode, string won, string next)
    {
        Profile.challengeMapMap = Tree(won);
        Profile.SelectChallengeMap(1, mode);
        Profile.NextChallengeMap();
        Assert.Equal((2, next), (Profile.GetSelectChallengeMapId(), Profile.GetMapMode()));
    }

    private static Json Version(int time, string no = "M7") =>
        Tree($"{{'map_no': '{no}', 'title': 'Ford', 'version_time': {time}}}");
}
