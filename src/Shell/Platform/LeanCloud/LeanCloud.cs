namespace Kiv.LeanCloud;

using Hexmarch;
using Kiv.Halvex.Logic;

/// <summary>The cloud service that keeps the leaderboards of earlier seasons, one application for each season.</summary>
public static class LeanCloud
{
    public static LeanCloudSettings settings
    {
        get => field ??= SettingsAsset.Load<LeanCloudSettings>();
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

    public static LeanCloudSettings.LeanCloudApp? FindSeason(string version) =>
        settings.Apps.Find(app => app.Version == version);
}
