namespace Game.AiScript;

using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>Chooses the round's target and the share of troops to send.</summary>
public sealed partial class AiGameScript
{
    /// <summary>How long an expansion target that could not be taken is ignored.</summary>
    private const float EXPANSION_FAIL_COOLDOWN = 15000;

    // Score penalties of an expansion target, in troops.
    private const float RoadPenalty = 400;
    private const float CellPenalty = 80;
    private const float UnreachablePenalty = 100000;

    /// <summary>Targets within this score of the best one may also be chosen.</summary>
    private const float ScoreTolerance = 50;
    private const int MaxChoices = 5;

    private readonly Dictionary<string, float> _expansionFailCooldown = [];

    private OrderedDictionary<GameBuild, int> _bfsCache = [];
    private int? _bfsIdentityHash;

    private sealed record Candidate(GameBuild Build, int Distance, float Troops, bool IsReachable, float Score);

    /// <summary>
    /// The distance in roads of each building from the agent's, up to the search depth. Paths pass only through its own
    /// team's buildings. Cached until a nearby building changes owner.
    /// </summary>
    private OrderedDictionary<GameBuild, int> BfsSearchBuilds()
    {
        var hash = ComputeIdentityHash();
        if (hash == _bfsIdentityHash)
            return _bfsCache;

        var found = new OrderedDictionary<GameBuild, int>();
        foreach (var build in AliveBuilds)
            found.TryAdd(build, 0);
        for (var i = 0; i < found.Count; i++)
        {
            var (build, distance) = found.GetAt(i);
            if (distance >= _config.searchDepth || distance > 0 && !IsPassable(build))
                continue;
            foreach (var next in build.Builds)
                found.TryAdd(next, distance + 1);
        }
        _bfsCache = found;
        _bfsIdentityHash = hash;
        return found;

        bool IsPassable(GameBuild build) => !IsUnowned(build) && _aiInfo.player.IsPartner(build);
    }

    private int ComputeIdentityHash()
    {
        var hash = 17;
        foreach (var build in OwnBuilds)
        {
            hash = unchecked(hash * 31 + build.GetIdentity());
            foreach (var next in build.Builds)
                hash = unchecked(hash * 31 + next.GetIdentity());
        }
        return hash;
    }

    /// <summary>
    /// The enemy adjacent to the most own buildings, the weakest on a tie. Weak agents may pick at random.
    /// </summary>
    private GameBuild? FindFocusTarget()
    {
        if (_context.PriorityTargets.Find(target => target is GameBuild && !target.IsRuined) is GameBuild wanted)
            return wanted;
        if (_context.GetTeamTarget(_aiInfo.id, _aiInfo.player) is GameBuild joined)
            return joined;

        var touches = new OrderedDictionary<GameBuild, int>();
        foreach (var build in AliveBuilds)
        {
            foreach (var next in build.Builds)
            {
                if (!IsUnowned(next) && build.IsEnemy(next))
                    touches[next] = touches.GetValueOrDefault(next) + 1;
            }
        }

        if (touches.Count == 0 && _config.searchDepth >= 2)
        {
            foreach (var (build, distance) in BfsSearchBuilds())
            {
                if (distance != 0 && !IsUnowned(build) && _aiInfo.list.Exists(own => own.IsEnemy(build)))
                    touches.Add(build, 0);
            }
        }

        if (touches.Count == 0)
            return null;
        return _ramdom.NextDouble() > _config.targetQuality
            ? touches.GetAt(_ramdom.Next(0, touches.Count)).Key
            : touches.OrderByDescending(entry => entry.Value).ThenBy(entry => entry.Key.Troops).First().Key;
    }

    /// <summary>An unowned building that is near, weakly defended and within reach of enough troops.</summary>
    private GameBuild? FindExpansionTarget()
    {
        var centre = FindCentre();
        List<Candidate> targets = [];
        foreach (var (build, distance) in BfsSearchBuilds())
        {
            if (distance == 0 || !IsUnowned(build) || _expansionFailCooldown.GetValueOrDefault(build.IdProp.Id) > Now)
                continue;
            var incoming = GetIncomingForce(build.IdProp.Id);
            var left = Math.Max(0, build.Troops - incoming);
            if (incoming > 0 && left <= 0)
            {
                Log(
                    "[AiGameScript.Expansion] id={0} skip target={1} hp={2:F0} incoming={3:F0} (够了)",
                    _aiInfo.id,
                    build.IdProp.Id,
                    build.Troops,
                    incoming
                );
                continue;
            }
            var isReachable = AdjacentEligibleForce(build) >= left + 1;
            var cells = centre is { } middle ? HexCube.Distance(middle, build.GetPosition()) : 0;
            var penalty = distance * RoadPenalty + (isReachable ? 0 : UnreachablePenalty) + cells * CellPenalty;
            targets.Add(new(build, distance, left, isReachable, left + penalty));
        }
        if (targets.Count == 0)
            return null;

        StableSort.Sort(targets, (a, b) => a.Score.CompareTo(b.Score));
        var topK = Math.Min(
            MaxChoices,
            targets.TakeWhile(candidate => candidate.Score <= targets[0].Score + ScoreTolerance).Count()
        );
        var roll = _ramdom.NextDouble();
        var index = Math.Min(topK - 1, (int)(roll * roll * topK));
        var chosen = targets[index];
        Log(
            "[AiGameScript.Expansion] id={0} target={1} dist={2} effHp={3:F0} reachable={4} (top{5} 选 {6})",
            _aiInfo.id,
            chosen.Build.IdProp.Id,
            chosen.Distance,
            chosen.Troops,
            chosen.IsReachable,
            topK,
            index
        );
        return chosen.Build;
    }

    /// <summary>The capital's cell, or else the mean position of the remaining buildings.</summary>
    private Vector2Int? FindCentre()
    {
        if (_aiInfo.player.baseBuild is { } capital && !capital.IsRuined)
            return capital.GetPosition();
        Vector2Int[] cells = [.. AliveBuilds.Select(build => build.GetPosition())];
        return cells.Length == 0
            ? null
            : new Vector2Int(cells.Sum(cell => cell.X) / cells.Length, cells.Sum(cell => cell.Y) / cells.Length);
    }

    /// <summary>The troops that adjacent own buildings could send to a building.</summary>
    private float AdjacentEligibleForce(GameBuild target) =>
        StrongestOf(target.Builds.Where(next => IsOwnIntact(next) && IsHalfFull(next)).Select(next => next.Troops));

    private bool IsOwnIntact(GameBuild build) => build.GetIdentity() == _aiInfo.player.GetIdentity() && !build.IsRuined;

    private static bool IsHalfFull(GameBuild build) => build.Troops >= 0.5f * build.Capacity;

    /// <summary>The emptiest neighbour of the agent's team, or else a farther building that needs help.</summary>
    private GameBuild? FindSupportTarget()
    {
        var next = Emptiest(
            AliveBuilds.SelectMany(build => build.Builds.Where(next => build.IsPartner(next))),
            below: float.PositiveInfinity
        );
        if (next is not null || _config.searchDepth < 2)
            return next;
        return Emptiest(
            BfsSearchBuilds()
                .Where(entry =>
                    entry.Value != 0 && !IsUnowned(entry.Key) && _aiInfo.list.Exists(own => own.IsPartner(entry.Key))
                )
                .Select(entry => entry.Key),
            below: 0.6f
        );
    }

    private static GameBuild? Emptiest(IEnumerable<GameBuild> builds, float below)
    {
        GameBuild? emptiest = null;
        foreach (var build in builds)
        {
            if (!build.IsRuined && build.Capacity > 0 && build.Fill < below)
            {
                emptiest = build;
                below = build.Fill;
            }
        }

        return emptiest;
    }

    private float DecidePre()
    {
        if (_config.difficulty == AiDifficulty.Easy)
            return 1;
        var roll = (float)_ramdom.NextDouble();
        var fill = _roundTarget?.Fill ?? -1;
        return _currentStrategy switch
        {
            AiBehavior.Expansion when AliveBuilds.Count() < 5 => 1,
            AiBehavior.Expansion => _config.difficulty == AiDifficulty.Normal
                ? 0.85f + 0.15f * roll
                : 0.8f + 0.2f * roll,
            AiBehavior.Attack => fill is >= 0 and < 0.25f && _config.targetQuality > 0.5f ? 0.7f : 1,
            AiBehavior.Defense => 0.5f + 0.2f * roll,
            AiBehavior.Support => fill switch
            {
                < 0 => 0.5f,
                < 0.3f => 1,
                < 0.6f => 0.8f,
                _ => 0.6f,
            },
            _ => _config.RandomPre(_ramdom),
        };
    }
}
