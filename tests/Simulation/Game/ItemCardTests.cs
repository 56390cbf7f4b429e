namespace Hexmarch.Tests;

using global::Game;
using global::Core.Defines;
using global::Game.AiScript;
using global::Game.Basics;
using global::Game.Defines;

/// <summary>Anna and Ben play a match in which items are dealt as cards. Anna's client is untrusted.</summary>
public class ItemCardTests
{
    private const string Refused = "操作被拒绝";

    private static (Match Match, GamePlayer Anna) Begin(int seed, params int[] cards)
    {
        var match = new Match(
            content: true,
            map: map =>
            {
                map.Seed = seed;
                map.MapConfig = new() { ItemCardMode = true };
                map.UseList = cards;
            }
        );
        var anna = match.Side(1, group: 1);
        var ben = match.Side(2, group: 2);
        var computer = match.Logic.MakeAi(3, group: 3, brain: 50, AiMode.Easy);
        var capital = match.Build(2, 2, "camp", anna, 60);
        var house = match.Build(8, 2, "house", anna, 20);
        var enemy = match.Build(14, 2, "mansion", ben, 60);
        match.Build(20, 2, "camp", ben, 60);
        match.Road(capital, house).Road(house, enemy).Logic.Ready();
        Assert.All(computer.account.itemList, slot => Assert.Equal(0, slot));
        return (match, anna);
    }

    private static int[] AllCards(Match match) =>
        [.. match.Tables.GetAll<Tool>().Where(tool => tool is { Type: "use", Show: true }).Select(tool => tool.Id)];

    /// <summary>Plays the card where a player would find a use for it. Null when there is none.</summary>
    private static string? Play(Match match, GamePlayer side, int card)
    {
        var direct = match.Tables.GetDirect(match.Tables.GetTool(card)!.DirectId)!;
        foreach (var build in match.Logic.BuildList.ToArray())
        {
            if (DirectAim.At(match.Core, side, direct, build) is not var (type, place))
                continue;
            var action = new PlayerAction(side.id, GameAction.UseCard, [card, type, place]) { clientId = "anna" };
            return match.Logic.HandleGameAction(action);
        }
        return null;
    }

    [Fact]
    public void OnlyCardsOfTheHandArePlayed()
    {
        var all = AllCards(Begin(seed: 1).Match);
        var played = new HashSet<int>();
        for (var seed = 1; seed <= 30; seed++)
        {
            var (match, anna) = Begin(seed, all);
            for (var minute = 0; minute < 10; minute++)
            {
                match.Run(minute * 60_000);
                anna.gold = 1000;
                var hand = anna.account.itemList.ToArray();
                Assert.All(hand, card => Assert.InRange(match.Tables.GetTool(card)!.Level, 1, minute / 2 + 1));

                Assert.All(all.Except(hand), card => Assert.Equal(Refused, Play(match, anna, card) ?? Refused));
                Assert.Equal(1000, anna.gold);

                var slot = minute % hand.Length;
                if (Play(match, anna, hand[slot]) is not { } answer)
                    continue;
                Assert.Equal("", answer);
                played.Add(hand[slot]);
            }
        }
        Assert.InRange(played.Count, all.Length / 2, all.Length);
    }

    [Fact]
    public void AHandDependsOnTheSeedOfTheMatch()
    {
        var all = AllCards(Begin(seed: 1).Match);
        string Hands(int seed) =>
            string.Join(' ', Begin(seed, all).Match.Logic.PlayerList.SelectMany(side => side.account.itemList));
        int[] seeds = [.. Enumerable.Range(1, 20)];
        Assert.Equal(seeds.Select(Hands), seeds.Select(Hands));
        Assert.Distinct(seeds.Select(Hands));
    }

    [Fact]
    public void TheDearerCardComesLaterAndMoreOften()
    {
        const int cheer = 33;
        const int hornets = 41;
        var drawn = new List<int>();
        for (var seed = 1; seed <= 50; seed++)
        {
            var (match, anna) = Begin(seed, cheer, hornets);
            Assert.Equal([cheer, cheer, cheer, cheer, cheer], anna.account.itemList);
            match.Run(120_000);
            anna.gold = 1000;
            for (var slot = 0; slot < GameLogicModule.CardModeHandSize; slot++)
            {
                Assert.Equal("", Play(match, anna, cheer));
                drawn.Add(anna.account.itemList[slot]);
                anna.account.itemList[slot] = hornets;
            }
        }
        Assert.InRange(drawn.Count(card => card == hornets) / (float)drawn.Count, 0.57, 0.77);
    }
}
