namespace Game.AiScript;

using Game.Basics;

/// <summary>Sends troops from several buildings at once against a building that they can take together.</summary>
public sealed partial class AiGameScript
{
    /// <summary>The force that a careful agent sends, in percent of the force needed.</summary>
    private const int SafeMargin = 130;

    /// <summary>From this time of the match, in milliseconds, a side saves troops for an attack on a capital.</summary>
    private const int LateGame = 360000;

    /// <summary>A side with more buildings need not save.</summary>
    private const int FewBuilds = 7;

    /// <summary>
    /// The longer a match lasts, the farther away attackers may be: one road more for each of these times.
    /// </summary>
    private const int MillisecondsPerRoad = 240000,
        MillisecondsPerCapitalRoad = 60000;

    /// <summary>The most buildings that join an attack that only weakens its target.</summary>
    private const int MaxSources = 8;

    /// <summary>The fill from which the agent's buildings count as full.</summary>
    private const float FullThreshold = 0.85f;

    /// <summary>After this time without an attack, one building attacks anyway.</summary>
    private const int LongestPause = 25000;

    private float _lastAttack;
    private readonly AttackPlanner _planner = new() { Share = 100 };

    /// <summary>
    /// Attacks what the match demands or a partner attacks, else a capital, since its fall defeats the owner, else the
    /// best target that can be taken.
    /// </summary>
    private bool Attack()
    {
        // A weak agent misjudges the force needed, either way.
        var error = _config.misjudgeRate * (2 * _ramdom.NextDouble() - 1);
        _planner.Margin = (int)(SafeMargin * (1 + error));
        _planner.IsSource = CanAttack;

        var wanted = _context.PriorityTargets;
        var joined = _context.GetTeamTarget(_aiInfo.id, _aiInfo.player);
        return wanted.Count > 0 && AttackOne(wanted.Contains, _config.searchDepth)
            || joined is not null && AttackOne(target => target == joined, _config.searchDepth)
            || AttackOne(TroopQueries.IsCapital, _config.searchDepth + (int)Now / MillisecondsPerCapitalRoad)
            || !SavesTroops() && AttackOne(null, _config.searchDepth + (int)Now / MillisecondsPerRoad)
            || IsFull() && WearDown(MaxSources)
            || Now >= _lastAttack + LongestPause && WearDown(1);
    }

    /// <summary>
    /// Late in a match, equal sides would take the same small buildings from each other for ever. Those who wait can
    /// storm a capital.
    /// </summary>
    private bool SavesTroops() => Now >= LateGame && AliveBuilds.Count() <= FewBuilds && !IsFull();

    private bool AttackOne(Func<GameBuild, bool>? isTarget, int roads)
    {
        _planner.IsTarget = isTarget;
        _planner.Roads = roads;
        List<GameBuild> sources = [];
        if (_planner.Search(_aiInfo.player, Logic, sources) is not { } target)
            return false;
        Send(sources, target);
        return true;
    }

    /// <summary>Full buildings produce nothing, so attack the weakest enemy even if it will not fall.</summary>
    private bool WearDown(int maxSources)
    {
        if (FrontEnemies().MinBy(enemy => TroopQueries.LossesAgainst(enemy)) is not { } target)
            return false;
        List<GameBuild> sources =
        [
            .. TroopQueries
                .FindNear(target, _aiInfo.player, _config.searchDepth + 1)
                .Where(CanAttack)
                .OrderByDescending(build => build.Troops)
                .Take(maxSources),
        ];
        if (sources.Count == 0)
            return false;
        Send(sources, target);
        return true;
    }

    /// <summary>A partner's building may stay empty: the troops that left it were only guests there.</summary>
    private bool CanAttack(GameBuild build) =>
        IsAvailable(build) && (!_aiInfo.player.IsSelf(build) || build.Fill >= _config.minHealthPercent);

    /// <summary>Sends all troops, but only a part of those in a threatened capital.</summary>
    private void Send(List<GameBuild> sources, GameBuild target)
    {
        Log(
            "[AiGameScript] Attack: id={0} target={1} sources={2}/{3}",
            _aiInfo.id,
            target.IdProp.Id,
            sources.Count,
            _aiInfo.list.Count
        );
        _lastAttack = Now;
        _context.SetAttackTarget(_aiInfo.id, _aiInfo.player, IsUnowned(target) ? null : target);
        _usedBuilds.UnionWith(sources.Select(build => build.IdProp.Id));
        foreach (var group in sources.GroupBy(source => TroopQueries.ShareOf(source, 1)))
        {
            object?[] ids = [.. group.Select(build => build.GetId())];
            SubmitAction(GameAction.MoreMove, ids, target.IdProp.Id, group.Key);
        }
    }

    /// <summary>The hostile buildings adjacent to the agent's.</summary>
    private List<GameBuild> FrontEnemies() =>
        [
            .. AliveBuilds
                .SelectMany(build => build.Builds.Where(next => !next.IsRuined && build.IsHostile(next)))
                .Distinct(),
        ];

    /// <summary>Shipyards and bare towers do not count: they never fill up, so the agent would wait for ever.</summary>
    private bool IsFull()
    {
        var troops = 0;
        var capacity = 0;
        foreach (var build in AliveBuilds)
        {
            if (!build.ProducesTroops)
                continue;
            troops += build.Troops;
            capacity += build.Capacity;
        }
        return capacity > 0 && troops >= FullThreshold * capacity;
    }
}
