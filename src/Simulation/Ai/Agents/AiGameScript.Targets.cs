namespace Game.AiScript;

using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>Chooses the round's target and the share of troops to send.</summary>
public sealed partial class AiGameScript
{
    /// <summary>How long a target that could not be taken is ignored.</summary>
    private const float EXPANSION_FAIL_COOLDOWN = 15000;

    // What an expansion target must be better by, in troops, to make up for its distance.
    private const float RoadPenalty = 400;
    private const float CellPenalty = 80;
    private const float BarrenPenalty = 800;
    private const float UnreachablePenalty = 100000;

    /// <summary>Targets within this score of the best one may also be chosen.</summary>
    private const float ScoreTolerance = 50;
    private const int MaxChoices = 5;

    /// <summary>The most buildings that attack together.</summary>
    private const int MaxSources = 4;

    /// <summary>A building below this share of its capacity needs help.</summary>
    private const float LowFill = 0.6f;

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
            if (distance >= _config.searchDepth || IsUnowned(build) || !_aiInfo.player.IsPartner(build))
                continue;
            foreach (var next in build.Builds)
                found.TryAdd(next, distance + 1);
        }
        _bfsCache = found;
        _bfsIdentityHash = hash;
        return found;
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

    /// <summary>An unowned building that is near, weakly defended and within reach of enough troops.</summary>
    private GameBuild? FindExpansionTarget()
    {
        var centre = FindCentre();
        List<Candidate> targets = [];
        foreach (var (build, distance) in BfsSearchBuilds())
        {
            if (distance == 0 || !IsUnowned(build) || !CanTry(build))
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
            // Who takes gates and shipyards first is overrun by those who took villages.
            if (!build.ProducesTroops)
                penalty += BarrenPenalty;
            targets.Add(new(build, distance, left, isReachable, left + penalty));
        }
        if (targets.Count == 0)
            return null;

        StableSort.Sort(targets, (a, b) => a.Score.CompareTo(b.Score));
        var choices = targets
            .Take(MaxChoices)
            .TakeWhile(candidate => candidate.Score <= targets[0].Score + ScoreTolerance)
            .Count();
        // The square favours the best.
        var roll = _ramdom.NextDouble();
        var index = (int)(roll * roll * choices);
        var chosen = targets[index];
        Log(
            "[AiGameScript.Expansion] id={0} target={1} dist={2} effHp={3:F0} reachable={4} (top{5} 选 {6})",
            _aiInfo.id,
            chosen.Build.IdProp.Id,
            chosen.Distance,
            chosen.Troops,
            chosen.IsReachable,
            choices,
            index
        );
        return chosen.Build;
    }

    /// <summary>The capital's cell, or else the mean position of the remaining buildings.</summary>
    private Vector2Int? FindCentre()
    {
        if (_aiInfo.player.baseBuild is { IsRuined: false } capital)
            return capital.GetPosition();
        Vector2Int[] cells = [.. AliveBuilds.Select(build => build.GetPosition())];
        return cells.Length == 0
            ? null
            : new Vector2Int(cells.Sum(cell => cell.X) / cells.Length, cells.Sum(cell => cell.Y) / cells.Length);
    }

    /// <summary>The troops that adjacent own buildings could send to a building.</summary>
    private float AdjacentEligibleForce(GameBuild target) =>
        target
            .Builds.Where(next => IsOwnIntact(next) && next.Troops >= 0.5f * next.Capacity)
            .Select(next => next.Troops)
            .OrderDescending()
            .Take(MaxSources)
            .Sum();

    private bool IsOwnIntact(GameBuild build) => build.GetIdentity() == _aiInfo.player.GetIdentity() && !build.IsRuined;

    /// <summary>
    /// An adjacent capital, since its fall defeats the owner; else the enemy adjacent to the most own buildings, the weakest
    /// on a tie. What produces troops comes first: shipyards change hands for ever. Weak agents may pick at random.
    /// </summary>
    private GameBuild? FindFocusTarget()
    {
        if (_context.PriorityTargets.Find(target => target is GameBuild && !target.IsRuined) is GameBuild wanted)
            return wanted;
        if (_context.GetTeamTarget(_aiInfo.id, _aiInfo.player) is GameBuild joined && CanTry(joined))
            return joined;

        var touches = new OrderedDictionary<GameBuild, int>();
        foreach (var next in AliveBuilds.SelectMany(build => build.Builds))
        {
            if (IsIntactEnemy(next) && CanTry(next))
                touches[next] = touches.GetValueOrDefault(next) + 1;
        }
        if (touches.Count == 0 && _config.searchDepth >= 2)
        {
            foreach (var (build, _) in BfsSearchBuilds().Where(entry => IsIntactEnemy(entry.Key)))
                touches.Add(build, 0);
        }

        if (touches.Count == 0)
            return null;
        if (touches.Keys.FirstOrDefault(TroopQueries.IsCapital) is { } capital)
            return capital;
        return _ramdom.NextDouble() > _config.targetQuality
            ? touches.GetAt(_ramdom.Next(0, touches.Count)).Key
            : touches
                .OrderByDescending(entry => entry.Key.ProducesTroops)
                .ThenByDescending(entry => entry.Value)
                .ThenBy(entry => entry.Key.Troops)
                .First()
                .Key;
    }

    private bool CanTry(GameBuild target) => _expansionFailCooldown.GetValueOrDefault(target.IdProp.Id) <= Now;

    private bool IsIntactEnemy(GameBuild build) => !IsUnowned(build) && _aiInfo.player.IsEnemy(build);

    /// <summary>The emptiest neighbour of the agent's team, or else a farther building that needs help.</summary>
    private GameBuild? FindSupportTarget()
    {
        var next = Emptiest(
            AliveBuilds.SelectMany(build => build.Builds).Where(_aiInfo.player.IsPartner),
            below: float.PositiveInfinity
        );
        if (next is not null || _config.searchDepth < 2)
            return next;
        var farther = BfsSearchBuilds().Where(entry => entry.Value > 0).Select(entry => entry.Key);
        return Emptiest(farther.Where(_aiInfo.player.IsPartner), below: LowFill);
    }

    private static GameBuild? Emptiest(IEnumerable<GameBuild> builds, float below) =>
        builds.Where(build => !build.IsRuined && build.Capacity > 0 && build.Fill < below).MinBy(build => build.Fill);

    private float DecidePre()
    {
        if (_config.difficulty == AiDifficulty.Easy)
            return 1;
        var roll = (float)_ramdom.NextDouble();
        return _currentStrategy switch
        {
            AiBehavior.Expansion when AliveBuilds.Count() < 5 => 1,
            AiBehavior.Expansion when _config.difficulty == AiDifficulty.Normal => 0.85f + 0.15f * roll,
            AiBehavior.Expansion => 0.8f + 0.2f * roll,
            AiBehavior.Attack => _roundTarget?.Fill < 0.25f && _config.targetQuality > 0.5f ? 0.7f : 1,
            AiBehavior.Defense => 0.5f + 0.2f * roll,
            AiBehavior.Support => _roundTarget?.Fill switch
            {
                null => 0.5f,
                < 0.3f => 1,
                < LowFill => 0.8f,
                _ => 0.6f,
            },
            _ => _config.RandomPre(_ramdom),
        };
    }
}
