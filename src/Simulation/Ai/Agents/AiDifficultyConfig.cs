namespace Game.AiScript;

using Hexmarch;

public enum AiDifficulty
{
    Easy,
    Normal,
    Hard,
    Expert,
}

/// <summary>The strategy of a code agent.</summary>
public enum AiBehavior
{
    Expansion,
    Attack,
    Defense,
    Support,
}

/// <summary>
/// The tuning of one code agent: its reaction times, preferences and error rates. Think and action ranges include both
/// ends; the check cooldowns exclude the upper end.
/// </summary>
public sealed class AiDifficultyConfig
{
    /// <summary>The shares of its troops that a strong agent sends.</summary>
    private static readonly float[] PreSteps = [0.25f, 0.5f, 0.75f, 1];

    public AiDifficulty difficulty;

    /// <summary>
    /// The seconds between planning steps, the actions per round, and the milliseconds between actions.
    /// </summary>
    public Vector2Int thinkInterval = new(20, 30),
        actionCountRange = new(2, 4),
        actionDelay = new(800, 1500);

    /// <summary>The weight of each <see cref="AiBehavior"/>.</summary>
    public int[] behaviorWeights = [4, 2, 2, 2];

    public int visionRange = 6;

    /// <summary>How many roads away the agent looks for targets.</summary>
    public int searchDepth = 1;

    /// <summary>
    /// The fill that a building needs to attack, and the share of an upgrade's cost with which a front building tries it.
    /// </summary>
    public float minHealthPercent = 0.5f,
        upgradeThreshold = 1;

    // Rates from 0 to 1.
    public float focusTendency = 0.2f;
    public float misjudgeRate = 0.3f;
    public float strategyPersistence = 0.3f;
    public float idleRate = 0.15f;
    public float targetQuality = 0.5f;

    /// <summary>Rear buildings get standing orders that send their troops to the front.</summary>
    public bool autoDeployEnabled;
    public bool cardEnabled = true;
    public bool shopEnabled = true;
    public bool badgeEnabled;
    public bool badgeUpgradeEnabled;
    public bool consumableEnabled = true;
    public bool consumableBuyEnabled;
    public bool skillEnabled = true;

    /// <summary>The share of its gold that the agent holds back.</summary>
    public float economyAwareness = 0.3f;

    /// <summary>The milliseconds between checks of cards, shop, badges, consumables and the skill.</summary>
    public Vector2Int cardCheckCD = new(5000, 8000),
        shopCheckCD = new(15000, 25000),
        badgeCheckCD = new(15000, 25000),
        consumableCheckCD = new(5000, 10000),
        skillCheckCD = new(4000, 7000);

    public int GetRandomThinkInterval(SeededRandom random) => Draw(random, thinkInterval);

    public int GetRandomActionCount(SeededRandom random) => Draw(random, actionCountRange);

    public int GetRandomActionDelay(SeededRandom random) => Draw(random, actionDelay);

    public int GetTotalWeight() => behaviorWeights?.Sum() is >= 1 and var sum ? sum : 10;

    public int SelectBehavior(SeededRandom random)
    {
        if (behaviorWeights is not { Length: >= 4 })
            return random.Next(0, 4);
        var roll = random.Next(0, GetTotalWeight());
        for (var i = 0; i < behaviorWeights.Length; i++)
        {
            roll -= behaviorWeights[i];
            if (roll < 0)
                return i;
        }

        return (int)AiBehavior.Expansion;
    }

    /// <summary>The share of its troops that a building sends when no strategy says more.</summary>
    public float RandomPre(SeededRandom random) =>
        difficulty switch
        {
            AiDifficulty.Hard or AiDifficulty.Expert => PreSteps[random.Next(0, PreSteps.Length)],
            AiDifficulty.Normal => random.Next(0, 2) == 0 ? 0.5f : 1,
            _ => 1,
        };

    internal AiDifficultyConfig Copy()
    {
        var copy = (AiDifficultyConfig)MemberwiseClone();
        copy.behaviorWeights = [.. behaviorWeights];
        return copy;
    }

    private static int Draw(SeededRandom random, Vector2Int range) => random.Next(range.X, range.Y + 1);
}
