namespace project.game.page;

using Game.Basics;
using Hexmarch;

/// <summary>What a beaten player can do better next time. The result shows one line of it.</summary>
/// <param name="HasLostCapital">to an enemy; whoever gives up has not</param>
/// <param name="CapitalGuard">how full the capital was when the last attack on it began, in percent; 100 if it stands</param>
/// <param name="Captures">the buildings that the player has taken</param>
/// <param name="Gold">what was not spent, 0 where nothing is sold</param>
/// <param name="MenAtHome">the men in other buildings than the capital at the end</param>
public sealed record DefeatAdvice(bool HasLostCapital, int CapitalGuard, int Captures, int Gold, int MenAtHome)
{
    private const int NearlyEmpty = 25;
    private const int FewCaptures = 3;

    /// <summary>About what a side earns in three minutes; it pays several items.</summary>
    private const int MuchGold = 60;

    /// <summary>Enough to take a castle.</summary>
    private const int ManyMen = 100;

    public static DefeatAdvice For(GamePlayer own, bool canBuy) =>
        new(
            own.beatenBy is not null,
            own.live ? 100 : own.guard.InCapital,
            own.totalBuildCaptured,
            canBuy ? own.gold : 0,
            own.guard.Elsewhere
        );

    /// <summary>The text for what was missing most, by its key.</summary>
    public string Key =>
        this switch
        {
            { CapitalGuard: < NearlyEmpty } => "ADVICE_GUARD",
            { Captures: < FewCaptures } => "ADVICE_CAPTURE",
            { MenAtHome: >= ManyMen, HasLostCapital: true } => "ADVICE_RETURN",
            { MenAtHome: >= ManyMen } => "ADVICE_ATTACK",
            { Gold: >= MuchGold } => "ADVICE_GOLD",
            _ => "ADVICE_TRAIN",
        };

    public string Tell() => Texts.Translate(Key, Key == "ADVICE_GOLD" ? Gold : MenAtHome);
}
