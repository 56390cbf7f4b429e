/*
 * Holds the calculations that UserCharacterInfo and UserHeroInfo plug into their computed fields.
 * A counter in the record's data gives the level, the level gives the maximum flag and the costs,
 * and these decide whether an upgrade is allowed. The functions pass results on through the
 * record, so a field must be computed after those it reads. Reading or setting a counter also
 * needs GameCoreManager.single.
 */
namespace project.game.define;

using System.Globalization;
using Game.Defines;
using Hexmarch;
using project.core.define;

/// <summary>
/// How a player's character or hero computes its level, upgrade cost and skin. Both have the keys of
/// <see cref="UserCharacterInfo"/>.
/// </summary>
internal static class Upgrades
{
    private const int TopLevel = 11;

    /// <param name="kind">"character" or "hero".</param>
    public static Json LevelOf(Json record, string kind) =>
        record[UserCharacterInfo.Data][CounterId(kind, UserCharacterInfo.Level)];

    public static Json SetCounter(Json record, string kind, string key, int value)
    {
        record.ObjectAt(UserCharacterInfo.Data)[CounterId(kind, key)] = value;
        return record;
    }

    /// <summary>
    /// Level 10 gives false and 11 gives true, which makes LevelText "Max" and IsAllowed false.
    /// </summary>
    public static Json IsMax(Json record) => record[UserCharacterInfo.Level].Int == TopLevel;

    public static Json LevelText(Json record) =>
        record[UserCharacterInfo.Max].Flag ? "Max" : record[UserCharacterInfo.Level];

    /// <summary>The costs of the step from the current level to the next.</summary>
    public static Json Costs(Json record)
    {
        var steps = record[UserCharacterInfo.Info][CharacterInfo.LevelInfo][ConfigItemInfo.Value];
        // Steps are stored from index 0, so level 3 reads index 2, the step from 3 to 4. Without a
        // list there, the result is an empty list.
        var costs = steps[record[UserCharacterInfo.Level].Int - 1][LevelConsume.Consume];
        return costs.IsList ? costs : Json.List();
    }

    /// <summary>
    /// Ok comes from the first cost only, because UpdateConsumeValue holds just that entry.
    /// </summary>
    public static Json IsAllowed(Json record) =>
        !record[UserCharacterInfo.Max].Flag
        && record[UserCharacterInfo.Buy].Flag
        && record[UserCharacterInfo.UpdateConsumeValue][DataRelationInfo.Ok].Flag;

    public static bool HasSkin(Json record) => record[UserCharacterInfo.Skin].Int != 0;

    /// <summary>
    /// Skin rows are read with CharacterInfo.Key as well, so that field and StrengthenInfo.Key must
    /// share a key.
    /// </summary>
    public static Json SkinKey(Json record) =>
        record[HasSkin(record) ? UserCharacterInfo.SkinInfo : UserCharacterInfo.Info][CharacterInfo.Key];

    public static Json SkinAttributes(Json record) =>
        HasSkin(record)
            ? StrengthenInfo.GetAttr(record[UserCharacterInfo.SkinInfo][StrengthenInfo.Effect])
            : Json.Object();

    /// <summary>
    /// Data is keyed by text, so the numeric group id is written in a culture-independent form.
    /// </summary>
    private static string CounterId(string kind, string key) =>
        GameCoreManager.single.GetRelationGroupId(kind, key).ToString(CultureInfo.InvariantCulture);
}
