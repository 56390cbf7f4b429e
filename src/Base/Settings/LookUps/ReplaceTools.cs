namespace Kiv;

using System.Globalization;
using System.Numerics;
using Hexmarch;

/// <summary>Other texts and sprites in place of those that the tables name.</summary>
public static class ReplaceTools
{
    private static readonly LookUp<string, string> Table = new(
        LoadSettings().replaceItems.Select(item => (item.key, item.value))
    );

    public static ReplaceSettings LoadSettings() => SettingsAsset.Load<ReplaceSettings>();

    public static string Get(string key) => Table.Get(key, "");

    public static string GetSprite(string type, string id) => Get($"{type}|{id}");
}
