namespace Game.AiScript;

using Core.Basics;
using Game.Basics;

/// <summary>
/// Chooses the strategy: expand into unowned buildings first, attack when the odds are good, otherwise defend.
/// </summary>
public sealed partial class AiGameScript
{
    /// <summary>The fill from which the agent's buildings count as full.</summary>
    private const float FullThreshold = 0.85f;
    private const int MaxSources = 4;

    /// <summary>Totals over the agent's buildings and their neighbours.</summary>
    private sealed class Survey
    {
        public int Builds;
        public int Fronts;
        public int Neutral;
        public float Troops;
        public float EnemyTroops;
        public readonly HashSet<string> Enemies = [];

        /// <summary>Unowned neighbours by id: their troops, and the troops of the adjacent own buildings.</summary>
        public readonly OrderedDictionary<string, (float Troops, List<int> Near)> Unowned = [];

        public void AddEnemy(Build enemy)
        {
            if (Enemies.Add(enemy.IdProp.Id))
                EnemyTroops += enemy.Troops;
        }
    }

    private AiBehavior DecideStrategy()
    {
        var survey = SurveyNeighbours();
        if (survey is { Neutral: 0, Fronts: 0 } && _config.searchDepth >= 2)
            SurveyFarther(survey);
        Log(
            "[AiGameScript] DecideStrategy: id={0}, myBuilds={1}, frontBuilds={2}, neutral={3}, myHP={4:F0}, enemyHP={5:F0}",
            _aiInfo.id,
            survey.Builds,
            survey.Fronts,
            survey.Neutral,
            survey.Troops,
            survey.EnemyTroops
        );
        if (StrategyForVictory(survey) is { } required)
            return required;

        var notFull = !IsFull();
        var (force, defenders) = FindCapture(survey);
        if (survey.Neutral > 0 && (notFull || force > 0))
        {
            Log(
                "[AiGameScript] DecideStrategy: id={0} 有中立({1}个, 可占={2}, force={3:F0}/hp={4:F0}) → Expansion",
                _aiInfo.id,
                survey.Neutral,
                force > 0,
                force,
                defenders
            );
            return AiBehavior.Expansion;
        }

        var hasFront = survey.Fronts >= 1;
        if (_context.GetTeamTarget(_aiInfo.id, _aiInfo.player) is not null)
        {
            if (hasFront)
                return AiBehavior.Attack;
        }
        else if (hasFront && (survey.Troops >= 0.8f * survey.EnemyTroops || !notFull))
        {
            Log(
                "[AiGameScript] DecideStrategy: id={0} 无可发育中立 {1}({2:F0} vs 威胁{3:F0}) → Attack",
                _aiInfo.id,
                notFull ? "不劣势" : "兵满",
                survey.Troops,
                survey.EnemyTroops
            );
            return AiBehavior.Attack;
        }
        return FallbackStrategy(survey, hasFront);
    }

    /// <summary>Shipyards and bare towers do not count: they never fill up, so the agent would wait for ever.</summary>
    private bool IsFull()
    {
        List<GameBuild> producers = [.. AliveBuilds.Where(build => build.ProducesTroops)];
        var capacity = producers.Sum(build => build.Capacity);
        return capacity > 0 && producers.Sum(build => build.Troops) >= FullThreshold * capacity;
    }

    private Survey SurveyNeighbours()
    {
        var survey = new Survey();
        foreach (var build in AliveBuilds)
        {
            survey.Builds++;
            survey.Troops += build.Troops;
            var isFront = false;
            foreach (var next in build.Builds)
            {
                if (IsUnowned(next))
                {
                    survey.Neutral++;
                    if (!survey.Unowned.TryGetValue(next.IdProp.Id, out var neutral))
                        survey.Unowned.Add(next.IdProp.Id, neutral = (next.Troops, []));
                    if (IsHalfFull(build))
                        neutral.Near.Add(build.Troops);
                }
                else if (build.IsEnemy(next))
                {
                    isFront = true;
                    survey.AddEnemy(next);
                }
            }
            if (isFront)
                survey.Fronts++;
        }
        return survey;
    }

    private void SurveyFarther(Survey survey)
    {
        foreach (var (build, distance) in BfsSearchBuilds())
        {
            if (distance == 0)
                continue;
            if (IsUnowned(build))
                survey.Neutral++;
            else if (_aiInfo.list.Exists(own => own.IsEnemy(build)))
                survey.AddEnemy(build);
        }
    }

    /// <summary>The strategy that the victory condition demands, if any.</summary>
    private AiBehavior? StrategyForVictory(Survey survey)
    {
        if (_context.Victory == VictoryType.TimeSurvive)
        {
            return survey.Troops > 3 * survey.EnemyTroops && survey.Fronts >= 1
                ? AiBehavior.Attack
                : AiBehavior.Defense;
        }

        var isThreatened = _context.IsDefendTargetThreatened(_aiInfo.list);
        if (_context.Victory == VictoryType.TargetDefend && isThreatened)
            return AiBehavior.Defense;
        if (_context.PriorityTargets.Count > 0)
            return AiBehavior.Attack;
        return isThreatened ? AiBehavior.Defense : null;
    }

    /// <summary>
    /// The first unowned neighbour that the four strongest adjacent buildings can take: their force and its troops.
    /// Zeros if there is none.
    /// </summary>
    private static (float Force, float Held) FindCapture(Survey survey)
    {
        foreach (var (defenders, near) in survey.Unowned.Values)
        {
            if (StrongestOf(near) is var force && force >= defenders + 1)
                return (force, defenders);
        }

        return default;
    }

    private static float StrongestOf(IEnumerable<int> troops) => troops.OrderDescending().Take(MaxSources).Sum();

    private AiBehavior FallbackStrategy(Survey survey, bool hasFront)
    {
        if (
            _ramdom.NextDouble() < _config.strategyPersistence
            && (_currentStrategy != AiBehavior.Expansion || survey.Neutral > 0)
        )
        {
            return _currentStrategy;
        }

        if (_ramdom.NextDouble() < _config.misjudgeRate)
            return (AiBehavior)_config.SelectBehavior(_ramdom);
        if (survey.Neutral > 0)
            return AiBehavior.Expansion;
        return hasFront && survey.Troops > 2 * survey.EnemyTroops ? AiBehavior.Attack : AiBehavior.Defense;
    }
}
