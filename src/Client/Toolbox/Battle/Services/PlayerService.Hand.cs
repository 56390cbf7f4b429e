namespace Kiv;

using Game;

// The rules deal all hands and replace what is played. Whoever finds an empty slot asks them for a card: one that only this
// device knew would split the match.
public sealed partial class PlayerService
{
    /// <summary>The highest level of item cards by now; 1 outside a match.</summary>
    public int GetShopLevel() => GamePlayerModule?.GetShopLevel() ?? 1;

    /// <summary>Fills the empty ones of the first slots.</summary>
    public void InitCardHand(int handSize)
    {
        for (var slot = 0; slot < handSize; slot++)
            RefillCard(slot, handSize);
    }

    /// <summary>If this slot is empty, the first empty one gets a card.</summary>
    public void RefillCard(int index, int handSize)
    {
        if (index < handSize && CardAt(index) == 0)
            HandleGameAction(GameAction.DrawCard, [], null);
    }
}
