namespace Hexmarch.Matches;

using Core;
using Core.Defines;
using Game;
using Game.Basics;
using Game.Defines;

/// <summary>
/// What twenty gold a minute are worth when they buy always the same item or badge, against an equal opponent without them.
/// The higher the rate, the cheaper the item is for what it does. The win rates of <see cref="Balance"/> cannot tell: who
/// leads buys more.
/// </summary>
public static class Worth
{
    private const int FirstMinute = 60;

    /// <summary>About what a side earns in the middle of a match.</summary>
    private const int SecondsPerGold = 3;
    private const int Longest = 1200;

    private static readonly GameCoreManager Tables = GameCoreManager.single;
    private static readonly Battlefield[] Fields = [.. Battlefield.All.Where(field => field.Seats == 2)];

    public static void Print(int count)
    {
        Tool[] goods = [.. Tables.GetAll<Tool>().Where(row => row.Show)];
        var scores = new double[goods.Length * count];
        Parallel.For(0, scores.Length, i => scores[i] = Score(goods[i / count], i % count));
        var rates = scores.Chunk(count).Select(rate => 100 * rate.Average());
        // Two standard deviations.
        var margin = 100 / Math.Sqrt(count);
        foreach (var (rate, item) in rates.Zip(goods).OrderByDescending(entry => entry.First))
        {
            Console.WriteLine(
                $"{Balance.NameOf(item), -24} {item.Buy, 3} gold: the side with it wins {rate:0} % ±{margin:0}"
            );
        }
    }

    /// <summary>1 if the side with the gifts wins, 0 if it loses, a half while nobody has won.</summary>
    private static double Score(Tool item, int number)
    {
        // Each match is played twice, with the gifts for either side.
        var receiver = number % 2 + 1;
        var pair = number / 2;
        var match = new ComputerMatch(Fields[pair % Fields.Length], [new(AiMode.Hard), new(AiMode.Hard)], pair + 1);
        var interval = item.Buy * SecondsPerGold;
        var nextGift = FirstMinute + interval;
        match.Play(
            Longest,
            () =>
            {
                if (match.Seconds < nextGift)
                    return;
                nextGift += interval;
                Give(match, receiver, item);
            }
        );
        if (match.Winner is not { } winner)
            return 0.5;
        return winner.id == receiver ? 1 : 0;
    }

    private static void Give(ComputerMatch match, int receiver, Tool item)
    {
        var side = match.Logic.GetPlayer(receiver)!;
        var action = item.Type == "install" ? Install(side, item) : Buy(side, item);
        if (action is not { } bought)
            return;
        side.gold += item.Buy;
        match.Core.GetModule<FrameModule>()!.AddAction(bought.ToObject());
    }

    private static PlayerAction? Buy(GamePlayer side, Tool item) =>
        side.account.itemList.Contains(0) ? new(side.id, GameAction.BuyItem, [item.Id]) : null;

    /// <summary>Into the side's strongest building that has no badge and gains by this one.</summary>
    private static PlayerAction? Install(GamePlayer side, Tool badge) =>
        side
            .buildList.Where(build =>
                build.toolId == 0 && Tables.GetBuild(build.MapProp.Key) is { } row && badge.Helps(row)
            )
            .MaxBy(build => build.BattleProp.Health)
            is { } place
            ? new(side.id, GameAction.BuyItemToBuild, [badge.Id, place.GetId()])
            : null;
}
