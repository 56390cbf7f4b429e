namespace Hexmarch.Tests;

using Hexmarch.Engine;

public class ClickSeriesTests
{
    /// <summary>The long frame builds the page that comes up, so nobody has seen it yet. After that the frames stay slow.</summary>
    [Fact]
    public void AlsoOnASlowComputerAClickCountsASecondAfterASurprise()
    {
        var clicks = new ClickSeries();
        clicks.Surprise();
        clicks.Step(2);
        Assert.True(clicks.IsSurprised);
        for (var i = 0; i < 10; i++)
            clicks.Step(0.1f);
        Assert.False(clicks.IsSurprised);
    }
}
