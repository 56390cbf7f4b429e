namespace Game.AiScript;

using Game.Basics;

/// <summary>
/// Chooses the round's strategy: what the victory condition demands, else expansion while unowned buildings are adjacent,
/// else an attack. A weak agent sometimes does something else.
/// </summary>
public sealed partial class AiGameScript
{
    private AiBehavior DecideStrategy()
    {
        if (StrategyForVictory() is { } required)
            return required;
        // Nobody stands still for long, however weak.
        if (Now < _lastAttack + LongestPause && _ramdom.NextDouble() < _config.misjudgeRate)
            return (AiBehavior)_config.SelectBehavior(_ramdom);
        return AliveBuilds.Any(build => build.Builds.Exists(IsUnowned)) ? AiBehavior.Expansion : AiBehavior.Attack;
    }

    /// <summary>The strategy that the victory condition demands, if any.</summary>
    private AiBehavior? StrategyForVictory()
    {
        if (_context.Victory == VictoryType.TimeSurvive)
            return IsFarStronger() ? AiBehavior.Attack : AiBehavior.Defense;
        var isThreatened = _context.IsDefendTargetThreatened(_aiInfo.list);
        if (_context.Victory == VictoryType.TargetDefend && isThreatened)
            return AiBehavior.Defense;
        if (_context.PriorityTargets.Count > 0)
            return AiBehavior.Attack;
        return isThreatened ? AiBehavior.Defense : null;
    }

    /// <summary>Whether there are adjacent enemies, and the agent has three times their troops.</summary>
    private bool IsFarStronger()
    {
        var enemies = FrontEnemies();
        return enemies.Count > 0 && AliveBuilds.Sum(build => build.Troops) > 3 * enemies.Sum(build => build.Troops);
    }
}
