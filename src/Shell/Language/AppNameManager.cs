namespace Kiv;

using Hexmarch;

/// <summary>The game's name in each language.</summary>
public static class AppNameManager
{
    public static readonly AppNameSettings settings = LoadSettings();

    public static AppNameSettings LoadSettings() => SettingsAsset.Load<AppNameSettings>();

    public static string GetName(AppNameSettings.AppNameLanguage language) =>
        settings.targets.Find(target => target.language == language)?.name ?? "";

    public static string GetIos(AppNameSettings.AppNameLanguage language) =>
        language == AppNameSettings.AppNameLanguage.China ? "zh-Hans" : "en";

    public static string GetAndroid(AppNameSettings.AppNameLanguage language) =>
        language == AppNameSettings.AppNameLanguage.China ? "zh" : "en";
}
