namespace Hexmarch.Content;

/// <summary>
/// Turns the readable content into what the game loads: tables into bundles, texts into language files, notes into
/// sounds; everything else is copied. Errors are collected, so that one run reports all of them.
/// </summary>
public sealed class ContentBuild
{
    private ContentBuild(string folder)
    {
        Folder = folder;
        Tables = new(Errors, Words);
    }

    /// <summary>The folder "content" of the project.</summary>
    public string Folder { get; }
    public ContentErrors Errors { get; } = new();
    public Words Words { get; } = new();
    public ContentTables Tables { get; }
    public Dictionary<string, Tune> Sounds { get; } = [];

    /// <summary>The tables as the game reads them, by name.</summary>
    public Dictionary<string, byte[]> Made { get; } = [];

    /// <summary>The settings records that the tool makes, by name.</summary>
    public Dictionary<string, Json> Settings { get; } = [];

    public static ContentBuild Read(string folder)
    {
        var build = new ContentBuild(folder);
        foreach (var texts in build.Read("texts", build.AddText))
            texts.CheckColumns(build.Errors);
        foreach (var sounds in build.Read("sounds", build.AddSound))
            sounds.CheckColumns(build.Errors);
        foreach (var table in build.Read("tables", _ => { }))
            build.Tables.Add(table);
        foreach (var form in TableForms.All)
            build.Make(form);
        foreach (var table in build.Tables.All)
            table.CheckColumns(build.Errors);
        foreach (var check in Checks.All)
            check(build);
        return build;
    }

    public BundleFile Bundle(string name)
    {
        var bundle = new BundleFile { Name = name };
        foreach (var form in TableForms.All.Where(form => form.Bundle == name))
            bundle.Add($"{form.Name}.bytes", Made[form.Name]);
        if (name == "OnlineData")
        {
            bundle.Add("language/zh.bytes", Words.OnlineFile(english: false));
            bundle.Add("language/en.bytes", Words.OnlineFile(english: true));
        }
        return bundle;
    }

    /// <summary>
    /// Every written table of a folder; each row is also handed over by itself, so that an error in it has its line.
    /// </summary>
    private List<TextTable> Read(string folder, Action<TextRow> each)
    {
        var tables = new List<TextTable>();
        if (!Directory.Exists(Path.Combine(Folder, folder)))
            return tables;
        foreach (
            var file in Directory.EnumerateFiles(Path.Combine(Folder, folder), "*.md").Order(StringComparer.Ordinal)
        )
        {
            var name = Path.GetFileNameWithoutExtension(file);
            var table = TextTable.Read(name, $"content/{folder}/{name}.md", File.ReadAllLines(file), Errors);
            foreach (var row in table.Rows)
            {
                Errors.Catch(
                    row.Place,
                    "",
                    () =>
                    {
                        each(row);
                        return true;
                    }
                );
            }

            foreach (var list in SettingsLists.All)
            {
                if (list.Folder == folder && list.Table == name)
                {
                    Settings[list.Settings] = Errors.Catch(
                        new($"content/{folder}/{name}.md", 1),
                        "",
                        () => list.Make(table),
                        Json.Object()
                    )!;
                }
            }

            tables.Add(table);
        }
        return tables;
    }

    /// <summary>A key that is the Chinese text itself leaves the second cell empty.</summary>
    private void AddText(TextRow row) =>
        Words.Add(row["key"], row["中文"] is { Length: > 0 } chinese ? chinese : row["key"], row["English"]);

    private void AddSound(TextRow row) => Sounds[row["key"]] = new(row);

    private void Make(TableForm form)
    {
        var rows = Tables[form.Name]
            .Rows.Select(row =>
                Errors.Catch(
                    row.Place,
                    "",
                    () => form.Row is { } write ? write(row, Tables) : form.Columns.Write(row, Tables)
                )
            );
        Made[form.Name] = RowBytes.Write(rows.ToArray());
    }
}
