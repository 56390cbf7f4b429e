/*
 * Finds a buff's type by key in a table built once from BuffSettings; unknown keys give an empty
 * string.
 */
namespace Kiv;

using Hexmarch;

public static class BuffTools
{
    private static readonly LookUp<string, string> Table = new(
        LoadSettings().buffItems.Select(item => (item.key, item.type))
    );

    public static BuffSettings LoadSettings() => SettingsAsset.Load<BuffSettings>();

    public static string Get(string key) => Table.Get(key, "");
}
