namespace Hexmarch.Tests;

using Hexmarch.Backend;
using Kiv;
using Kiv.Halvex.Logic;
using Microsoft.AspNetCore.Http;

/// <summary>The whole game as a store's build would run it, on a phone with recording plug-ins.</summary>
public sealed class PhoneTests : IDisposable
{
    private const string Shop = "shop";

    private readonly RealInfo _realInfo = AuthConnect.realInfo;
    private readonly RecordingHost _phone = new();
    private readonly GameDriver _game = new();

    public PhoneTests()
    {
        Plugins.Host = _phone;
        _game.Launch();
    }

    private static List<ChannelInfo> Channels => SettingsAsset.Load<ChannelSettings>().channels;

    public void Dispose()
    {
        Channels.RemoveAll(channel => channel.id == Shop);
        _game.Dispose();
        ServerAddress.Clear();
        Plugins.Host = null;
        AuthConnect.realInfo = _realInfo;
    }

    [Fact]
    public void StartUpWaitsForTheChannelAndThenForASlowSocialPlatform()
    {
        _game.Run(5);
        Assert.Null(Project.CurrentPage);

        SocialManager.settings = new() { WechatAppKey = "wx" };
        NameChannel(new() { channel = "Shop", social = [SocialPlatform.Wechat] });
        _game.RunUntil(() => _game.Scene == "Ready" && _game.Page.state["loading"].Int == 4, "the other stages");
        var finished = new List<string>();
        Project.Flow(() => finished.Add("older scene"));
        Project.Flow(() => finished.Add("newer scene"));
        _game.Run(5);
        Assert.Equal("Ready", _game.Scene);

        _phone.Answer("register", "onRegister", (int)SocialPlatform.Wechat, true, false, false, false, false);
        _game.WaitForScene("Login");
        Assert.Equal(["newer scene"], finished);
        Assert.True(SocialManager.CanAuth(SocialPlatform.Wechat));
    }

    [Theory]
    [InlineData(500, true)]
    [InlineData(1100, false)]
    public void TheStoresLoginLetsOnlyAPlayerInWhoPassesTheAgeCheck(int result, bool isLetIn)
    {
        using var servers = new TestServers();
        var kit = new RecordingTapTap { Age = 18 };
        _phone.TapTap = kit;
        Kiv.TapTap.TapTap.settings = new() { ClientId = "cn" };
        NameChannel(
            new()
            {
                channel = "TapTapCn",
                needReal = true,
                isChina = true,
                social = [SocialPlatform.TapCn],
            }
        );
        _game.WaitForScene("Login");
        ServerAddress.Use(servers.Address);

        _game.PressPlay();
        _game.RunUntil(() => kit.Calls.Contains("check u"), "the age check");
        Assert.Equal("Login", _game.Scene);
        kit.Report(result);
        if (isLetIn)
        {
            _game.Expect("LOGIN_LEARN");
            return;
        }
        _game.ExpectToast("根据国家规定该账号年龄不符合，无法继续游戏");
        _game.Run(3);
        Assert.Equal(("Login", "user "), (_game.Scene, kit.Calls[^1]));
    }

    [Theory]
    [InlineData("""{"status":200,"result":{"rewards":[]}}""", true)]
    [InlineData("""{"status":400,"message":"limit"}""", false)]
    [InlineData("<html>", false)]
    public void AWatchedAdvertIsClaimedOnce(string reply, bool isPaid)
    {
        using var servers = new TestServers();
        var claims = 0;
        servers.Answer(
            "/shop/ad_complete",
            http =>
            {
                claims++;
                return http.Response.WriteAsync(reply);
            }
        );
        AdManager.settings = new()
        {
            platforms = [new() { platform = AdPlatform.Mi }],
            units =
            [
                new()
                {
                    key = "gift",
                    type = AdType.Reward,
                    platform = AdPlatform.Mi,
                },
            ],
        };
        _phone.Results["isLoaded"] = true;
        NameChannel(new() { channel = "Shop", ad = [AdPlatform.Mi] });
        _game.WaitForScene("Login");
        ServerAddress.Use(servers.Address);

        var answers = new List<bool>();
        _game.Common.ShowAd(plane: 2, answers.Add);
        _game.Page.Trigger(SystemEvent.ShowAd, "gift|mi");
        _game.Frames(3);
        for (var i = 0; i < 2; i++)
            _phone.Answer("AdSDK.bindCallback", "OnAdClose", "scene", "name", true);
        _game.RunUntil(() => answers.Count > 0, "the claim");
        _game.Run(1);

        Assert.Equal([isPaid], answers);
        Assert.Equal(1, claims);
    }

    [Fact]
    public void ANewerProgramIsFetchedAndHandedToTheInstaller()
    {
        using var files = new FileServer(Directory.CreateDirectory(_game.Folder.At("files")).FullName);
        var package = "a newer program"u8.ToArray();
        var manifest = Json.Object()
            .With("version", "9.0")
            .With("date", "2099-01-01")
            .With("android", files.Address + "game.apk")
            .With("androidSha256", Digest.Of(package));
        File.WriteAllBytes(_game.Folder.At("files/game.apk"), package);
        File.WriteAllText(_game.Folder.At("files/manifest.json"), manifest.ToString());
        _game.BeforeStop(() => (Resource.Settings.Update, Resource.Settings.AppInfoPath) = (false, ""));
        Resource.Settings.Update = true;
        Resource.Settings.AppInfoPath = files.Address;
        NameChannel(new() { channel = "Shop" });

        var install = $"GetInstance.installApp({Path.Combine(Machine.DataFolder, "game.apk")})";
        _game.RunUntil(() => _phone.Calls.Contains(install), "the installer");
        _game.Expect("START_NEW_VERSION");
    }

    private void NameChannel(ChannelInfo channel)
    {
        Channels.Add(channel with { id = Shop, single = true });
        _phone.Answer("GetChannel", "onResult", channel.channel, Shop);
    }
}
