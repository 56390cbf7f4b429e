namespace Hexmarch.Tests;

using System.Text;
using Kiv;

public sealed class SettingsTests : IDisposable
{
    public void Dispose()
    {
        BuiltIn.Source = null;
        Machine.Headless = false;
        Machine.CommandLine = [];
        GameEnvironment.Name = "develop";
    }

    [Fact]
    public void AMissingRecordIsReportedAndItsDefaultsAreUsed()
    {
        using var log = new LogCapture();
        Assert.Empty(SettingsAsset.Load<ColorSettings>().ColorGroups);
        Assert.Equal([(Severity.Error, "ColorSettings is not exist (Resources)")], log.Lines);
        Assert.Equal("main", SettingsAsset.Load<AppMainifestSettings>(_ => { }).ns);
        Errors.Expect("ColorSettings is not exist");
    }

    [Fact]
    public void ARecordIsParsedAndAnErrorNamesItsLine()
    {
        var tags = Read<MapTagSettings>(
            """
            { // the tags of the map list
              "TagItems": [{ "id": "sea", "label": "海战", "show": true, "color": "#0080ff" }, {}],
            }
            """
        ).TagItems;
        Assert.Equal(("sea", true, new Colour(0, 128 / 255f, 1)), (tags[0].id, tags[0].show, tags[0].color));
        Assert.Equal(("", false, default), (tags[1].label, tags[1].auto, tags[1].color));
        Assert.Equal(
            new(0, -0.5f),
            Read<FormationSettings>("""{"formationItems": [{"key": "3", "values": [[0, -0.5]]}]}""")
                .formationItems[0]
                .values[0]
        );
        Assert.Equal(
            SoundType.Coin,
            Read<SoundSettings>("""{"SoundItems": [{"key": "Coin", "value": "coin"}]}""").SoundItems[0].key
        );

        Assert.Contains(
            "line 2: ",
            Assert.Throws<InvalidDataException>(() => Read<TipSettings>("{\n\"tips\": []}")).Message
        );
        Assert.Throws<InvalidDataException>(() =>
            Read<ColorSettings>("""{"ColorGroups": [{"list": [{"value": "red"}]}]}""")
        );

        static T Read<T>(string text)
            where T : class => SettingsFile.Read<T>(Encoding.UTF8.GetBytes(text));
    }

    [Theory]
    [InlineData("-env=test -env prod", "test")]
    [InlineData("x -env prod -env=test", "prod")]
    [InlineData("-env=", "")]
    [InlineData("x -env", "dev")]
    public void ARoomHostReadsItsEnvironmentFromTheCommandLine(string commandLine, string expected)
    {
        Machine.Headless = true;
        Machine.CommandLine = commandLine.Split(' ');
        Assert.Equal(expected, new ManagerSettings().GetEnv());
    }

    [Fact]
    public void TheEnvironmentIsFilledIntoAddressesButNotIntoLinks()
    {
        GameEnvironment.Name = "test";
        var servers = new HalvexServerSettings
        {
            GameServerAddress = "{Env}.game/{Env}",
            CenterServerLink = "{Env}.centre",
        };
        Assert.Equal(
            ("test.game/test", "{Env}.centre"),
            (servers.GetGameServerAddress(), servers.GetCenterServerAddress())
        );
        servers.SetAppInfo("", "", "secret");
        Assert.Equal("ServerSettings: OnlineMode {Env}.game/{Env}", servers.ToString());
        Assert.Equal("api/v1-test", new AshwyrmSettings { Api = "api", Path = "/v1-{Env}" }.GetApiUrl());
        Assert.Equal("develop.x.develop", new ManagerSettings { domain = "{Env}.x.{Env}" }.GetDomain());
    }
}
