namespace Kiv;

using Hexmarch;

/// <summary>
/// The marks of a map's record: "check" says that it has passed the checks, "success" that its maker has won it. They hold for as
/// long as a battle would read the same.
/// </summary>
public static class MapMarks
{
    private const string Check = "check",
        Success = "success";

    /// <summary>The entries of a map's file that a battle's rules read: its roads, areas, buildings and events.</summary>
    private static readonly string[] Played = ["r", "a", "a1", "a2", "a3", "info", "events"];

    /// <summary>Call it with each save.</summary>
    /// <param name="before">the record as it was last saved, and the file with it; null for a map without one</param>
    /// <param name="hasPassed">the checks have just passed</param>
    public static void Renew(Json map, SavedMap file, Json before, SavedMap? fileBefore, bool hasPassed)
    {
        var isSame = fileBefore is not null && PlaysLike(file, fileBefore) && RulesOf(map).SameAs(RulesOf(before));
        map[Check] = hasPassed || (isSame && before[Check].Flag);
        map[Success] = isSame && before[Success].Flag;
    }

    private static bool PlaysLike(SavedMap file, SavedMap other) =>
        Played.All(name => file.GetValueOrDefault(name, []).AsSpan().SequenceEqual(other.GetValueOrDefault(name, [])));

    /// <summary>The seats follow from the buildings, and the seed from the map's id.</summary>
    private static Json RulesOf(Json map)
    {
        var data = WithoutUnset(map["data"]);
        data.Remove("playerList");
        data.Remove("seed");
        return data.With("type", map["type"]).With("classes", map["classes"]);
    }

    /// <summary>A switch that was never touched has no value, and means the same as one that is off.</summary>
    private static Json WithoutUnset(Json rules)
    {
        var set = Json.Object();
        foreach (var (key, value) in rules.Members)
        {
            var rule = value.IsObject ? WithoutUnset(value) : value;
            var isUnset = rule.IsObject ? rule.Count == 0 : !rule.Exists || (rule.IsFlag && !rule.Flag);
            if (!isUnset)
                set[key] = rule;
        }
        return set;
    }
}
