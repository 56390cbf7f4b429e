namespace Kiv;

/// <summary>Settings of the device.</summary>
public static class CacheKey
{
    /// <summary>Volumes from 0 to 100: all, music, effects.</summary>
    public const string ALL = "ALL",
        BGM = "BGM",
        EFF = "EFF";
    public const string LANGUAGE = "language";
    public const string QUALITY = "quality";
    public const string FULL = "full";
    public const string SCALE = "scale";
    public const string RESOLUTION = "resolution";
    public const string SIZE = "size";
    public const string MAXIMIZED = "maximized";
    public const string FRAME_RATE = "frameRate";
    public const string NEW_STEP = "newStep";

    /// <summary>What a player of this device has last chosen, for the next profile that has no name yet.</summary>
    public const string PLAYER_NAME = "playerName",
        PLAYER_AVATAR = "playerAvatar";

    /// <summary>The maps that were drawn on this device by its first player, and offline.</summary>
    public const string MAPS = "localMaps";
}
