namespace Kiv.TapTap;

using Hexmarch;
using Kiv.Halvex.Logic;

/// <summary>The TapTap login, for China or for the other countries.</summary>
public sealed class User(SocialPlatform platform) : PlatformAuth(platform)
{
    /// <summary>The pause between the login and the start of the compliance check.</summary>
    private const float ComplianceDelaySeconds = 1;

    private static ITapTapSdk Sdk => TapTap.Sdk ?? throw new InvalidOperationException("this build has no TapTap kit");

    public static User Auth(SocialPlatform platform) =>
        new(platform is SocialPlatform.TapCn or SocialPlatform.TapIo ? platform : SocialPlatform.Token);

    public override async void IsAuthorized(AuthDelegate callback)
    {
        var account = await Fetch(() => Sdk.GetCurrentAccount());
        Answer(account, callback);
        if (account is not null)
            Sdk.SetEventUser("tap:" + account.UnionId);
    }

    public override async void Authorize(AuthDelegate callback) =>
        Answer(await Fetch(async () => await Sdk.Login(["public_profile"])), callback);

    /// <summary>Calls back with every later result too, as when the play time runs out, until the logout.</summary>
    public override async void Real(StatusDelegate callback)
    {
        if (await Fetch(() => Sdk.GetCurrentAccount()) is not { } account)
        {
            LogTools.Log("当前未登录");
            OnResult(null);
            return;
        }
        GameCenter.single.StartRoutine(StartCheck());

        System.Collections.IEnumerator StartCheck()
        {
            yield return Wait.RealSeconds(ComplianceDelaySeconds);
            if (!Plugins.Try(_ => Antiaddiction.Valid(account, OnResult)))
                OnResult(null);
        }

        void OnResult(Antiaddiction.RealInfo? info)
        {
            AuthConnect.realInfo = new(
                NeedRefresh: false,
                NeedReal: info is null,
                IsUnderAge: info?.IsUnderAge ?? false,
                IsMoreTime: info?.IsMoreTime ?? false,
                Duration: info?.RemainingTime ?? 0
            );
            callback(Platform, info is null ? 0 : SocialManager.SUCCESS, "");
        }
    }

    public override void Logout(Action<SocialPlatform>? callback)
    {
        LogTools.Log("TapTap Logout");
        callback?.Invoke(Platform);
        Sdk.Logout();
        Antiaddiction.Exit();
        Sdk.SetEventUser(null);
    }

    /// <summary>Null when there is no account, the player cancels, or the kit fails.</summary>
    private static async Task<TapTapAccount?> Fetch(Func<Task<TapTapAccount?>> request)
    {
        try
        {
            return await request();
        }
        catch (OperationCanceledException)
        {
            LogTools.Log("用户取消登录");
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, "the TapTap login failed");
        }
        return null;
    }

    private void Answer(TapTapAccount? account, AuthDelegate callback)
    {
        if (account is null)
        {
            callback(Platform, 0, []);
            return;
        }
        var profile = new Dictionary<string, string>
        {
            ["nickName"] = account.Name ?? "",
            ["avatar"] = account.Avatar ?? "",
            ["accessToken"] = account.AccessToken,
            ["openId"] = account.OpenId,
            ["unionId"] = account.UnionId,
        };
        callback(Platform, SocialManager.SUCCESS, profile);
    }
}
