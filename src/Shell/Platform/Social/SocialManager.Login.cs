namespace Kiv;

using Reply = Dictionary<string, string>;

// Logging in and out of a platform.
public static partial class SocialManager
{
    /// <summary>Asks to hear of logouts on a platform's side.</summary>
    public static void Bind(Action<SocialPlatform> logoutDelegate)
    {
        var listener = new PluginListener(Package + "SocialCallbackListener").On(
            "OnLogout",
            (int platform) => logoutDelegate((SocialPlatform)platform)
        );
        Plugins.Post(host => host.Call(SocialSDK, "bindCallback", listener));
    }

    /// <summary>Lets the platform ask the player.</summary>
    public static void Authorize(SocialPlatform platform, AuthDelegate callback)
    {
        if (!IsInstall(platform))
        {
            callback(platform, 0, []);
            return;
        }
        AnalyticsManager.Event("authorize", new() { ["platform"] = platform });
        if (localPlatformAuth.TryGetValue(platform, out var adapter))
            adapter.Authorize(callback);
        else
            AskForUser("authorize", platform, callback);
    }

    public static void IsAuthorized(SocialPlatform platform, AuthDelegate callback)
    {
        if (!IsInstall(platform))
            callback(platform, 0, []);
        else if (localPlatformAuth.TryGetValue(platform, out var adapter))
            adapter.IsAuthorized(callback);
        else
            AskForUser("isAuthorized", platform, callback);
    }

    /// <summary>Succeeds when the platform still knows the player, who is not asked.</summary>
    public static void SilenceLogin(SocialPlatform platform, Action<Reply>? success, Action? fail)
    {
        if (IsInstall(platform))
            IsAuthorized(platform, OnAnswer);
        else
            fail?.Invoke();

        void OnAnswer(SocialPlatform answered, int code, Reply message)
        {
            LogTools.Log("authorized: {0}, {1}", [answered, code]);
            AnalyticsManager.Event("authorized", new() { ["platform"] = answered, ["code"] = code });
            if (code != SUCCESS)
            {
                fail?.Invoke();
                return;
            }
            SaveLocal(platform, message);
            success?.Invoke(message);
        }
    }

    public static void Logout(SocialPlatform platform, Action<SocialPlatform>? callback)
    {
        if (!IsInstall(platform))
        {
            Done();
        }
        else if (localPlatformAuth.TryGetValue(platform, out var adapter))
        {
            adapter.Logout(callback);
        }
        else
        {
            var listener = new PluginListener(Package + "SocialLogoutListener").On("onLogout", (int _) => Done());
            Ask("logout", platform, [listener], Done);
        }

        void Done() => callback?.Invoke(platform);
    }

    private static void AskForUser(string method, SocialPlatform platform, AuthDelegate callback)
    {
        var listener = new PluginListener(Package + "AuthListener").On("onAuth", OnAuth);
        Ask(method, platform, [listener], () => callback(platform, 0, []));

        // The names and the values come as two lists with commas. A name without a value is dropped.
        void OnAuth(int answered, int stCode, string? key, string? value)
        {
            var message = new Reply();
            foreach (var (name, text) in (key?.Split(',') ?? []).Zip(value?.Split(',') ?? []))
                message[name] = text;
            AnalyticsManager.Event("authorizeResult", new() { ["platform"] = answered });
            SaveLocal((SocialPlatform)answered, message);
            callback((SocialPlatform)answered, stCode, message);
        }
    }
}
