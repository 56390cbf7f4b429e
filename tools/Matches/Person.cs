namespace Hexmarch.Matches;

using Core;
using Core.Basics;
using Core.Defines;
using Game;
using Game.Basics;
using Kiv;

/// <summary>
/// A scripted player who thinks now and then and gives the commands of the HUD's buttons. Nobody is a clock: with equal pauses, a second
/// more or less in a computer's graph decided all duels on a map.
/// </summary>
public abstract class Person(ComputerMatch match, int side, int secondsPerThought)
{
    private const int LongestMatch = 1800;
    private const int Heroes = 6;

    private readonly SeededRandom _random = new(match.Seed + side);
    private int _nextThought;

    /// <summary>Called after every frame.</summary>
    public void Look()
    {
        if (match.Seconds < _nextThought)
            return;
        if (_nextThought > 0)
            Think();
        var spread = secondsPerThought / 3;
        _nextThought = match.Seconds + secondsPerThought + _random.Next(-spread, spread + 1);
    }

    protected abstract void Think();

    protected ComputerMatch Match => match;

    protected IEnumerable<GameBuild> Own => Player.buildList;

    /// <summary>What the battle's goal names: the map's target, or else every enemy capital, or the rebels where they are alone.</summary>
    protected IEnumerable<GameBuild> Goals()
    {
        if (match.Logic.TargetBuild is { } target)
            return [target];
        var rivals = match.Sides.Where(other => other.live && !other.IsPartner(Player)).ToList();
        return rivals.Count > 0
            ? rivals.Select(other => other.baseBuild).OfType<GameBuild>()
            : match.Logic.BuildList.Where(build => build.ParentKey == BuildFamily.Rebel && Player.IsEnemy(build));
    }

    protected static int Troops(Build build) => build.BattleProp.Health;

    /// <summary>Recruits the hero, revives him, and sends him to a building when he rests in one and is well.</summary>
    protected void LeadHero(Func<GameUnit, Build?> findGoal, int leastHealthPercent)
    {
        if (Player.heroUnit is not [var hero, ..])
            Order(GameAction.UnitRecruit, Player.account.heroMap.Keys.First());
        else if (hero.status == GameUnitStatus.Die)
            Order(GameAction.UnitRevive, hero.IdProp.Id);
        else if (IsReady(hero, leastHealthPercent) && findGoal(hero) is { } goal)
            Order(GameAction.UnitMove, hero.IdProp.Id, goal.GetId());
    }

    private static bool IsReady(GameUnit hero, int leastHealthPercent) =>
        hero.status == GameUnitStatus.Free
        && 100 * hero.BattleProp.Health >= leastHealthPercent * hero.BattleProp.AllHealth;

    protected Build? NearestCapital(MapObject from) =>
        Goals().MinBy(capital => HexCube.Distance(capital.GetPosition(), from.GetPosition()));

    protected void Order(GameAction action, params object?[] data) =>
        match.Core.GetModule<FrameModule>()!.AddAction(new PlayerAction(side, action, data).ToObject());

    /// <summary>The button "All-out attack".</summary>
    protected void AttackWithAll(Build target) => Order(GameAction.AllMove, target.GetId(), 1f);

    protected GamePlayer Player => match.Logic.GetPlayer(side)!;

    /// <summary>How often a person in the first seat wins against one difficulty, alone or with partners of the same.</summary>
    public static void Print(Seat person, string name, Battlefield[] fields, AiMode mode, int count, bool codeAgents)
    {
        var all = 0;
        var won = 0;
        var chance = 0.0;
        foreach (var field in fields.Where(field => field.Seats >= 2 || field.IsOfCampaign))
        {
            var matches = new ComputerMatch[count];
            Parallel.For(0, count, i => matches[i] = Play(person, field, mode, seed: i + 1, codeAgents));
            var wins = matches.Count(match => match.StatusOfFirst() == GamePlayer.Status.Success);
            Console.WriteLine(
                $"{field.Name}: wins {wins} of {count}, {string.Join(' ', matches.Select(match => match.Seconds).Order().Select(ComputerMatch.Clock))}"
            );
            all += count;
            chance += (double)count * field.SizeOfTeam(0) / field.Seats;
            won += wins;
        }
        Console.WriteLine($"a {name} beats {mode} in {won} of {all} matches; equals would win {chance:0}");
    }

    /// <summary>A person in the first seat against one difficulty, until he has won or lost.</summary>
    public static ComputerMatch Play(Seat person, Battlefield field, AiMode mode, int seed, bool codeAgents = false)
    {
        // Computers recruit one of all heroes, as the game gives them to them.
        var opponents = Enumerable
            .Range(1, field.Seats - 1)
            .Select(at => new Seat(mode, field.CharacterOf(at), Hero: 1 + (seed + at) % Heroes));
        var match = new ComputerMatch(field, [person, .. opponents], seed, codeAgents);
        while (match.Seconds < LongestMatch && match.StatusOfFirst() == GamePlayer.Status.Playing)
            match.Step();
        return match;
    }
}
