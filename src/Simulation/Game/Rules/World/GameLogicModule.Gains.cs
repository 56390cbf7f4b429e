namespace Game;

using Game.Basics;
using Hexmarch;

/// <summary>What sides gain and pay: experience, gold, room for troops.</summary>
public partial class GameLogicModule
{
    /// <summary>Experience for damage done, on a cell that nobody asks for.</summary>
    public void AddExp(int id, int exp, Vector2Int p)
    {
        if (exp == 0 || ExpBonus <= 0)
            return;
        GetPlayer(id)?.AddExp(Scale(Math.Abs(exp), ExpBonus));
    }

    public void AddGold(int id, int gold) => AddGold(id, gold, default);

    /// <summary>Maps may raise what is gained or forbid it; what is paid stays the same.</summary>
    public void AddGold(int id, int gold, Vector2Int p)
    {
        if (gold == 0 || gold > 0 && map?.MapConfig is { GoldDisabled: true })
            return;
        GetPlayer(id)?.AddGold(gold > 0 ? Scale(gold, GoldBonus) : gold, p);
    }

    /// <summary>One single-precision product without its fraction: deterministic on every machine.</summary>
    private static int Scale(int amount, float factor) => factor == 1 ? amount : (int)(amount * factor);

    /// <summary>Where the map spares computer players the troop limit.</summary>
    public void TryApplyAiInfinite(GameBuild? b, GamePlayer? owner)
    {
        if (b is not null && map is { InfiniteForAi: true })
            b.MaxHealth = owner is { ai: true } ? maxHealth : 0;
    }

    /// <summary>The price of rerolling the offered cards: one gold for every ten cards taken, at least one.</summary>
    public int RefreshLevelUpCardGold(GamePlayer p) => Math.Max(1, (p.account.cardList.Count + 9) / 10);
}
