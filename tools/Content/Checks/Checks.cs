namespace Hexmarch.Content;

using global::Core;
using Game.Defines;
using MessagePack;

/// <summary>Checks the whole content and records its errors.</summary>
public delegate void Check(ContentBuild content);

/// <summary>Every check; the build and the tests run them all.</summary>
public static class Checks
{
    public static readonly Check[] All =
    [
        EveryTableIsThere,
        IdsAreUnique,
        NumbersAreNamed,
        PlacesCanBeAimedAt,
        TextsOfTheCode.Check,
        IconsAreThere.Check,
        EffectsAreThere.Check,
        TablesMakeSense.ModelsAreThere,
        TablesMakeSense.FeaturesComeInSomeMode,
        SettingsAreReadable.Check,
        GraphsAreSound.Check,
        TheGameReadsEveryTable,
    ];

    private static void EveryTableIsThere(ContentBuild content)
    {
        // The player's counters are kept among the settings, not among the tables.
        var wanted = TableForms.All.Select(form => form.Name).Append("custom").ToArray();
        var written = content.Tables.All.Select(table => table.Name).ToArray();
        foreach (var name in written.Except(wanted))
            content.Errors.Add(FileOf(name), $"the game has no table \"{name}\"{Spelling.Hint(name, wanted)}");
        foreach (var name in wanted.Except(written))
            content.Errors.Add(FileOf(name), "the table is missing");
    }

    private static void IdsAreUnique(ContentBuild content)
    {
        foreach (var table in content.Tables.All.Where(table => table.HasColumn("id")))
        {
            foreach (var same in table.Rows.GroupBy(row => row["id"]).Where(rows => rows.Count() > 1))
            {
                content.Errors.Add(
                    same.Last().Place,
                    $"id {same.Key} belongs to \"{same.First()["key"]}\" in line {same.First().Place.Line}"
                );
            }
        }
    }

    private static void NumbersAreNamed(ContentBuild content)
    {
        foreach (var row in content.Tables.All.Where(table => table.HasColumn("desc")).SelectMany(table => table.Rows))
        {
            if (NamedNumbers.HasTyped(row["desc"]))
            {
                content.Errors.Add(
                    row.PlaceOf("desc"),
                    "a typed number is soon wrong: name it like \"{attack}\", and it follows the row"
                );
            }
        }
    }

    /// <summary>Players drag skills and items onto the map, which lets go only where the direct allows it.</summary>
    private static void PlacesCanBeAimedAt(ContentBuild content)
    {
        foreach (var row in content.Tables["direct"].Rows)
        {
            if (row["use"] is "EA" or "PA" && row["aim"] != "range" && row["at"] != "road")
            {
                content.Errors.Add(
                    row.PlaceOf("aim"),
                    $"nobody can aim \"{row["key"]}\" at a place: aim \"range\", or at \"road\" for roads on one's own land"
                );
            }
        }
    }

    private static void TheGameReadsEveryTable(ContentBuild content)
    {
        if (content.Errors.Count > 0)
            return;
        var core = new Core("content");
        var game = core.RegisterModule(new GameDefineModule());
        core.Initialize();
        foreach (var form in TableForms.All)
        {
            try
            {
                game.DefineModule!.LoadResource(form.GameName, content.Made[form.Name]);
                game.LoadResource(form.GameName, content.Made[form.Name]);
            }
            catch (Exception e) when (e is FormatException or MessagePackSerializationException)
            {
                content.Errors.Add(FileOf(form.Name), e.Message);
            }
        }
        TablesMakeSense.EveryDirectCanAct(content, game);
        TablesMakeSense.AttackersCanAttack(content, game);
    }

    private static Place FileOf(string table) => new($"content/tables/{table}.md", 1);
}
