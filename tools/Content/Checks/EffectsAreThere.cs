namespace Hexmarch.Content;

using System.Text.RegularExpressions;

/// <summary>
/// Every skill and buff that names an effect has its template, with the component that its engine drives.
/// </summary>
public static class EffectsAreThere
{
    private static readonly string[] Flying = ["MissileEffect", "BulletEffect"];
    private static readonly string[] Standing = ["DefaultEffect", "TornadoEffect", "BlackHoleEffect"];

    public static void Check(ContentBuild content)
    {
        foreach (var row in content.Tables["buff"].Rows.Where(HasEffect))
            CheckTemplate(content, row, "Buff", ["BuffEffect"]);
        foreach (var row in content.Tables["skill"].Rows.Where(HasEffect))
        {
            var components = ComponentsOf(row["plan"]);
            CheckTemplate(content, row, "Skill", components);
            var endsByItself = components == Flying || row["plan"] == "multiple";
            if (!endsByItself && row["lasts"] == "")
            {
                content.Errors.Add(
                    row.PlaceOf("plan"),
                    $"nobody would see the effect of \"{row["key"]}\": say how many seconds it \"lasts\""
                );
            }
        }
    }

    private static bool HasEffect(TextRow row) => row["effect"] != "";

    private static string[] ComponentsOf(string plan) =>
        plan switch
        {
            "laser" => ["LaserEffect"],
            "buff" or "basic" or "area" or "group" or "multiple" or "default" => Standing,
            _ => Flying,
        };

    private static void CheckTemplate(ContentBuild content, TextRow row, string kind, string[] components)
    {
        var folder = Path.Combine(content.Folder, "templates", "Effects", kind);
        var effect = row["effect"];
        var file = Path.Combine(folder, $"{effect}.xml");
        if (!File.Exists(file))
        {
            var known = Directory.Exists(folder) ? Directory.GetFiles(folder) : [];
            var hint = Spelling.Hint(effect, known.Select(Path.GetFileNameWithoutExtension)!);
            content.Errors.Add(
                row.PlaceOf("effect"),
                $"content/templates/Effects/{kind} has no template \"{effect}\"{hint}"
            );
        }
        else if (!Regex.IsMatch(File.ReadAllText(file), $"<({string.Join('|', components)})\\b"))
        {
            content.Errors.Add(
                row.PlaceOf("effect"),
                $"the template \"{effect}\" needs a {string.Join(" or ", components)} to show \"{row["key"]}\""
            );
        }
    }
}
