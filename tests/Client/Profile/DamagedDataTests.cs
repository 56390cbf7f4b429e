namespace Hexmarch.Tests.Profile;

using Game;
using Kiv;
using project.game.request;

/// <summary>What cannot be read is reported and kept in a file of its own.</summary>
public sealed class DamagedDataTests : ProfileTest
{
    [Fact]
    public void EachDamagedStoreIsKeptAndThePlayerStartsAnew()
    {
        foreach (var rubbish in new[] { "first", "second" })
        {
            File.WriteAllText(StoreFile, rubbish);
            LogIn();
        }

        Errors.Expect("is kept as");
        Assert.Equal(["first", "second"], KeptAside());
        Assert.Equal(2, Shown.Count);
        Assert.Equal(StartGold, Gold);
    }

    [Fact]
    public void ADamagedProfileIsBackAsItWasAtTheLastLogin()
    {
        Gold = 123;
        LogIn();
        Gold = 200;
        File.WriteAllText(StoreFile, "rubbish");

        LogIn();

        Errors.Expect("is kept as");
        Assert.Equal(123, Gold);
        Assert.Equal("PROFILE_RESTORED", Profile.TakeNotice());
    }

    [Theory]
    [InlineData("single-heroMap", """{"1": {"201": 7""")]
    [InlineData("single-titleList", "{}")]
    [InlineData("local-records", """[{"id":4},"torn"]""")]
    [InlineData("local-createMaps", """[{"id":4},{"name":"no id"}]""")]
    public void ADamagedValueIsKeptOnceAndTheRestOfTheProfileStays(string key, string text)
    {
        Gold = 123;
        CacheTools.SetVal(key, text, player: true);

        for (var login = 0; login < 2; login++)
        {
            LogIn();
            Profile.GetSaveUserData();
            Assert.Equal(key.StartsWith("local") ? 1 : 0, Profile.GetRecords().Count + Profile.GetLocalMaps().Count);
        }

        Errors.Expect(key);
        Assert.Equal(text, Assert.Single(KeptAside()));
        Assert.Single(Shown);
        Assert.Equal(123, Gold);
    }

    [Fact]
    public void DamagedMapAndRecordFilesAreMovedAwayBeforeTheyAreUsed()
    {
        var map = Profile.CreateLocalMap().With("check", true).With("success", true);
        Profile.SaveLocalMap(map);
        Profile.SaveRecords(Tree("[{'id': 7}, {'id': 8}]"));
        SafeFile.Write(MapFile(map), "torn map"u8);
        SafeFile.Write(Global.RecordWithId(7), "torn record"u8);
        WriteArchive(Global.RecordWithId(8));

        Assert.False(Profile.SelectLocalMap(map["id"].Int));
        Assert.True(Profile.SelectRecord(8));
        Assert.False(Profile.SelectRecord(7));

        Errors.Expect("is damaged");
        Assert.Equal(["torn map", "torn record"], KeptAside());
        Assert.Equal(2, Shown.Count);
        Assert.False(File.Exists(MapFile(map)));
        var selected = Profile.GetSelectLocalMap()!;
        Assert.False(selected["check"].Flag || selected["success"].Flag);
        AssertJson("[{'id': 8}]", Profile.GetRecords());
        Assert.Equal(8, Profile.GetSelectRecordId());
    }

    [Fact]
    public void AnImpossibleBestTimeDoesNotTakeTheListsOfMapsAway()
    {
        Profile.Win(CampaignMap(2), 60);
        LogIn(Profile.GetSaveUserData().With("challengeMapMap", Tree("{'1': {'time': 1e30}, '2': {'time': 60}}")));

        var maps = Read(GameRequest.ChallengeMaps);

        Assert.Equal((int.MaxValue, 60000), (maps["1"]["time"].Int, maps["2"]["time"].Int));
    }

    private IEnumerable<string> KeptAside() =>
        Folder.Files.Where(file => file.Contains(".damaged")).Order(StringComparer.Ordinal).Select(File.ReadAllText);
}
