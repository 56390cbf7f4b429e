namespace Game.AiScript;

using Core.Basics;
using Game.Basics;

/// <summary>What to be after: open land first, then the enemy when the odds are good, else its own defence.</summary>
public sealed partial class AiGameScript
{
    /// <summary>From so many troops on, in shares of what its buildings hold, they count as full.</summary>
    private const float FullEnough = 0.85f;
    private const int MostSources = 4;

    /// <summary>What an agent sees from its buildings.</summary>
    private sealed class Survey
    {
        public int Builds;
        public int Fronts;
        public int Neutral;
        public float Troops;
        public float Room;
        public float EnemyTroops;
        public readonly HashSet<string> Enemies = [];

        /// <summary>Open land next door: who could march there, by the land's id.</summary>
        public readonly OrderedDictionary<string, (float Troops, List<int> Near)> Land = [];

        public void AddEnemy(Build enemy)
        {
            if (Enemies.Add(enemy.IdProp.Id))
                EnemyTroops += enemy.Troops;
        }
    }

    private AiBehavior DecideStrategy()
    {
        var seen = LookNextDoor();
        if (seen is { Neutral: 0, Fronts: 0 } && _config.searchDepth >= 2)
            LookFarther(seen);
        Log(
            "[AiGameScript] DecideStrategy: id={0}, myBuilds={1}, frontBuilds={2}, neutral={3}, myHP={4:F0}, enemyHP={5:F0}",
            _aiInfo.id,
            seen.Builds,
            seen.Fronts,
            seen.Neutral,
            seen.Troops,
            seen.EnemyTroops
        );
        if (FollowVictory(seen) is { } asked)
            return asked;

        var notFull = seen.Room <= 0 || seen.Troops < FullEnough * seen.Room;
        var (force, held) = FindCapture(seen);
        if (seen.Neutral > 0 && (notFull || force > 0))
        {
            Log(
                "[AiGameScript] DecideStrategy: id={0} 有中立({1}个, 可占={2}, force={3:F0}/hp={4:F0}) → Expansion",
                _aiInfo.id,
                seen.Neutral,
                force > 0,
                force,
                held
            );
            return AiBehavior.Expansion;
        }

        var hasFront = seen.Fronts >= 1;
        if (_context.GetTeamTarget(_aiInfo.id, _aiInfo.player) is not null)
        {
            if (hasFront)
                return AiBehavior.Attack;
        }
        else if (hasFront && (seen.Troops >= 0.8f * seen.EnemyTroops || !notFull))
        {
            Log(
                "[AiGameScript] DecideStrategy: id={0} 无可发育中立 {1}({2:F0} vs 威胁{3:F0}) → Attack",
                _aiInfo.id,
                notFull ? "不劣势" : "兵满",
                seen.Troops,
                seen.EnemyTroops
            );
            return AiBehavior.Attack;
        }
        return FallBack(seen, hasFront);
    }

    private Survey LookNextDoor()
    {
        var seen = new Survey();
        foreach (var build in AliveBuilds)
        {
            seen.Builds++;
            seen.Troops += build.Troops;
            seen.Room += build.Room;
            var isFront = false;
            foreach (var next in build.Builds)
            {
                if (IsUnowned(next))
                {
                    seen.Neutral++;
                    if (!seen.Land.TryGetValue(next.IdProp.Id, out var land))
                        seen.Land.Add(next.IdProp.Id, land = (next.Troops, []));
                    if (IsHalfFull(build))
                        land.Near.Add(build.Troops);
                }
                else if (build.IsEnemy(next))
                {
                    isFront = true;
                    seen.AddEnemy(next);
                }
            }
            if (isFront)
                seen.Fronts++;
        }
        return seen;
    }

    private void LookFarther(Survey seen)
    {
        foreach (var (build, distance) in BfsSearchBuilds())
        {
            if (distance == 0)
                continue;
            if (IsUnowned(build))
                seen.Neutral++;
            else if (_aiInfo.list.Exists(own => own.IsEnemy(build)))
                seen.AddEnemy(build);
        }
    }

    /// <summary>What the match is won by comes before everything else.</summary>
    private AiBehavior? FollowVictory(Survey seen)
    {
        if (_context.Victory == VictoryType.TimeSurvive)
            return seen.Troops > 3 * seen.EnemyTroops && seen.Fronts >= 1 ? AiBehavior.Attack : AiBehavior.Defense;
        var isThreatened = _context.IsDefendTargetThreatened(_aiInfo.list);
        if (_context.Victory == VictoryType.TargetDefend && isThreatened)
            return AiBehavior.Defense;
        if (_context.PriorityTargets.Count > 0)
            return AiBehavior.Attack;
        return isThreatened ? AiBehavior.Defense : null;
    }

    /// <summary>
    /// The first land that the four strongest buildings next to it can take, with their troops and its own; 0 for none.
    /// </summary>
    private static (float Force, float Held) FindCapture(Survey seen)
    {
        foreach (var (held, near) in seen.Land.Values)
        {
            if (StrongestOf(near) is var force && force >= held + 1)
                return (force, held);
        }

        return default;
    }

    private static float StrongestOf(IEnumerable<int> troops) => troops.OrderDescending().Take(MostSources).Sum();

    private AiBehavior FallBack(Survey seen, bool hasFront)
    {
        if (
            _ramdom.NextDouble() < _config.strategyPersistence
            && (_currentStrategy != AiBehavior.Expansion || seen.Neutral > 0)
        )
        {
            return _currentStrategy;
        }

        if (_ramdom.NextDouble() < _config.misjudgeRate)
            return (AiBehavior)_config.SelectBehavior(_ramdom);
        if (seen.Neutral > 0)
            return AiBehavior.Expansion;
        return hasFront && seen.Troops > 2 * seen.EnemyTroops ? AiBehavior.Attack : AiBehavior.Defense;
    }
}
