namespace Hexmarch.Content;

/// <summary>Settings records that are lists of rows written elsewhere.</summary>
public static class SettingsLists
{
    public static readonly (string Settings, string Folder, string Table, Func<TextTable, Json> Make)[] All =
    [
        (
            "UserCustomSettings",
            "tables",
            "custom",
            counters =>
                Items(
                    "customs",
                    counters,
                    row =>
                        Json.Object()
                            .With("name", row["name"])
                            .With("key", row["key"])
                            .With("daily", Cell.Flag(row["daily"]))
                            .With("value", Cell.Number(row["id"]))
                )
        ),
        (
            "SoundSettings",
            "sounds",
            "effects",
            sounds =>
                Items("SoundItems", sounds, row => Json.Object().With("key", row["key"]).With("value", row["key"]))
        ),
        ("TipSettings", "texts", "tips", tips => Items("tipItems", tips, row => row["key"])),
        (
            "CountrySettings",
            "texts",
            "countries",
            countries => Json.Object().With("countrys", string.Join(',', countries.Rows.Select(row => row["key"])))
        ),
    ];

    private static Json Items(string name, TextTable table, Func<TextRow, Json> item) =>
        Json.Object().With(name, Json.List(table.Rows.Select(item)));
}
