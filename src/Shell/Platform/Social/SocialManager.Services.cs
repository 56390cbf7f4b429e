namespace Kiv;

// What a platform does for a player who is logged in: real-name checks, scores, achievements and sharing.
public static partial class SocialManager
{
    internal const string NotSupported = "no support";

    private const string NotInstalled = "no install";

    /// <summary>A platform without real-name verification does not call back.</summary>
    public static void Real(SocialPlatform platform, StatusDelegate callback)
    {
        if (!IsInstall(platform) || !IsReal(platform))
            return;
        if (localPlatformAuth.TryGetValue(platform, out var adapter))
            adapter.Real(callback);
        else
            AskForStatus("real", "Real", platform, [], callback);
    }

    public static void SubmitLeaderboard(string key, int value, SocialPlatform platform, StatusDelegate callback)
    {
        if (Refuses(platform, IsLeaderboard(platform), callback))
            return;
        if (localPlatformAuth.TryGetValue(platform, out var adapter))
            adapter.SubmitLeaderboard(key, value, callback);
        else
            AskForStatus("submitLeaderboard", "Leaderboard", platform, [key, value], callback);
    }

    public static void AddAchievement(string key, int value, SocialPlatform platform, StatusDelegate callback)
    {
        if (Refuses(platform, IsAchievement(platform), callback))
            return;
        if (localPlatformAuth.TryGetValue(platform, out var adapter))
            adapter.AddAchievement(key, value, callback);
        else
            AskForStatus("addAchievement", "Achievement", platform, [key, value], callback);
    }

    /// <summary>None of our adapters can share, so this always goes to the plug-in.</summary>
    public static void DirectShare(
        SocialPlatform platform,
        string title,
        string imagePath,
        string description,
        string targetUrl,
        string videoUrl,
        StatusDelegate callback
    )
    {
        if (!Refuses(platform, IsShare(platform), callback))
        {
            AskForStatus(
                "directShare",
                "Share",
                platform,
                [title, imagePath, description, targetUrl, videoUrl],
                callback
            );
        }
    }

    /// <summary>Tells the platform about the player. Values travel as a list with commas, so they lose their own.</summary>
    public static void UpdateData(IReadOnlyDictionary<string, string?> info, SocialPlatform platform)
    {
        if (!IsInstall(platform))
            return;
        var values = info.Values.Select(value => value?.Replace(',', ' ') ?? "null");
        Ask("updateData", platform, [string.Join(',', info.Keys), string.Join(',', values)]);
    }

    private static bool Refuses(SocialPlatform platform, bool isSupported, StatusDelegate callback)
    {
        if (IsInstall(platform) && isSupported)
            return false;
        callback(platform, 0, IsInstall(platform) ? NotSupported : NotInstalled);
        return true;
    }

    /// <param name="service">"Share" is answered by "onShare" of a "ShareListener".</param>
    private static void AskForStatus(
        string method,
        string service,
        SocialPlatform platform,
        object?[] arguments,
        StatusDelegate callback
    )
    {
        var listener = new PluginListener($"{Package}{service}Listener").On(
            "on" + service,
            (int answered, int stCode, string? error) => callback((SocialPlatform)answered, stCode, error ?? "")
        );
        Ask(method, platform, [.. arguments, listener], () => callback(platform, 0, NotInstalled));
    }
}
