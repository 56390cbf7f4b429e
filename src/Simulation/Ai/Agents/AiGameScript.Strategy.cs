namespace Game.AiScript;

using Core.Basics;
using Game.Basics;

/// <summary>
/// Chooses the round's strategy: expand into unowned buildings first, attack when the odds are good, otherwise defend.
/// </summary>
public sealed partial class AiGameScript
{
    /// <summary>The fill from which the agent's buildings count as full.</summary>
    private const float FullThreshold = 0.85f;

    /// <summary>Totals over the agent's buildings and their neighbours.</summary>
    private sealed class Survey
    {
        public int Builds;
        public int Fronts;
        public int Neutral;
        public float Troops;
        public float EnemyTroops;

        /// <summary>Of the buildings that produce troops. Shipyards and bare towers never fill up.</summary>
        public float Produced,
            Capacity;
        private readonly HashSet<string> _enemies = [];

        public bool IsFull => Capacity > 0 && Produced >= FullThreshold * Capacity;

        public void AddEnemy(Build enemy)
        {
            if (_enemies.Add(enemy.IdProp.Id))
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

        // Who waited for troops beside a neutral building that is too strong would never attack.
        if (FindCapture() is { } capture)
        {
            Log(
                "[AiGameScript] DecideStrategy: id={0} 有中立({1}个, 可占={2}, force={3:F0}/hp={4:F0}) → Expansion",
                _aiInfo.id,
                survey.Neutral,
                true,
                AdjacentEligibleForce(capture),
                capture.Troops
            );
            return AiBehavior.Expansion;
        }

        var hasFront = survey.Fronts >= 1;
        if (_context.GetTeamTarget(_aiInfo.id, _aiInfo.player) is not null)
            return hasFront ? AiBehavior.Attack : FallbackStrategy(survey);
        if (!hasFront || survey.Troops < 0.8f * survey.EnemyTroops && !survey.IsFull)
            return FallbackStrategy(survey);
        Log(
            "[AiGameScript] DecideStrategy: id={0} 无可发育中立 {1}({2:F0} vs 威胁{3:F0}) → Attack",
            _aiInfo.id,
            survey.IsFull ? "兵满" : "不劣势",
            survey.Troops,
            survey.EnemyTroops
        );
        return AiBehavior.Attack;
    }

    private Survey SurveyNeighbours()
    {
        var survey = new Survey();
        foreach (var build in AliveBuilds)
        {
            survey.Builds++;
            survey.Troops += build.Troops;
            if (build.ProducesTroops)
            {
                survey.Produced += build.Troops;
                survey.Capacity += build.Capacity;
            }
            if (build.Builds.Exists(IsIntactEnemy))
                survey.Fronts++;
            foreach (var next in build.Builds)
            {
                if (IsUnowned(next))
                    survey.Neutral++;
                else if (build.IsEnemy(next))
                    survey.AddEnemy(next);
            }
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
            else if (_aiInfo.player.IsEnemy(build))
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

    /// <summary>The first unowned neighbour that the adjacent buildings can take.</summary>
    private GameBuild? FindCapture() =>
        AliveBuilds
            .SelectMany(build => build.Builds)
            .FirstOrDefault(next => IsUnowned(next) && AdjacentEligibleForce(next) > next.Troops);

    /// <summary>Repeats the last strategy, draws one at random, or goes by the odds. The level decides how often.</summary>
    private AiBehavior FallbackStrategy(Survey survey)
    {
        var canPersist = _currentStrategy != AiBehavior.Expansion || survey.Neutral > 0;
        if (_ramdom.NextDouble() < _config.strategyPersistence && canPersist)
            return _currentStrategy;
        if (_ramdom.NextDouble() < _config.misjudgeRate)
            return (AiBehavior)_config.SelectBehavior(_ramdom);
        if (survey.Neutral > 0)
            return AiBehavior.Expansion;
        return survey.Fronts >= 1 && survey.Troops > 2 * survey.EnemyTroops ? AiBehavior.Attack : AiBehavior.Defense;
    }
}
