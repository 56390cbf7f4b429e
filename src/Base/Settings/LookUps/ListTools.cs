namespace Kiv;

using Hexmarch;

public static class CountryTools
{
    private static readonly string[] Countries = LoadSettings().countrys.Split(',');

    public static CountrySettings LoadSettings() => SettingsAsset.Load<CountrySettings>();

    public static IReadOnlyList<string> GetCountrys() => Countries;
}

/// <summary>The display options of the settings page.</summary>
public static class ScreenTools
{
    public enum Type
    {
        Full,
        Size,
        Quality,
        Resolution,
        FrameRate,
    }

    private static readonly ScreenSettings Settings = LoadSettings();

    public static ScreenSettings LoadSettings() => SettingsAsset.Load<ScreenSettings>();

    public static string GetName(Type type, int index) =>
        ItemsOf(type) is { Count: > 0 } items ? items[index].name : "";

    public static int GetValue(Type type, int index) => ItemsOf(type) is { Count: > 0 } items ? items[index].value : 0;

    public static int GetCount(Type type) => ItemsOf(type).Count;

    private static List<ScreenSettings.Item> ItemsOf(Type type) =>
        type switch
        {
            Type.Full => Settings.FullItems,
            Type.Size => Settings.SizeItems,
            Type.Quality => Settings.QualityItems,
            Type.Resolution => Settings.ResolutionItems,
            Type.FrameRate => Settings.FrameRateItems,
            _ => [],
        };
}

/// <summary>The tips of the loading page, in rotation. The index is saved across restarts.</summary>
public static class TipTools
{
    private const string IndexKey = "TipTools-indexKey";
    private static readonly List<string> Tips = LoadSettings().tipItems;

    public static TipSettings LoadSettings() => SettingsAsset.Load<TipSettings>();

    public static int GetIndex() => CacheTools.GetVal(IndexKey, 0, player: false);

    public static void SetIndex(int index) => CacheTools.SetVal(IndexKey, index, player: false);

    /// <summary>Falls back to the first tip when the index is out of range; empty when there are no tips.</summary>
    public static string Get() => Tips.ElementAtOrDefault(GetIndex()) ?? Tips.FirstOrDefault() ?? "";

    public static string Next()
    {
        SetIndex(GetIndex() + 1 < Tips.Count ? GetIndex() + 1 : 0);
        return Get();
    }
}

/// <summary>The player's counters, such as "matches won today", and the ids under which they are stored.</summary>
public static class UserCustomTools
{
    private static readonly List<UserCustomSettings.Item> Customs = LoadSettings().customs;

    public static UserCustomSettings LoadSettings() => SettingsAsset.Load<UserCustomSettings>();

    public static List<UserCustomSettings.Item> GetAll() => Customs;

    public static int Get(string key)
    {
        var index = key.Length == 0 ? -1 : Customs.FindIndex(item => item.key == key);
        return index < 0 ? -1 : Customs[index].value;
    }
}
