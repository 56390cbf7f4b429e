namespace Kiv.Steam;

/// <summary>The Steam store. This build has no Steam kit, so its login is never offered.</summary>
public static class Steam
{
    public static bool In => false;

    public static void Init(ChannelInfo channelInfo) => LogTools.Log("SteamSettings  distable");
}
