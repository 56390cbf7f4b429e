namespace Game.ClientServer;

using Game.Defines;
using Hexmarch;

/// <summary>How strong the matchmaker's bots are, and what they bring. A brain goes from 0 to 100.</summary>
internal static class Bots
{
    private const int BestBrain = 100;
    private const int HighestCharacterLevel = 11;
    private const int BrainOfHighestLevel = 50;

    private static readonly BrainRule[] BrainRules =
    [
        new(MinScore: 0, MaxScore: 100, MinBrain: 0, MaxBrain: 50),
        new(MinScore: 100, MaxScore: 300, MinBrain: 50, MaxBrain: 70),
        new(MinScore: 300, MaxScore: 600, MinBrain: 70, MaxBrain: 90),
        new(MinScore: 600, MaxScore: 1200, MinBrain: 90, MaxBrain: 100),
    ];

    /// <summary>How far each bot of a match lies from the players' own strength.</summary>
    private static readonly int[] Spread = [0, -15, 15, -25, 25, -8, 8, -20, 20];

    public static int ScoreToBrain(long score)
    {
        if (Array.Find(BrainRules, rule => rule.MaxScore > score) is not { } rule)
            return BestBrain;
        var share = Math.Max(0, score - rule.MinScore) / (float)(rule.MaxScore - rule.MinScore);
        return rule.MinBrain + (int)(share * (rule.MaxBrain - rule.MinBrain));
    }

    public static int BrainToCharacterLevel(int brain) =>
        (int)Math.Round(Math.Min(brain, BrainOfHighestLevel) * HighestCharacterLevel / (double)BrainOfHighestLevel);

    /// <summary>Brains around the base brain, different from one another where a few tries find a free value.</summary>
    public static List<int> DrawBrains(int baseBrain, int count, Random random)
    {
        const int Tries = 7;
        const int Jitter = 5;
        const int Step = 3;
        var brains = new List<int>();
        while (brains.Count < count)
        {
            var offset = Spread.ElementAtOrDefault(brains.Count);
            if (baseBrain + offset is < 0 or > BestBrain)
                offset = -offset;
            var brain = Math.Clamp(baseBrain + offset + random.Next(-Jitter, Jitter + 1), 0, BestBrain);
            for (var tried = 1; tried < Tries && brains.Contains(brain); tried++)
                brain = Math.Clamp(brain + (tried % 2 == 1 ? Step : -Step), 0, BestBrain);
            brains.Add(brain);
        }
        return brains;
    }

    /// <summary>A loadout in the form of a player's data.</summary>
    public static Json BuildBotLoadout(int brain, PlayerRenderConfig defaults, Random random)
    {
        var characters = GameCoreManager.single.GetCharacterList().Where(row => row.Show).ToList();
        var buildConfig = Json.Object();
        foreach (var (building, strengthening) in defaults.DefaultBuildConfig ?? new Dictionary<string, int>())
            buildConfig[building] = strengthening;
        return Json.Object()
            .With("characterId", characters.Count > 0 ? characters[random.Next(characters.Count)].Id : 1)
            .With("characterLevel", BrainToCharacterLevel(brain))
            .With("buildConfig", buildConfig);
    }

    private sealed record BrainRule(long MinScore, long MaxScore, int MinBrain, int MaxBrain);
}
