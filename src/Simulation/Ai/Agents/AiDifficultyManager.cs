namespace Game.AiScript;

using Game.Defines;
using Hexmarch;

/// <summary>
/// Builds the configurations of code agents: the defaults of the level that the agent's brain selects, scaled by the
/// brain and varied per agent.
/// </summary>
public static class AiDifficultyManager
{
    private static readonly Dictionary<AiDifficulty, AiDifficultyConfig> DefaultConfigs = new()
    {
        [AiDifficulty.Easy] = new()
        {
            thinkInterval = new(12, 20),
            actionCountRange = new(2, 4),
            actionDelay = new(2000, 5000),
            behaviorWeights = [6, 1, 2, 1],
            visionRange = 5,
            searchDepth = 1,
            minHealthPercent = 0.3f,
            upgradeThreshold = 0.8f,
            focusTendency = 0.2f,
            misjudgeRate = 0.4f,
            strategyPersistence = 0.2f,
            idleRate = 0.15f,
            targetQuality = 0.3f,
            economyAwareness = 0.1f,
            cardCheckCD = new(8000, 15000),
            shopCheckCD = new(30000, 45000),
            badgeCheckCD = new(30000, 50000),
            consumableCheckCD = new(10000, 20000),
            skillCheckCD = new(8000, 14000),
        },
        [AiDifficulty.Normal] = new()
        {
            difficulty = AiDifficulty.Normal,
            thinkInterval = new(10, 18),
            actionCountRange = new(3, 6),
            actionDelay = new(1500, 3500),
            behaviorWeights = [5, 2, 2, 1],
            visionRange = 8,
            searchDepth = 2,
            minHealthPercent = 0.35f,
            upgradeThreshold = 0.8f,
            focusTendency = 0.4f,
            misjudgeRate = 0.2f,
            strategyPersistence = 0.5f,
            idleRate = 0.05f,
            targetQuality = 0.6f,
            badgeEnabled = true,
            economyAwareness = 0.3f,
            cardCheckCD = new(5000, 10000),
            shopCheckCD = new(20000, 35000),
            badgeCheckCD = new(20000, 35000),
            consumableCheckCD = new(8000, 15000),
            skillCheckCD = new(6000, 10000),
        },
        [AiDifficulty.Hard] = new()
        {
            difficulty = AiDifficulty.Hard,
            thinkInterval = new(10, 16),
            actionCountRange = new(4, 8),
            actionDelay = new(1000, 2500),
            behaviorWeights = [4, 3, 2, 1],
            visionRange = 12,
            searchDepth = 3,
            minHealthPercent = 0.2f,
            upgradeThreshold = 0.6f,
            focusTendency = 0.6f,
            misjudgeRate = 0.05f,
            strategyPersistence = 0.7f,
            idleRate = 0,
            targetQuality = 0.85f,
            autoDeployEnabled = true,
            badgeEnabled = true,
            badgeUpgradeEnabled = true,
            consumableBuyEnabled = true,
            economyAwareness = 0.6f,
            cardCheckCD = new(3000, 6000),
            shopCheckCD = new(15000, 25000),
            badgeCheckCD = new(12000, 20000),
            consumableCheckCD = new(5000, 10000),
            skillCheckCD = new(4000, 7000),
        },
        [AiDifficulty.Expert] = new()
        {
            difficulty = AiDifficulty.Expert,
            thinkInterval = new(6, 10),
            actionCountRange = new(5, 10),
            actionDelay = new(1000, 2000),
            behaviorWeights = [3, 4, 1, 2],
            visionRange = 15,
            searchDepth = 4,
            minHealthPercent = 0.15f,
            upgradeThreshold = 0.5f,
            focusTendency = 0.8f,
            misjudgeRate = 0,
            strategyPersistence = 0.85f,
            idleRate = 0,
            targetQuality = 1,
            autoDeployEnabled = true,
            badgeEnabled = true,
            badgeUpgradeEnabled = true,
            consumableBuyEnabled = true,
            economyAwareness = 0.85f,
            cardCheckCD = new(2000, 4000),
            shopCheckCD = new(10000, 18000),
            badgeCheckCD = new(8000, 15000),
            consumableCheckCD = new(3000, 6000),
            skillCheckCD = new(3000, 5000),
        },
    };

    /// <summary>
    /// Builds a new configuration, which the agent keeps. It is not cached here, because agents of other matches have
    /// the same ids.
    /// </summary>
    /// <param name="rules">The rule overrides of the agent's match.</param>
    public static AiDifficultyConfig GetAgentConfig(AiInfo agent, MapConfig? rules)
    {
        var difficulty = GetDifficultyFromBrain(agent.brain);
        var config = CloneConfig(GetDefaultConfig(difficulty));
        TuneByBrain(config, agent.brain);
        PersonalizeByAgent(config, agent.id, agent.brain);
        ApplyMapConfigOverrides(config, rules);
        return config;
    }

    public static AiDifficulty GetDifficultyFromBrain(int brain) =>
        brain switch
        {
            > 89 => AiDifficulty.Expert,
            > 69 => AiDifficulty.Hard,
            > 49 => AiDifficulty.Normal,
            _ => AiDifficulty.Easy,
        };

    public static AiDifficultyConfig GetDefaultConfig(AiDifficulty difficulty) =>
        DefaultConfigs.GetValueOrDefault(difficulty) ?? DefaultConfigs[AiDifficulty.Easy];

    public static AiDifficultyConfig CloneConfig(AiDifficultyConfig src) => src.Copy();

    public static void TuneByBrain(AiDifficultyConfig config, int brain)
    {
        var brainShare = brain / 100f;
        var pace = 1.3f - 0.6f * brainShare;
        SetPace(config, () => pace);
        config.visionRange = (int)Math.Round((0.8f + 0.4f * brainShare) * config.visionRange);
        config.minHealthPercent *= 1.2f - 0.4f * brainShare;
        config.upgradeThreshold *= 1.1f - 0.2f * brainShare;
    }

    /// <summary>Varies the values randomly. The same id and brain always give the same result.</summary>
    public static void PersonalizeByAgent(AiDifficultyConfig config, int agentId, int brain)
    {
        var random = new SeededRandom(unchecked(agentId * 31 + brain * 7));
        SetPace(config, Jitter);
        config.minHealthPercent = Math.Clamp(Jitter() * config.minHealthPercent, 0.1f, 0.6f);
        Vary(ref config.focusTendency);
        Vary(ref config.misjudgeRate);
        Vary(ref config.strategyPersistence);
        Vary(ref config.idleRate);
        Vary(ref config.targetQuality);
        Vary(ref config.economyAwareness);
        var weights = config.behaviorWeights;
        for (var i = 0; i < weights.Length; i++)
            weights[i] = Math.Max(1, weights[i] + random.Next(-1, 2));

        float Jitter() => (float)(0.85 + 0.3 * random.NextDouble());
        void Vary(ref float value) => value = Math.Clamp(Jitter() * value, 0, 1);
    }

    public static void ApplyMapConfigOverrides(AiDifficultyConfig config, MapConfig? rules)
    {
        if (rules is null)
            return;
        if (rules.ItemDisabled)
        {
            config.consumableEnabled = false;
            config.consumableBuyEnabled = false;
        }
        if (rules.BadgeDisabled)
        {
            config.badgeEnabled = false;
            config.badgeUpgradeEnabled = false;
        }
        if (rules.GoldDisabled)
        {
            config.shopEnabled = false;
            config.consumableBuyEnabled = false;
            config.economyAwareness = 1;
        }
        if (rules.CardDisabled)
            config.cardEnabled = false;
        if (rules.SkillDisabled)
            config.skillEnabled = false;
    }

    /// <summary>Scales the think and action intervals, keeping them above their minimums.</summary>
    private static void SetPace(AiDifficultyConfig config, Func<float> factor)
    {
        config.thinkInterval = Scale(config.thinkInterval, 3, 5);
        config.actionDelay = Scale(config.actionDelay, 1000, 1500);

        // Each range draws two factors, the lower end's first.
        Vector2Int Scale(Vector2Int range, int minX, int minY) => new(Draw(range.X, minX), Draw(range.Y, minY));
        int Draw(int value, int min) => Math.Max(min, (int)Math.Round(factor() * value));
    }
}
