namespace Hexmarch.Tests.Profile;

using Game.Defines;
using Game.Managers;
using global::Core.Defines;

/// <summary>
/// Ten hours of a new player who claims every reward and buys the next companion as soon as he can. The table in
/// docs/progression.md shows these figures.
/// </summary>
public sealed class FirstTenHoursTests(ITestOutputHelper output) : ProfileTest
{
    /// <summary>What each hour wins: four campaign maps in the given mode, challenges, and matches played.</summary>
    private static readonly (AiMode Mode, int Challenges, int Matches)[] Hours =
    [
        (AiMode.Easy, 0, 1),
        (AiMode.Easy, 1, 1),
        (AiMode.Easy, 1, 1),
        (AiMode.Hard, 1, 2),
        (AiMode.Hard, 1, 2),
        (AiMode.Hard, 1, 2),
        (AiMode.Hell, 0, 3),
        (AiMode.Hell, 0, 3),
        (AiMode.Hell, 0, 3),
        (AiMode.Hell, 0, 3),
    ];

    /// <summary>Commanders and heroes that have a price, the cheapest first.</summary>
    private static List<Offer> FindOffers() =>
        [
            .. Tables
                .GetCharacterList()
                .Index()
                .Where(row => row.Item is { Show: true, Consume.Length: > 0 })
                .Select(row => new Offer(
                    row.Item.Key,
                    Prices.Commander(row.Item.Key),
                    () => Profile.BuyCharacter(row.Index)
                ))
                .Concat(
                    Tables
                        .GetHeroList()
                        .Where(hero => hero.Consume is { Length: > 0 })
                        .Select(hero => new Offer(hero.Key, Prices.Hero(hero.Key), () => Profile.BuyHero(hero.Id)))
                )
                .OrderBy(offer => offer.Price),
        ];

    private sealed record Offer(string Name, int Price, Func<string> Buy);

    [Fact]
    public void TheStartBuysOneCompanionAndEveryHourPaysForTraining()
    {
        var forSale = FindOffers();
        Assert.True(forSale[0].Price + forSale[1].Price > StartGold, "the start buys two companions");
        Assert.InRange(forSale.Count(offer => offer.Price <= StartGold), 3, forSale.Count - 3);
        Assert.All(Enumerable.Range(1, 12), map => Assert.True(Prices.Victory(map) >= 3 * Prices.CommanderLevel(2)));

        var averageLevel = Prices.CommanderLevel(11) / 10;

        foreach (var (hour, (mode, challenges, matches)) in Hours.Index())
        {
            // Two hours an evening.
            if (hour % 2 == 0)
            {
                Profile.SetDailyTaskTime(0);
                Profile.InitUserDaily();
            }
            var before = Gold;
            if (hour == 0)
            {
                Profile.AddUserCustom("newGuide");
                Profile.UpgradeCharacter(0);
            }
            for (var battle = 0; battle < 4; battle++)
                Give(Profile.Win(CampaignMap(hour % 3 * 4 + battle + 1, mode), 100));
            for (var battle = 0; battle < challenges; battle++)
                Give(Profile.Win(Tables.GetEndlessMap(1)!, 100));
            for (var battle = 0; battle < matches; battle++)
                Profile.AddUserCustom("matchPlay");
            Profile.SetUserAttr(ProfileAttr.Championships, hour + 1);
            ClaimAll();
            var earned = Gold - before;

            var bought = new List<string>();
            while (forSale is [var next, ..] && next.Buy() == "")
            {
                bought.Add($"{next.Name} {next.Price}");
                forSale.RemoveAt(0);
            }
            ClaimAll();
            output.WriteLine($"{hour + 1}: earned {earned}, bought {string.Join(", ", bought)}, left {Gold}");
            Assert.True(earned >= 2 * averageLevel, $"hour {hour + 1} earned {earned}");
        }
        Assert.NotEmpty(forSale);
    }

    private static void Give(object?[] result) => Profile.HandleResultTrack((object?[]?)result[1]);

    private static void ClaimAll()
    {
        Profile.ReceiveTask("daily");
        Profile.ReceiveTask("new");
        for (var level = 0; level < 3; level++)
            Profile.ReceiveAchievement();
    }
}
