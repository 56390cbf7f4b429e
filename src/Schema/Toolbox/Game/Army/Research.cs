/*
 * Works out the state of anything that is researched level by level, from a record with a current
 * level and a list of levels. CurrentLevel picks the entry for the level, and the tests then read
 * that entry back from the record under "levelInfo" and pass it to Prerequisites. Status and State
 * condense the tests into numbers.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;

/// <summary>How powers, sciences and legion sciences compute what their current level allows. All use the same keys.</summary>
internal static class Research
{
    /// <summary>
    /// Schemas that use these methods must name their fields exactly like this, because the records
    /// are read by key.
    /// </summary>
    private const string Level = "level";
    private const string Levels = "levels";
    private const string LevelInfo = "levelInfo";
    private const string Max = "max";

    /// <summary>
    /// Status writes these values into records as numbers, so reordering them or inserting one
    /// changes the data that readers see.
    /// </summary>
    private enum Progress
    {
        Locked,
        Unaffordable,
        Upgradable,
        Complete,
    }

    /// <summary>
    /// State returns these as numbers too, and they differ from Progress: 2 is open here but
    /// upgradable there.
    /// </summary>
    private enum Access
    {
        Locked,
        Available,
        Open,
    }

    /// <param name="kind">Names the record in the warning when the level has no entry.</param>
    public static Json CurrentLevel(Json record, string kind)
    {
        var level = record[Level].Int;
        var entry = record[Levels].FirstOrDefault(entry => entry[Level].Int == level);
        if (entry is null)
            LogTools.Warn(kind + "->{0} Level->{1}", [record["key"], level]);

        // A null record rather than a C# null lets the tests below ask for Exists and answer
        // false.
        return entry ?? Json.Null;
    }

    public static Json IsOpen(Json record) => record[Level].Int > 0;

    /// <summary>
    /// The list starts with level 0, so six entries give a top level of 5. An empty list gives -1.
    /// </summary>
    public static Json TopLevel(Json record) => record[Levels].Count - 1;

    public static Json IsMax(Json record) => record[Level].SameAs(record[Max]);

    /// <summary>A level without an entry cannot be upgraded.</summary>
    public static Json Conforms(Json record) =>
        record[LevelInfo].Exists && Prerequisites.MeetsConditions(record[LevelInfo]);

    public static Json IsSatisfied(Json record) => record[LevelInfo].Exists && Prerequisites.AreMet(record[LevelInfo]);

    public static Json LevelText(Json record) => $"{record[Level].Int},{record[Max].Int}";

    public static Json CanUpgrade(Json record) => ProgressOf(record) == Progress.Upgradable;

    public static Json Status(Json record) => (int)ProgressOf(record);

    /// <summary>
    /// An open record stays open whatever its next step needs; conditions matter only at level 0.
    /// </summary>
    public static Json State(Json record)
    {
        if (IsOpen(record).Flag)
            return (int)Access.Open;

        return (int)(Conforms(record).Flag ? Access.Available : Access.Locked);
    }

    /// <summary>
    /// The order of the cases decides. The top level wins even if its entry has nothing unmet, and
    /// satisfied is tested before conforming because a satisfied record also conforms. Level 2 of 5
    /// with conditions met but costs unmet gives Unaffordable.
    /// </summary>
    private static Progress ProgressOf(Json record) =>
        (IsMax(record).Flag, IsSatisfied(record).Flag, Conforms(record).Flag) switch
        {
            (true, _, _) => Progress.Complete,
            (_, true, _) => Progress.Upgradable,
            (_, _, true) => Progress.Unaffordable,
            _ => Progress.Locked,
        };
}
