namespace Hexmarch.Content;

/// <summary>
/// Turns the readable content into what the game loads: tables into bundles, texts into language files, everything else as it
/// stands. What is wrong is gathered, so that one run tells all of it.
/// </summary>
public sealed class ContentBuild
{
    /// <summary>The player's counters ("matches won today"). The game keeps them among its settings.</summary>
    private const string CustomCounters = "custom";

    private ContentBuild(string folder)
    {
        Folder = folder;
        Tables = new(Mistakes, Words);
    }

    /// <summary>The folder "content" of the project.</summary>
    public string Folder { get; }
    public Mistakes Mistakes { get; } = new();
    public Words Words { get; } = new();
    public ContentTables Tables { get; }

    /// <summary>Settings records that are lists of rows or texts, by name.</summary>
    public Dictionary<string, Json> Settings { get; } = [];

    /// <summary>The tables as the game reads them, by name.</summary>
    public Dictionary<string, byte[]> Made { get; } = [];

    public static ContentBuild Read(string folder)
    {
        var build = new ContentBuild(folder);
        build.ReadWords();
        build.ReadTables();
        foreach (var form in TableForms.All) build.Make(form);
        build.MakeCounters();
        foreach (var table in build.Tables.All) table.CheckColumns(build.Mistakes);
        foreach (var check in Checks.All) check(build);
        return build;
    }

    public BundleFile Bundle(string name)
    {
        var bundle = new BundleFile { Name = name };
        foreach (var form in TableForms.All.Where(form => form.Bundle == name)) bundle.Add($"{form.Name}.bytes", Made[form.Name]);
        if (name == "OnlineData")
        {
            bundle.Add("language/zh.bytes", Words.OnlineFile(english: false));
            bundle.Add("language/en.bytes", Words.OnlineFile(english: true));
        }
        return bundle;
    }

    private void MakeCounters() => Settings["UserCustomSettings"] = Json.Object().With("customs", Json.List(Tables[CustomCounters].Rows.Select(row => Json.Object()
        .With("name", row["name"]).With("key", row["key"]).With("daily", row["daily"] == "yes").With("value", Cell.Number(row["id"])))));

    /// <summary>
    /// Lines of the form "| key | 中文 | English |" in every file of the folder "texts". A key that is the Chinese text itself
    /// leaves the second cell empty.
    /// </summary>
    private void ReadWords()
    {
        foreach (var (name, file) in Files("texts"))
        {
            var rows = TextTable.Read(name, $"content/texts/{name}.md", File.ReadAllLines(file), Mistakes).Rows;
            foreach (var row in rows)
                Mistakes.Catch(row.Place, "", () => { Words.Add(row["key"], row["中文"] is { Length: > 0 } chinese ? chinese : row["key"], row["English"]); return true; });

            var keys = rows.Select(row => row["key"]);
            if (name == "tips") Settings["TipSettings"] = Json.Object().With("tipItems", Json.List(keys.Select(key => (Json)key)));
            if (name == "countries") Settings["CountrySettings"] = Json.Object().With("countrys", string.Join(',', keys));
        }
    }

    private void ReadTables()
    {
        var names = TableForms.All.Select(form => form.Name).Append(CustomCounters).ToArray();
        foreach (var (name, file) in Files("tables"))
        {
            var table = TextTable.Read(name, $"content/tables/{name}.md", File.ReadAllLines(file), Mistakes);
            Tables.Add(table);
            if (!names.Contains(name)) Mistakes.Add(new($"content/tables/{name}.md", 1), $"the game has no table \"{name}\"{Spelling.Hint(name, names)}");
        }
        foreach (var name in names.Except(Tables.All.Select(table => table.Name))) Mistakes.Add(new($"content/tables/{name}.md", 1), "the table is missing");
    }

    private void Make(TableForm form)
    {
        var rows = Tables[form.Name].Rows.Select(row => Mistakes.Catch(row.Place, "", () => form.Row is { } write ? write(row, Tables) : form.Columns.Write(row, Tables)));
        Made[form.Name] = RowBytes.Write(rows.ToArray());
    }

    private IEnumerable<(string Name, string File)> Files(string folder) =>
        Directory.EnumerateFiles(Path.Combine(Folder, folder), "*.md").Order(StringComparer.Ordinal).Select(file => (Path.GetFileNameWithoutExtension(file), file));
}
