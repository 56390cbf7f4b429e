namespace Kiv;

// Names of values in the stores and in the registry of keys.

public static class CachePrefix
{
    /// <summary>Lists fetched from servers; they go when the language changes.</summary>
    public const string API = "api";
    public const string REFERER = "referer",
        RELATION = "relation";
}

/// <summary>Settings of the device.</summary>
public static class CacheKey
{
    /// <summary>Volumes from 0 to 100: all, music, effects.</summary>
    public const string ALL = "ALL",
        BGM = "BGM",
        EFF = "EFF";
    public const string LANGUAGE = "language";
    public const string QUALITY = "quality",
        FULL = "full",
        SCALE = "scale",
        RESOLUTION = "resolution",
        SIZE = "size",
        FRAME_RATE = "frameRate";
    public const string NEW_STEP = "newStep";
}

public static class TestKey
{
    public const string USER_TOKEN = "test:userToken",
        AUTH_TOKEN = "test:authToken",
        TEST_URL = "test:testUrl",
        MAP_INFO = "test:mapInfo";
}

/// <summary>Kinds of keys that a page refers to.</summary>
public static class UIKey
{
    public const string DATA_KEY = "dataKey",
        EVENT_KEY = "eventKey",
        REFRESH_KEY = "refreshKey",
        LOCAL_KEY = "localKey";
    public const string ICON_KEY = "iconKey",
        ATTR_KEY = "attrKey";
}

public static class LogInfoType
{
    public const string UI = "UI",
        DATA = "DATA";
}
