namespace Game;

using Core;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>
/// The hands of item cards, in matches that deal items as cards. Every peer deals the same ones, so that nobody can play a
/// card that he does not hold. Only computer players may: they take any card that is dealt by now.
/// </summary>
public partial class GameLogicModule
{
    public const int CardModeHandSize = GameAccount.ItemSlots;

    /// <summary>
    /// Not the frame's generator: whoever knows the seed could wait for the frame that deals the card he wants.
    /// </summary>
    private readonly SeededRandom _cardRandom = new(0);

    private void DealHands()
    {
        if (map is not { MapConfig.ItemCardMode: true })
            return;
        _cardRandom.Reseed(map.Seed);
        foreach (var side in pList.Where(side => side is { isPlayer: true, ai: false }))
        {
            for (var slot = 0; slot < CardModeHandSize; slot++)
                DealCard(side, slot);
        }
    }

    /// <summary>Replaces the card in the slot. Cards of higher levels come more often, but only once their time has come.</summary>
    internal void DealCard(GamePlayer side, int slot)
    {
        var level = ItemCardLevel.At(GameTime);
        var all = (map?.UseList ?? []).Select(id => _gameDefineModule.GetTool(id)).OfType<Tool>().ToList();
        var dealt = all.FindAll(card => card.Level <= level);
        var cards = dealt.Count > 0 ? dealt : all;
        if (cards.Count == 0)
            return;
        int[] weights = [.. cards.Select(card => Math.Clamp(card.Level, 1, level))];
        var card = cards[FixedMath.GetIndex(_cardRandom.Next(0, weights.Sum()), weights)];
        side.ChangeItem(slot, card.Id);
    }
}
