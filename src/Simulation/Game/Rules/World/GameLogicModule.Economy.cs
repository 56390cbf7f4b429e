namespace Game;

using Game.Basics;
using Hexmarch;

/// <summary>The experience, gold and troop limits of the sides.</summary>
public partial class GameLogicModule
{
    /// <summary>Adds experience for damage dealt. The cell is not used.</summary>
    public void AddExp(int id, int exp, Vector2Int p)
    {
        if (exp == 0 || ExpBonus <= 0)
            return;
        GetPlayer(id)?.AddExp(Scale(Math.Abs(exp), ExpBonus));
    }

    public void AddGold(int id, int gold) => AddGold(id, gold, default);

    /// <summary>The map may multiply or disable gains. Spending is never changed.</summary>
    public void AddGold(int id, int gold, Vector2Int p)
    {
        if (gold == 0 || gold > 0 && map?.MapConfig is { GoldDisabled: true })
            return;
        GetPlayer(id)?.AddGold(gold > 0 ? Scale(gold, GoldBonus) : gold, p);
    }

    /// <summary>One single-precision product, truncated, which is the same on every machine.</summary>
    private static int Scale(int amount, float factor) => factor == 1 ? amount : (int)(amount * factor);

    /// <summary>Lifts the troop limit of a computer player's building, on maps that ask for it.</summary>
    public void TryApplyAiInfinite(GameBuild? b, GamePlayer? owner)
    {
        if (b is not null && map is { InfiniteForAi: true })
            b.MaxHealth = owner is { ai: true } ? maxHealth : 0;
    }

    /// <summary>The price of rerolling the offered cards: one gold for every ten cards taken, at least one.</summary>
    public int RefreshLevelUpCardGold(GamePlayer p) => Math.Max(1, (p.account.cardList.Count + 9) / 10);
}
