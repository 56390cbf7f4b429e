namespace project.game.define;

using System.Globalization;
using Game.Defines;
using Hexmarch;
using project.core.define;

/// <summary>How a player's character or hero computes its level, upgrade cost and skin. Both use the same keys.</summary>
internal static class Upgrades
{
    private const int TopLevel = 11;
    private const string Data = "data";
    private const string Info = "info";
    private const string Level = "level";
    private const string Max = "max";
    private const string SkinInfo = "skinInfo";
    private const string Key = "key";

    /// <param name="kind">"character" or "hero".</param>
    public static Json LevelOf(Json record, string kind) => record[Data][CounterId(kind, Level)];

    public static Json SetCounter(Json record, string kind, string key, int value)
    {
        record.ObjectAt(Data)[CounterId(kind, key)] = value;
        return record;
    }

    public static Json IsMax(Json record) => record[Level].Int == TopLevel;

    public static Json LevelText(Json record) => record[Max].Flag ? "Max" : record[Level];

    /// <summary>The costs of the step from the current level to the next.</summary>
    public static Json Costs(Json record)
    {
        var steps = record[Info]["levelInfo"][ConfigItemInfo.Value];
        var costs = steps[record[Level].Int - 1][LevelConsume.Consume];
        return costs.IsList ? costs : Json.List();
    }

    public static Json IsAllowed(Json record) =>
        !record[Max].Flag && record["buy"].Flag && record["updateConsumeValue"][DataRelationInfo.Ok].Flag;

    public static bool HasSkin(Json record) => record["skin"].Int != 0;

    public static Json SkinKey(Json record) => record[HasSkin(record) ? SkinInfo : Info][Key];

    public static Json SkinAttributes(Json record) =>
        HasSkin(record) ? StrengthenInfo.GetAttr(record[SkinInfo][StrengthenInfo.Effect]) : Json.Object();

    private static string CounterId(string kind, string key) =>
        GameCoreManager.single.GetRelationGroupId(kind, key).ToString(CultureInfo.InvariantCulture);
}
