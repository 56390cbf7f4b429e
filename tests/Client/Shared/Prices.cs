namespace Hexmarch.Tests;

using global::Game.Defines;

/// <summary>What things cost and pay in gold, read from the game's own tables.</summary>
public static class Prices
{
    private const int GoldId = 1;

    private static GameCoreManager Tables => GameCoreManager.single;

    public static int Commander(string key) =>
        GoldIn(Tables.GetCharacterList().Single(commander => commander.Key == key).Consume);

    public static int Hero(string key) => GoldIn(Tables.GetHeroList().Single(hero => hero.Key == key).Consume);

    public static int Strengthening(string key) =>
        GoldIn(Tables.GetStrengthenList().Single(strengthening => strengthening.Key == key).Buy);

    public static int Trick(int id) => GoldIn(Tables.GetTrick(id)!.Buy);

    /// <summary>All upgrades of a commander from level 1 to this one.</summary>
    public static int CommanderLevel(int level) => SumOfLevels(Tables.GetConfig()!.CharacterConsume!, level);

    public static int HeroLevel(int level) => SumOfLevels(Tables.GetConfig()!.HeroConsume!, level);

    public static int MapSlots(int count) => GoldIn(Tables.GetConfig()!.MapConsume) * count;

    /// <summary>For the first victory on a map of the campaign.</summary>
    public static int Victory(int mapId) => GoldIn(Tables.GetChallengeMap(mapId)!.WinResult);

    public static int DailyTask(int id) => GoldIn(Tables.GetDailyTask(id)!.Reward);

    public static int MainTask(int id) => GoldIn(Tables.GetNewTask(id)!.Reward);

    public static int Achievement(int id) => GoldIn(Tables.GetAchievement(id)!.Reward);

    /// <summary>The price of each level stands beside the level.</summary>
    private static int SumOfLevels(object?[] prices, int level) =>
        prices.Take(level - 1).Sum(price => GoldIn(((object?[])price!)[1]));

    /// <summary>A price or a reward is a list of [type, id, amount ...].</summary>
    private static int GoldIn(object? amounts) =>
        ((object?[]?)amounts ?? []).Sum(entry =>
            entry is object?[] and ["user", var id, var amount, ..] && Convert.ToInt32(id) == GoldId
                ? Convert.ToInt32(amount)
                : 0
        );
}
