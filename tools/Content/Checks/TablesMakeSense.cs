namespace Hexmarch.Content;

using Game;
using Game.Defines;
using global::Core.Defines;

/// <summary>Rows that the game reads without complaint, but that would do nothing, or be invisible.</summary>
public static class TablesMakeSense
{
    /// <summary>Troops grow with their commander and have a look for each of his three levels.</summary>
    private static readonly string[] TroopLooks = ["-1", "-2", "-3"];

    /// <summary>Players begin with these families and build them up.</summary>
    private static readonly string[] FamiliesOfPlayers = [BuildFamily.Base, BuildFamily.Train, BuildFamily.Tower];

    public static void EveryDirectCanAct(ContentBuild content, GameDefineModule game)
    {
        foreach (var row in content.Tables["direct"].Rows.Where(row => row["when"] != ""))
        {
            if (game.GetDirect(Cell.Number(row["id"])) is not { } direct)
                continue;
            foreach (var moment in Cell.Words(row["when"]))
            {
                var time = Enum.Parse<GameLogicModule.HandleTime>(moment, ignoreCase: true);
                // No rule asks for what acts at each step.
                if (time == GameLogicModule.HandleTime.Step || !GameLogicModule.ActsAt(direct, time))
                {
                    content.Errors.Add(
                        row.PlaceOf("when"),
                        $"\"{row["key"]}\" would never act: its mode \"{row["mode"]}\" does not answer to \"{moment}\""
                    );
                }
            }
        }
    }

    /// <summary>Without an attackSpeed nothing ever attacks, so directs that act only at attacks would be useless.</summary>
    public static void AttackersCanAttack(ContentBuild content, GameDefineModule game)
    {
        var names = content.Tables["direct"].Rows.ToLookup(row => row["id"], row => row["key"]);
        foreach (var row in content.Tables["build"].Rows)
            Check(row, game.GetBuild(row["key"])?.Levels[^1].Effect);
        foreach (var row in content.Tables["unit"].Rows)
            Check(row, game.GetUnit(row["key"])?.Levels[^1].Effect);

        void Check(TextRow row, StrategyEffect? effect)
        {
            if (effect is null || effect.Attrs["attackSpeed"] > 0)
                return;
            foreach (
                var direct in effect.DirectIds.Select(game.GetDirect).OfType<DirectDefine>().Where(ActsOnlyAtAttacks)
            )
            {
                content.Errors.Add(
                    row.PlaceOf("effect"),
                    $"\"{row["key"]}\" would never use \"{names[$"{direct.Id}"].First()}\": it needs an attackSpeed"
                );
            }
        }
    }

    private static bool ActsOnlyAtAttacks(DirectDefine direct) =>
        GameLogicModule.ActsAt(direct, GameLogicModule.HandleTime.Attack)
        && Enum.GetValues<GameLogicModule.HandleTime>().Count(time => GameLogicModule.ActsAt(direct, time)) == 1;

    /// <summary>Otherwise the menu would promise a rule that no match has.</summary>
    public static void FeaturesComeInSomeMode(ContentBuild content)
    {
        var supported = content.Tables["mapMatch"].Rows.SelectMany(mode => mode["supports"].Split(',')).ToHashSet();
        foreach (var row in content.Tables["trophyUnlock"].Rows.Where(row => row["kind"] == "feature"))
        {
            if (!supported.Contains(row["what"]))
                content.Errors.Add(row.PlaceOf("what"), $"no mode of mapMatch.md supports \"{row["what"]}\"");
        }
    }

    public static void ModelsAreThere(ContentBuild content)
    {
        foreach (var row in content.Tables["build"].Rows)
        {
            CheckFile(content, row, "be invisible", $"templates/Skins/Build/{row["family"]}-{row["key"]}.xml");
            if (row["level"] != "0" && FamiliesOfPlayers.Contains(row["family"]))
                CheckMenu(content, row, "buildings");
        }
        foreach (var row in content.Tables["unit"].Rows)
        {
            foreach (var look in row["category"] == "troops" ? TroopLooks : [""])
                CheckFile(content, row, "be invisible", $"templates/Skins/UnitItem/{row["key"]}{look}.xml");
        }
        foreach (var row in content.Tables["character"].Rows.Where(row => row["show"] != "no"))
            CheckMenu(content, row, "commanders");
        foreach (var row in content.Tables["hero"].Rows)
            CheckMenu(content, row, "heroes");
    }

    private static void CheckMenu(ContentBuild content, TextRow row, string models)
    {
        CheckFile(content, row, "have no model in the menu", $"templates/models/{models}/{row["key"]}.xml");
        CheckFile(content, row, "have no portrait in the menu", $"icons/Portrait/{row["key"]}.png");
    }

    private static void CheckFile(ContentBuild content, TextRow row, string otherwise, string file)
    {
        if (!File.Exists(Path.Combine(content.Folder, file)))
            content.Errors.Add(row.Place, $"\"{row["key"]}\" would {otherwise}: content/{file} is missing");
    }
}
