namespace Hexmarch.Tests;

using global::Game;
using global::Core.Defines;
using global::Game.Elements;
using Kiv;

/// <summary>
/// A plain but sound player for <see cref="GameDriver.Conquer"/>. It chooses talents, upgrades, takes the cheapest
/// building at the front, and throws everything at the enemy's capital once that is plenty.
/// </summary>
internal sealed class ScriptedPlayer(GameDriver game)
{
    /// <summary>Milliseconds in which troops reach a target, and in which it gets no second order.</summary>
    private const int MarchTime = 14_000;

    private readonly Dictionary<BuildElement, int> _attackedAt = [];

    /// <summary>Further talents stay owed.</summary>
    public int MostTalents { get; init; } = int.MaxValue;

    public void TakeTurn()
    {
        ChooseTalent();
        if (game.HasResult || game.OwnBuildings is not { Count: > 0 } own)
            return;
        var front = own.SelectMany(game.Neighbours).Where(build => !GameDriver.IsOwn(build)).ToList();
        // Where roads fork between two buildings, those are no neighbours.
        if (front.Count == 0)
            front = game.Buildings.FindAll(build => !GameDriver.IsOwn(build));

        // The capital raises most of the troops, so its upgrades come first.
        var home = game.OwnCapital;
        var upgrades = home.State.Level < 3 || front.TrueForAll(build => build.State.Relation != Relation.None);
        if (upgrades && PlayerService.single.CanAutoUpgradeBuilds() && game.Shows("HUD_UPGRADE_ALL"))
        {
            game.ClickUnlessOver("HUD_UPGRADE_ALL");
            return;
        }

        var capital = game.Buildings.Find(build =>
            build.State is { Relation: Relation.Enemy, Family: BuildFamily.Base }
        );
        if (capital is not null && own.Sum(Troops) >= Cost(capital) * 5 / 4)
            Attack(own, capital);
        else if (front.Where(IsNotUnderAttack).MinBy(Cost) is { } target && Senders(own, target) is { } senders)
            Attack([.. senders.Union(own.Where(IsFull))], target);
    }

    private void ChooseTalent()
    {
        var hud = game.Page.state["handle"];
        if (PlayerService.single.GetPlayerCardList().Length >= MostTalents)
            return;
        if (hud["levelUpShow"].Flag)
        {
            game.ClickUnlessOver("HUD_CHOOSE_TALENT");
            game.Settle();
        }
        if (hud["selectCardSimpleShow"].Flag && hud["refreshCardInfo"]["list"].Count > 0)
            game.ClickUnlessOver(hud["refreshCardInfo"]["list"][0]["name"].Text);
    }

    private static bool IsFull(BuildElement build) => Troops(build) >= build.State.AllHealth;

    private void Attack(List<BuildElement> senders, BuildElement target)
    {
        game.Drag([.. senders, target]);
        _attackedAt[target] = Global.gameTime;
    }

    private static int Troops(BuildElement build) => build.Data.BattleProp.Health;

    /// <summary>An enemy raises more troops, and sends help, while the attackers are on their way.</summary>
    private static int Cost(BuildElement target)
    {
        var defenders = Troops(target) * (100 + target.State.Attr.Defense) / 100;
        return target.State.Relation == Relation.None ? defenders + 8 : defenders * 3 / 2 + 30;
    }

    /// <summary>Null when all buildings together are too weak.</summary>
    private static List<BuildElement>? Senders(List<BuildElement> own, BuildElement target)
    {
        var senders = new List<BuildElement>();
        foreach (var build in own.OrderBy(build => (build.GetPosition() - target.GetPosition()).Length()))
        {
            senders.Add(build);
            if (senders.Sum(Troops) >= Cost(target))
                return senders;
        }
        return null;
    }

    private bool IsNotUnderAttack(BuildElement build) =>
        !_attackedAt.TryGetValue(build, out var time) || Global.gameTime > time + MarchTime;
}
