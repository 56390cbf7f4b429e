namespace Kiv.LeanCloud;

using Hexmarch;
using Kiv.Halvex.Logic;

/// <summary>The cloud service that keeps the leaderboards of earlier seasons, one application for each season.</summary>
public static class LeanCloud
{
    public const string LastSeason = "0";

    public static LeanCloudSettings settings
    {
        get => field ??= SettingsAsset.Load<LeanCloudSettings>(LogTools.Error);
        set;
    }

    /// <summary>A failure is logged, and the player stays logged out.</summary>
    public static async Task Login(GamePlayer player)
    {
        try
        {
            await Auth.Login(player);
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, "the LeanCloud login failed");
        }
    }

    /// <summary>Last season is read from this address, whatever the settings say.</summary>
    internal static void UseLastSeason(string domain)
    {
        ForgetLastSeason();
        settings.Apps.Add(new() { Version = LastSeason, ApiDomain = domain });
    }

    internal static void ForgetLastSeason()
    {
        settings.Apps.RemoveAll(app => app.Version == LastSeason);
        Leaderboard.HistoryCache.Clear();
    }

    public static LeanCloudSettings.LeanCloudApp? FindSeason(string version) =>
        settings.Apps.Find(app => app.Version == version);
}
