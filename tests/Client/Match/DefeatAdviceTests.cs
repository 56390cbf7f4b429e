namespace Hexmarch.Tests;

using project.game.page;

/// <summary>The line that a beaten player reads fits the battle that he has lost.</summary>
public class DefeatAdviceTests
{
    [Theory]
    [InlineData("ADVICE_GUARD", true, 10, 0, 300, 500)]
    [InlineData("ADVICE_CAPTURE", true, 80, 2, 300, 500)]
    [InlineData("ADVICE_RETURN", true, 100, 6, 300, 240)]
    [InlineData("ADVICE_ATTACK", false, 100, 6, 300, 240)]
    [InlineData("ADVICE_GOLD", true, 80, 6, 237, 40)]
    [InlineData("ADVICE_TRAIN", true, 80, 6, 20, 40)]
    public void ItNamesWhatWasMissingMost(
        string advice,
        bool hasLostCapital,
        int capitalGuard,
        int captures,
        int gold,
        int menAtHome
    ) => Assert.Equal(advice, new DefeatAdvice(hasLostCapital, capitalGuard, captures, gold, menAtHome).Key);
}
