namespace Game.AiScript;

using Game.Basics;
using Hexmarch;

/// <summary>Troops set out from several buildings at once, and their number is remembered until they arrive.</summary>
public sealed partial class AiGameScript
{
    private const float INCOMING_TTL = 8000;

    private readonly Dictionary<string, (float Force, float Expiry)> _targetIncoming = [];

    /// <summary>Sends troops as soon as the round is planned. False when nobody can go and the round is over.</summary>
    private bool Dispatch(GameBuild target)
    {
        if (_currentStrategy == AiBehavior.Expansion)
        {
            if (ExecuteMoreMove([.. AliveBuilds.Where(build => build.Builds.Contains(target))], target, 1))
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
    /// The own buildings that are nearest to the target, counted in roads through own land, and those hardly farther
    /// away.
    /// </summary>
    private List<GameBuild> FindSources(GameBuild target)
    {
        const int Farther = 2;
        var distances = target.Around(IsOwnStanding, _config.searchDepth + Farther).ToDictionary();
        var farthest = distances.Count == 0 ? -1 : distances.Values.Min() + Farther;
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
            farthest < 0 ? -1 : farthest - Farther,
            farthest,
            sources.Count,
            _aiInfo.list.Count
        );
        return sources;
    }

    /// <summary>
    /// Several buildings send the same share. Open land gets just as many as are needed to take it, or nobody goes.
    /// </summary>
    private bool ExecuteMoreMove(List<GameBuild> candidates, GameBuild target, float pre)
    {
        const int FewestSources = 2;
        List<GameBuild> sources =
        [
            .. candidates.Where(build =>
                IsHalfFull(build) && (IsUnowned(target) || build.Troops >= _config.minHealthPercent * build.Room)
            ),
        ];
        if (sources.Count == 0)
            return false;

        var count = Math.Min(MostSources, sources.Count);
        if (IsUnowned(target))
        {
            StableSort.Sort(sources, (a, b) => b.Troops.CompareTo(a.Troops));
            var most = count;
            var need = (float)target.Troops + 1;
            count = Math.Min(FewestSources, most);
            float sum = sources.Take(count).Sum(build => build.Troops);
            while (sum < need && count < most)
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
                var enough = Math.Min(1, need / Math.Max(sum, 1));
                Log(
                    "[AiGameScript.MoreMove] id={0} bump pre {1:F2}→{2:F2} target={3} (avail={4:F0} need={5:F0} sources={6})",
                    _aiInfo.id,
                    pre,
                    enough,
                    target.IdProp.Id,
                    sum,
                    need,
                    count
                );
                pre = enough;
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
        if (!_targetIncoming.TryGetValue(targetId, out var coming))
            return 0;
        if (coming.Expiry > Now)
            return coming.Force;
        _targetIncoming.Remove(targetId);
        return 0;
    }

    private void RegisterIncoming(string targetId, float force) =>
        _targetIncoming[targetId] = (GetIncomingForce(targetId) + force, Now + INCOMING_TTL);

    private static object?[] Ids(params IEnumerable<GameBuild> builds) => [.. builds.Select(build => build.GetId())];
}
