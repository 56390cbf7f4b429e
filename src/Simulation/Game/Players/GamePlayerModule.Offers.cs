namespace Game;

using Core;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>
/// Draws the local player's offers: the shop and level-up cards. The draws are client-side and do not change the match;
/// the player's choice is sent as a command.
/// </summary>
public partial class GamePlayerModule
{
    private const int CardsToChoose = 3;
    private const int MaxOffers = 5;
    private const int TriesPerItem = 10;

    /// <summary>The generator for offers, separate from the match's deterministic one.</summary>
    public SeededRandom OfferRandom { get; } = SeededRandom.Unshared();

    /// <summary>
    /// Draws the shop's offers for the side's shop level. Returns [offers, level, reroll price, next level's price, chances of
    /// copper, silver and gold in percent].
    /// </summary>
    public object?[] RefreshShop()
    {
        var level = gamePlayer?.shopLevel ?? 0;
        int[] chances = level is >= 0 and <= 4 ? [100 - 15 * level, 10 * level, 5 * level] : [100, 0, 0];

        var items = GetUseList();
        var offers = new List<int>();
        for (var tries = items.Length * TriesPerItem; tries > 0 && offers.Count < MaxOffers; tries--)
        {
            var id = items[FixedMath.RandomIndex(OfferRandom, items.Length)];
            var tier = FixedMath.GetIndex(OfferRandom.Next(0, FixedMath.Rolls), chances) + 1;
            if (_gameDefineModule.GetTool(id)?.Level == tier)
                offers.Add(id);
        }
        return
        [
            offers.Select(object? (id) => new object?[] { id }).ToArray(),
            level + 1,
            GameCommands.RefreshPrice,
            GameCommands.ShopLevelPrice(level),
            chances[0],
            chances[1],
            chances[2],
        ];
    }

    /// <summary>
    /// Returns three cards to choose from and the reroll price. A reroll excludes the given cards if enough others
    /// remain.
    /// </summary>
    public object?[] GetLevelUpCard(int[]? ids = null)
    {
        if (gamePlayer is not { } player)
            return [];
        var excluded = FullyTaken(player);
        if (ids is not null && GetCardList().Length - excluded.Count > CardsToChoose)
            excluded.UnionWith(ids);
        return [DrawCards(excluded, OfferRandom), _gameLogicModule.RefreshLevelUpCardGold(player)];
    }

    public object?[] RefreshLevelUpCard(int[]? ids) => GetLevelUpCard(ids);

    /// <summary>For a computer player, inside the frame and with the frame's random generator.</summary>
    public int[] GetAiLevelUpCard(GamePlayer player, SeededRandom random) => DrawCards(FullyTaken(player), random);

    private static HashSet<int> FullyTaken(GamePlayer player) =>
        [.. player.account.cardMap.Where(card => card.Value >= GamePlayer.MostOfACard).Select(card => card.Key)];

    private int[] DrawCards(HashSet<int> excluded, SeededRandom random)
    {
        var all = GetCardList();
        if (all.Length == 0)
            return [];
        // A percent roll cannot reach every entry of a long list. Only reachable cards count, so that the loop ends.
        var drawable = Enumerable
            .Range(0, FixedMath.Rolls)
            .Select(roll => all[FixedMath.GetIndex(roll, all.Length)])
            .Where(id => !excluded.Contains(id))
            .ToHashSet();
        var chosen = new List<int>();
        while (chosen.Count < CardsToChoose && drawable.Count > 0)
        {
            var id = all[FixedMath.RandomIndex(random, all.Length)];
            if (drawable.Remove(id))
                chosen.Add(id);
        }
        return [.. chosen];
    }
}
