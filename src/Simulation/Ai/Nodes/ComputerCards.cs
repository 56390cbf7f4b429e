/*
 * Draws up to three different cards at random from the map's list, leaving out those the player
 * already holds six times or more.
 */
namespace Flowgrid.Nodes;

using Core;
using Game;
using Game.Basics;
using Hexmarch;

internal static class ComputerCards
{
    private const int Choices = 3, MostOfACard = 6;

    public static int[] GetAiLevelUpCard(this GamePlayerModule module, GamePlayer player, SeededRandom random)
    {
        var all = module.map?.CardList ?? [];
        HashSet<int> passed = [.. player.account.cardMap.Where(card => card.Value >= MostOfACard).Select(card => card.Key)];
        List<int> chosen = [];
        // Full and drawn cards both count as passed: of 5 distinct cards with 3 full, the loop
        // ends after 2.
        while (chosen.Count < Choices && passed.Count < all.Length)
            if (all[FixedMath.RandomIndex(random, all.Length)] is var card && passed.Add(card)) chosen.Add(card);
        return [.. chosen];
    }
}
