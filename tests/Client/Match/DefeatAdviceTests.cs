namespace Hexmarch.Tests;

using project.game.page;

/// <summary>The line that a beaten player reads fits the battle that he has lost.</summary>
public class DefeatAdviceTests
{
    [Theory]
    [InlineData("ADVICE_GUARD", 10, 0, 300, 500)]
    [InlineData("ADVICE_CAPTURE", 80, 2, 300, 500)]
    [InlineData("ADVICE_RETURN", 80, 6, 300, 240)]
    [InlineData("ADVICE_ATTACK", 100, 6, 300, 240)]
    [InlineData("ADVICE_GOLD", 80, 6, 237, 40)]
    [InlineData("ADVICE_TRAIN", 80, 6, 20, 40)]
    public void ItNamesWhatWasMissingMost(string advice, int capitalGuard, int captures, int gold, int menAtHome) =>
        Assert.Equal(advice, new DefeatAdvice(capitalGuard, captures, gold, menAtHome).Key);
}
