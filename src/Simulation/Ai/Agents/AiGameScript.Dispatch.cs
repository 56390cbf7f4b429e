namespace Game.AiScript;

using Game.Basics;
using Hexmarch;

/// <summary>Sends troops from several buildings at once and tracks the troops that are on their way.</summary>
public sealed partial class AiGameScript
{
    private const float INCOMING_TTL = 8000;

    private readonly Dictionary<string, (float Force, float Expiry)> _targetIncoming = [];

    /// <summary>
    /// Sends the round's first troops. Returns false if no building can send and the round is abandoned.
    /// </summary>
    private bool Dispatch(GameBuild target)
    {
        if (_currentStrategy == AiBehavior.Expansion)
        {
            if (ExecuteMoreMove([.. AliveBuilds.Where(build => build.Builds.Contains(target))], target, 1))
                return true;
            // The adjacent buildings may produce nothing. Full buildings behind them have nothing to wait for.
            if (IsFull() && ExecuteMoreMove(FindSources(target), target, 1))
                return true;
            Log(
                "[AiGameScript] Expansion dispatch failed: id={0} target={1} → 冷却{2:F0}ms 本轮转升级",
                _aiInfo.id,
                target.IdProp.Id,
                EXPANSION_FAIL_COOLDOWN
            );
            _expansionFailCooldown[target.IdProp.Id] = Now + EXPANSION_FAIL_COOLDOWN;
            _roundTarget = null;
            return true;
        }

        if (ExecuteMoreMove(FindSources(target), target, _roundPre))
            return true;
        _remainingActions = 0;
        _nextThinkTime = Now + RetryThink;
        Log("[AiGameScript] Skip retry: id={0} next think in 5000ms", _aiInfo.id);
        return false;
    }

    /// <summary>
    /// The own buildings nearest to the target by roads through own territory, and those up to two roads farther.
    /// </summary>
    private List<GameBuild> FindSources(GameBuild target)
    {
        const int ExtraRoads = 2;
        var distances = target.Around(IsOwnIntact, _config.searchDepth + ExtraRoads).ToDictionary();
        var maxRoads = distances.Count == 0 ? -1 : distances.Values.Min() + ExtraRoads;
        List<GameBuild> sources =
        [
            .. AliveBuilds.Where(build => distances.TryGetValue(build, out var distance) && distance <= maxRoads),
        ];
        if (sources.Count == 0)
            sources = [.. AliveBuilds];
        Log(
            "[AiGameScript.Dispatch] id={0} target={1} minDist={2} allowMax={3} sources={4}/{5}",
            _aiInfo.id,
            target.IdProp.Id,
            maxRoads < 0 ? -1 : maxRoads - ExtraRoads,
            maxRoads,
            sources.Count,
            _aiInfo.list.Count
        );
        return sources;
    }

    /// <summary>
    /// Sends the same share from several buildings. An unowned target gets just enough troops to take it, or none.
    /// </summary>
    private bool ExecuteMoreMove(List<GameBuild> candidates, GameBuild target, float pre)
    {
        const int MinSources = 2;
        List<GameBuild> sources =
        [
            .. candidates.Where(build =>
                IsHalfFull(build) && (IsUnowned(target) || build.Troops >= _config.minHealthPercent * build.Capacity)
            ),
        ];
        if (sources.Count == 0)
            return false;

        var count = Math.Min(MaxSources, sources.Count);
        if (IsUnowned(target))
        {
            StableSort.Sort(sources, (a, b) => b.Troops.CompareTo(a.Troops));
            var maxCount = count;
            var need = (float)target.Troops + 1;
            count = Math.Min(MinSources, maxCount);
            float sum = sources.Take(count).Sum(build => build.Troops);
            while (sum < need && count < maxCount)
                sum += sources[count++].Troops;
            if (sum < need)
            {
                Log(
                    "[AiGameScript.MoreMove] id={0} skip target={1} 总兵力 {2:F0} 不足 目标 {3:F0}",
                    _aiInfo.id,
                    target.IdProp.Id,
                    sum,
                    target.Troops
                );
                return false;
            }
            if (sum * pre < need)
            {
                var raisedShare = Math.Min(1, need / Math.Max(sum, 1));
                Log(
                    "[AiGameScript.MoreMove] id={0} bump pre {1:F2}→{2:F2} target={3} (avail={4:F0} need={5:F0} sources={6})",
                    _aiInfo.id,
                    pre,
                    raisedShare,
                    target.IdProp.Id,
                    sum,
                    need,
                    count
                );
                pre = raisedShare;
            }
        }

        sources.RemoveRange(count, sources.Count - count);
        _usedBuilds.UnionWith(sources.Select(build => build.IdProp.Id));
        RegisterIncoming(target.IdProp.Id, sources.Sum(build => pre * build.Troops));
        SubmitAction(GameAction.MoreMove, Ids(sources), target.IdProp.Id, pre);
        return true;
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
