namespace Hexmarch.Tests;

using Hexmarch.Tests.Profile;
using Kiv;
using project.core.component;

/// <summary>The guide component's counts of news.</summary>
public class BadgeTests : ProfileTest
{
    [Theory]
    [InlineData("add message-friend-12", "message 1, message-friend 1, message-friend-12 1")]
    [InlineData("add message-friend-12, add message-global, clear message-friend-12", "message 1, message-global 1")]
    [InlineData("add friend-apply, set friend-apply 3, reduce friend-apply", "friend 2, friend-apply 2")]
    [InlineData("add task-new, reduce task-daily", "task 1, task-new 1")]
    [InlineData("init message-global 5", "message-global 5")]
    public void MessagesCountTowardsABadgeAndItsParents(string messages, string counts)
    {
        var page = new BasePage();
        var guide = new GuideComponent(page);
        foreach (var words in messages.Split(", ").Select(message => message.Split(' ')))
        {
            var id = words[0] switch
            {
                "add" => GuideComponent.Message.Add,
                "reduce" => GuideComponent.Message.Reduce,
                "clear" => GuideComponent.Message.Clear,
                "set" => GuideComponent.Message.Set,
                _ => GuideComponent.Message.Init,
            };
            if (words is [_, var key, var value])
                page.Send(id, Json.Object().With("key", key).With("value", int.Parse(value)));
            else
                page.Send(id, words[1]);
        }
        var shown = page.state["guide"]["badge"].Keys.Where(key => guide.GetBadge(key) != 0);
        Assert.Equal(counts, string.Join(", ", shown.Select(key => $"{key} {guide.GetBadge(key)}")));
    }

    [Fact]
    public void ADailyBadgeThatWasClearedTodayStaysAwayOnTheNextPage()
    {
        var first = new GuideComponent(new());
        first.InitData();
        first.ClearBadge("sign");
        CacheTools.SetVal("Guide-Badge-raffle", DateTools.GetNowTime() - 24 * 60 * 60, player: true);

        var second = new GuideComponent(new());
        second.InitData();
        Assert.Equal([1, 1, 0], new[] { "exchange", "raffle", "sign" }.Select(second.GetBadge));
    }
}
