/*
 * Holds the rule overrides that a map or a matchmaking mode can carry, and turns their JSON record
 * into typed values. Parse builds the whole object, with neutral defaults for absent numbers and
 * elimination for an unknown ranking. GetRuleKeys then derives from the flags what the player is
 * told. A null result means "no overrides", which lets callers such as MatchMap chain several
 * sources with ??.
 */
namespace Game.Defines;

using Hexmarch;

/// <summary>How the sides of a match are ranked.</summary>
public enum RankRule
{
    Elimination,
    BuildCount,
    TargetCapture,
    Score,
}

/// <summary>The rule overrides of a map.</summary>
public sealed class MapConfig
{
    public bool ItemDisabled;
    public bool BadgeDisabled;
    public bool GoldDisabled;
    public bool CardDisabled;
    public bool SkillDisabled;

    /// <summary>Items are drawn as cards.</summary>
    public bool ItemCardMode;
    public float GoldMultiplier = 1;
    public float GoldSpeedMultiplier = 1;
    public bool TeamMode;
    public RankRule RankRule;
    public float ExpMultiplier = 1;

    /// <summary>Production speeds up by one step per interval (in milliseconds).</summary>
    public bool ProductionAccelEnabled;
    public int ProductionAccelInterval = 60000;

    /// <summary>Every side starts with one buff drawn from the pool.</summary>
    public bool StartBuffEnabled;
    public int[] StartBuffPool = [];

    /// <summary>Null for a map without rule overrides.</summary>
    public static MapConfig? Parse(Json? obj)
    {
        // A null reference and a record that does not exist both end here, so callers can pass a
        // lookup without checking it first.
        if (obj is not { Exists: true })
            return null;
        var config = new MapConfig
        {
            ItemDisabled = obj["itemDisabled"].Flag,
            BadgeDisabled = obj["badgeDisabled"].Flag,
            GoldDisabled = obj["goldDisabled"].Flag,
            CardDisabled = obj["cardDisabled"].Flag,
            SkillDisabled = obj["skillDisabled"].Flag,
            ItemCardMode = obj["itemCardMode"].Flag,
            TeamMode = obj["teamMode"].Flag,
            GoldMultiplier = Factor("goldMultiplier"),
            GoldSpeedMultiplier = Factor("goldSpeedMultiplier"),
            ExpMultiplier = Factor("expMultiplier"),
            RankRule = obj["rankRule"].Text switch
            {
                "buildCount" => RankRule.BuildCount,
                "targetCapture" => RankRule.TargetCapture,
                "score" => RankRule.Score,
                _ => RankRule.Elimination,
            },
            ProductionAccelEnabled = obj["productionAccel"]["enabled"].Flag,
            StartBuffEnabled = obj["startBuff"]["enabled"].Flag,
            StartBuffPool = [.. obj["startBuff"]["pool"].Select(id => id.Int)],
        };
        // Set after the initializer, so that an absent interval leaves the field's 60000 in place.
        if (obj["productionAccel"]["interval"] is { Exists: true } interval)
            config.ProductionAccelInterval = interval.Int;
        return config;

        // Only an absent key gives the neutral factor 1; a factor that is present, even 0, is
        // passed on as it is.
        float Factor(string key) => obj[key] is { Exists: true } number ? number.Float : 1;
    }

    /// <summary>The text keys that describe the active rules to the player.</summary>
    public List<string> GetRuleKeys()
    {
        (bool Active, string Key)[] rules =
        [
            (ItemDisabled, "MATCH_RULE_NO_ITEM"),
            (BadgeDisabled, "MATCH_RULE_NO_BADGE"),
            (GoldDisabled, "MATCH_RULE_NO_GOLD"),
            (CardDisabled, "MATCH_RULE_NO_CARD"),
            (SkillDisabled, "MATCH_RULE_NO_SKILL"),
            (ProductionAccelEnabled, "MATCH_RULE_ACCEL"),
            (StartBuffEnabled, "MATCH_RULE_BUFF"),
        ];
        // Keeps the order of the table: with ItemDisabled and StartBuffEnabled set, the result is
        // MATCH_RULE_NO_ITEM, then MATCH_RULE_BUFF. Team mode, ranking and multipliers add no key.
        return [.. rules.Where(rule => rule.Active).Select(rule => rule.Key)];
    }
}
