namespace Hexmarch.Matches;

using Core;
using Core.Basics;
using Core.Defines;
using Game;
using Game.Basics;

/// <summary>
/// A person in their first matches: one thought every ten seconds, and only what the first lessons teach. They click an
/// enemy capital and choose "All-out attack" if they have far more troops; or drag all troops of one building to a neighbour
/// that shows a smaller number; or press "Upgrade all". They use no skills, items, talents, heroes or machines.
/// </summary>
public sealed class Newcomer(ComputerMatch match, int side)
{
    private const int SecondsPerThought = 10;
    private const int FarMore = 3;
    private const int LongestMatch = 1800;

    private int _nextThought = SecondsPerThought;

    /// <summary>Called after every frame.</summary>
    public void Look()
    {
        if (match.Seconds < _nextThought)
            return;
        _nextThought = match.Seconds + SecondsPerThought;
        GameBuild[] own = [.. match.Logic.GetPlayer(side)!.buildList.OfType<GameBuild>().OrderByDescending(Troops)];
        var all = own.Sum(Troops);
        if (Capitals().FirstOrDefault(capital => all > FarMore * Troops(capital)) is { } weak)
        {
            Order(GameAction.MoreMove, own.Select(build => (object?)build.GetId()).ToArray(), weak.GetId(), 1f);
            return;
        }
        foreach (var build in own)
        {
            var target = build.Builds.Where(build.IsEnemy).MinBy(Troops);
            if (target is not null && Troops(target) < Troops(build))
            {
                Order(GameAction.Move, build.GetId(), target.GetId(), 1f);
                return;
            }
        }
        Order(GameAction.AutoUpgradeBuilds);
    }

    private IEnumerable<GameBuild> Capitals() =>
        match
            .Sides.Where(other => other.live && !other.IsPartner(match.Logic.GetPlayer(side)!))
            .Select(other => other.baseBuild)
            .OfType<GameBuild>();

    private static int Troops(Build build) => build.BattleProp.Health;

    private void Order(GameAction action, params object?[] data) =>
        match.Core.GetModule<FrameModule>()!.AddAction(new PlayerAction(side, action, data).ToObject());

    /// <summary>How often a newcomer in the first seat wins against one difficulty.</summary>
    public static void Print(Battlefield[] fields, AiMode mode, int count, bool codeAgents)
    {
        var all = 0;
        var won = 0;
        var chance = 0.0;
        foreach (var field in fields.Where(field => field.Seats >= 2))
        {
            var matches = new ComputerMatch[count];
            Parallel.For(0, count, i => matches[i] = Play(field, mode, seed: i + 1, codeAgents));
            var wins = matches.Count(match => match.Winner?.id == 1);
            Console.WriteLine(
                $"{field.Name}: wins {wins} of {count}, {string.Join(' ', matches.Select(match => match.Seconds).Order().Select(ComputerMatch.Clock))}"
            );
            all += count;
            chance += (double)count / field.Seats;
            won += wins;
        }
        Console.WriteLine($"a newcomer beats {mode} in {won} of {all} matches; equals would win {chance:0}");
    }

    private static ComputerMatch Play(Battlefield field, AiMode mode, int seed, bool codeAgents)
    {
        Seat[] seats = [Seat.Newcomer, .. Enumerable.Repeat(new Seat(mode), field.Seats - 1)];
        return new ComputerMatch(field, seats, seed, codeAgents).Play(LongestMatch);
    }
}
