namespace Game.AiScript;

using Game.Basics;

/// <summary>Sends troops from several buildings at once and tracks the troops that are on their way.</summary>
public sealed partial class AiGameScript
{
    /// <summary>How long troops on their way to a building count.</summary>
    private const float INCOMING_TTL = 8000;

    /// <summary>The most buildings that attack an enemy's building together.</summary>
    private const int MaxAttackers = 8;

    private readonly Dictionary<string, (float Force, float Expiry)> _targetIncoming = [];

    /// <summary>Sends troops to the round's target. Returns false if none can go.</summary>
    private bool Dispatch(GameBuild target)
    {
        var isExpansion = _currentStrategy == AiBehavior.Expansion;
        if (isExpansion && ExecuteMoreMove(AliveBuilds.Where(build => build.Builds.Contains(target)), target, 1))
            return true;
        // All that lies next to a free building may be shipyards, which produce nothing.
        if (ExecuteMoreMove(FindSources(target), target, _roundPre))
            return true;
        // Attacks wait as well, or each round would choose the same target that nobody can reach.
        _expansionFailCooldown[target.IdProp.Id] = Now + EXPANSION_FAIL_COOLDOWN;
        if (isExpansion)
        {
            Log(
                "[AiGameScript] Expansion dispatch failed: id={0} target={1} → 冷却{2:F0}ms 本轮转升级",
                _aiInfo.id,
                target.IdProp.Id,
                EXPANSION_FAIL_COOLDOWN
            );
        }
        return false;
    }

    /// <summary>
    /// The own buildings nearest to the target by roads through own territory, and those some roads farther: in a large
    /// country the full ones lie far behind the front.
    /// </summary>
    private List<GameBuild> FindSources(GameBuild target)
    {
        const int ExtraRoads = 8;
        var distances = target.Around(IsOwnIntact, _config.searchDepth + ExtraRoads).ToDictionary();
        var nearest = distances.Count == 0 ? -1 : distances.Values.Min();
        var farthest = distances.Count == 0 ? -1 : nearest + ExtraRoads;
        List<GameBuild> sources =
        [
            .. AliveBuilds.Where(build => distances.TryGetValue(build, out var distance) && distance <= farthest),
        ];
        if (sources.Count == 0)
            sources = [.. AliveBuilds];
        Log(
            "[AiGameScript.Dispatch] id={0} target={1} minDist={2} allowMax={3} sources={4}/{5}",
            _aiInfo.id,
            target.IdProp.Id,
            nearest,
            farthest,
            sources.Count,
            _aiInfo.list.Count
        );
        return sources;
    }

    /// <summary>
    /// Sends the same share from the strongest buildings, as many as the target takes: a few weak ones would only be beaten
    /// one by one. Returns false if none can go, or if they are too weak for an unowned target.
    /// </summary>
    private bool ExecuteMoreMove(IEnumerable<GameBuild> candidates, GameBuild target, float pre)
    {
        var isUnowned = IsUnowned(target);
        var leastFill = isUnowned ? 0.5f : Math.Max(0.5f, _config.minHealthPercent);
        List<GameBuild> sources =
        [
            .. candidates
                .Where(build => IsAvailable(build) && build.Troops >= leastFill * build.Capacity)
                .OrderByDescending(build => build.Troops)
                .Take(isUnowned ? MaxSources : MaxAttackers),
        ];
        var need = ForceFor(target);
        if (sources.Count == 0 || need <= 0)
            return false;

        var count = Math.Min(isUnowned ? 2 : 1, sources.Count);
        float force = sources.Take(count).Sum(build => build.Troops);
        while (force < need && count < sources.Count)
            force += sources[count++].Troops;
        sources.RemoveRange(count, sources.Count - count);
        if (isUnowned && force < need)
        {
            Log(
                "[AiGameScript.MoreMove] id={0} skip target={1} 总兵力 {2:F0} 不足 目标 {3:F0}",
                _aiInfo.id,
                target.IdProp.Id,
                force,
                target.Troops
            );
            return false;
        }
        if (force * pre < need)
        {
            var raised = Math.Min(1, need / Math.Max(force, 1));
            Log(
                "[AiGameScript.MoreMove] id={0} bump pre {1:F2}→{2:F2} target={3} (avail={4:F0} need={5:F0} sources={6})",
                _aiInfo.id,
                pre,
                raised,
                target.IdProp.Id,
                force,
                need,
                count
            );
            pre = raised;
        }

        _usedBuilds.UnionWith(sources.Select(build => build.IdProp.Id));
        RegisterIncoming(target.IdProp.Id, pre * force);
        // A threatened capital keeps a garrison, so it gets an order of its own.
        foreach (var group in sources.GroupBy(build => TroopQueries.ShareOf(build, pre)))
            SubmitAction(GameAction.MoreMove, Ids(group), target.IdProp.Id, group.Key);
        return true;
    }

    /// <summary>
    /// The troops that are missing to take a building, or that a building of the own team has room for.
    /// </summary>
    private float ForceFor(GameBuild target)
    {
        const float Margin = 1.5f;
        const int SecondsOnTheWay = 20;
        if (IsUnowned(target))
            return target.Troops + 1;
        if (!IsIntactEnemy(target))
            return target.Capacity - target.Troops;
        // Troops that arrive after the building has fallen find it full, and turn back.
        var marching = TroopQueries.IncomingTroops(Logic, _aiInfo.player.IsPartner).GetValueOrDefault(target);
        return Margin * (TroopQueries.LossesAgainst(target, SecondsOnTheWay) + 1) - marching;
    }

    private float GetIncomingForce(string targetId)
    {
        if (!_targetIncoming.TryGetValue(targetId, out var incoming))
            return 0;
        if (incoming.Expiry > Now)
            return incoming.Force;
        _targetIncoming.Remove(targetId);
        return 0;
    }

    private void RegisterIncoming(string targetId, float force) =>
        _targetIncoming[targetId] = (GetIncomingForce(targetId) + force, Now + INCOMING_TTL);

    private static object?[] Ids(params IEnumerable<GameBuild> builds) => [.. builds.Select(build => build.GetId())];
}
