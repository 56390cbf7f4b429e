/*
 * Looks up replacement strings in a table filled once from the ReplaceSettings record.
 */
namespace Kiv;

using Hexmarch;

/// <summary>Replacements for texts and sprites that the tables name.</summary>
public static class ReplaceTools
{
    private static readonly LookUp<string, string> Table = new(
        LoadSettings().replaceItems.Select(item => (item.key, item.value))
    );

    public static ReplaceSettings LoadSettings() => SettingsAsset.Load<ReplaceSettings>();

    /// <summary>
    /// A key that is not listed gives an empty string, not null.
    /// </summary>
    public static string Get(string key) => Table.Get(key, "");

    /// <summary>
    /// Sprites share the table with texts: type "hero" and id "7" look up "hero|7".
    /// </summary>
    public static string GetSprite(string type, string id) => Get($"{type}|{id}");
}
