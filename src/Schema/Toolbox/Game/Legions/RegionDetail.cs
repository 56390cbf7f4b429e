/*
 * Describes one stronghold and works out what the signed-in player may do there. SideOf compares
 * the stronghold's identities with Game.Global.identity to find the player's side, and the Allow
 * fields combine that side with the player's rights from SignedInUser. Joining needs a running
 * battle and starting needs none, so the two are never allowed together.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;

/// <summary>A stronghold, with the player's side and rights in its battle.</summary>
public static class RegionDetail
{
    public const string UI_KEY = "RegionDetail";
    public const string UI_LABEL = "据点详情";

    /// <summary>
    /// These two texts are the values of Type, and the Allow fields compare against them, so they
    /// must be changed together.
    /// </summary>
    internal const string Attack = "attack";
    internal const string Defend = "defend";

    public static readonly FieldList fields = new();
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Level = fields.Int("level", "等级");
    public static readonly Field Kill = fields.Int("kill", "激烈程度");
    public static readonly Field Identity = fields.Int("identity", "身份");
    public static readonly Field Legion = fields.Struct("legion", "军团数据", RegionLegion.fields);
    public static readonly Field Analize = fields.Struct("analize", "分析数据", RegionAnalize.fields);
    public static readonly Field Battle = fields.Struct("battle", "战役数据", RegionBattle.fields);
    public static readonly Field Setting = fields.Struct("setting", "据点设置", RegionSetting.fields);
    public static readonly Field StartIdentity = fields.Int("startIdentity", "身份");
    public static readonly Field IdentityString = fields
        .Int("identityString", "身份字符")
        .Computed(record => Game.Global.GetIdentityString(record[Identity].Int));
    public static readonly Field Type = fields.String("type", "战役类型").Computed(record => SideOf(record));
    /// <summary>
    /// Covers the rights but not the side: the player's post must allow battles and their legion
    /// must not be an official one. The next two fields add the side.
    /// </summary>
    public static readonly Field AllowBattle = fields
        .Boolean("allowBattle", "允许参加战役")
        .Computed(record => record[Battle].Exists && !SignedInUser.IsInOfficialLegion && SignedInUser.MayLeadBattles);
    public static readonly Field AllowAttackBattle = fields
        .Boolean("allowAttackBattle", "允许参加进攻战役")
        .Computed(record => record[AllowBattle].Flag && record[Type].Text == Attack);
    public static readonly Field AllowDefendBattle = fields
        .Boolean("allowDefendBattle", "允许参加防守战役")
        .Computed(record => record[AllowBattle].Flag && record[Type].Text == Defend);
    public static readonly Field AllowStartBattle = fields
        .Boolean("allowStartBattle", "允许开启战役")
        .Computed(record => MayStartBattle(record));

    /// <summary>
    /// With holder 2 and starter 1, a player of identity 2 defends, one of identity 1 attacks and
    /// one of identity 3 gets an empty text.
    /// </summary>
    private static string SideOf(Json region)
    {
        if (!region[Battle].Exists)
            return "";

        // The holder is checked first, so a player whose identity matches both the holder and the
        // starter counts as a defender.
        if (region[Identity].Int == Game.Global.identity)
            return Defend;

        return region[StartIdentity].Int == Game.Global.identity ? Attack : "";
    }

    private static bool MayStartBattle(Json region)
    {
        var holder = region[Identity].Int;
        // An identity of 0 counts as no enemy, so no battle can be started there, nor at a
        // stronghold of the player's own side.
        var heldByEnemy = holder != 0 && holder != Game.Global.identity;
        return heldByEnemy && !region[Battle].Exists && SignedInUser.MayLeadBattles && SignedInUser.IsInOfficialLegion;
    }
}
