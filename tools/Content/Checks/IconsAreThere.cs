namespace Hexmarch.Content;

/// <summary>
/// The interface shows a picture for every row of these tables: "Icons/Item/cannon", "Icons/Build/house".
/// </summary>
public static class IconsAreThere
{
    private static readonly (string Table, string Column, string Folder)[] Pictures =
    [
        ("tool", "icon", "Item"),
        ("card", "icon", "Card"),
        ("trick", "icon", "Trick"),
        ("direct", "icon", "Skill"),
        ("character", "icon", "Character"),
        ("hero", "icon", "Hero"),
        ("strengthen", "icon", "Strengthen"),
        ("mapSingle", "icon", "Map"),
        ("mapChallenge", "icon", "Map"),
        ("mapEndless", "icon", "Map"),
        ("mapPvp", "icon", "Map"),
        ("build", "key", "Build"),
        ("unit", "key", "Unit"),
        ("title", "key", "Title"),
    ];

    public static void Check(ContentBuild content)
    {
        foreach (var (table, column, folder) in Pictures)
        {
            var icons = Path.Combine(content.Folder, "icons", folder);
            var known = Directory.Exists(icons)
                ? Directory.EnumerateFiles(icons).Select(Path.GetFileNameWithoutExtension).ToHashSet()
                : [];
            foreach (var row in content.Tables[table].Rows)
            {
                if (row[column] is { Length: > 0 } icon && !known.Contains(icon))
                {
                    content.Errors.Add(
                        row.PlaceOf(column),
                        $"content/icons/{folder} has no picture \"{icon}\"{Spelling.Hint(icon, known!)}"
                    );
                }
            }
        }
    }
}
