namespace Game.AiScript;

using Core.Basics;
using Core.Defines;
using Game.Basics;

/// <summary>What a match is won by, as computer players see it.</summary>
public enum VictoryType
{
    Elimination,
    TargetDestroy,
    TargetDefend,
    AreaControl,
    ScoreWin,
    TimeSurvive,
}

/// <summary>What the computer players of one match tell each other: partners join an attack.</summary>
public sealed class AiContext
{
    public VictoryType Victory;
    public readonly List<Build> PriorityTargets = [];
    public readonly List<Build> DefendTargets = [];

    /// <summary>What each of them attacks at the moment, in the order in which they began.</summary>
    public readonly OrderedDictionary<int, (IdentityData Owner, Build Target)> TeamAttackTargets = [];

    /// <summary>No target ends the attack.</summary>
    public void SetAttackTarget(int agentId, IdentityData owner, Build? target)
    {
        if (target is null)
            TeamAttackTargets.Remove(agentId);
        else
            TeamAttackTargets[agentId] = (owner, target);
    }

    /// <summary>What a partner attacks and the caller may attack, too.</summary>
    public Build? GetTeamTarget(int excludeAgentId, IdentityData? self)
    {
        foreach (var (agent, (owner, target)) in TeamAttackTargets)
        {
            if (agent != excludeAgentId && IsPartner(self, owner) && !target.IsRuined)
                return target;
        }

        return null;
    }

    public static bool IsPartner(IdentityData? a, IdentityData? b) =>
        a is not null
        && b is not null
        && (a.GetGroup() >= 1 ? a.GetGroup() == b.GetGroup() : a.GetIdentity() == b.GetIdentity());

    /// <summary>Something to defend is destroyed or has lost more than half of its troops.</summary>
    public bool IsDefendTargetThreatened(IReadOnlyList<Build> myBuilds) =>
        DefendTargets.Exists(target =>
            target is GameBuild build && (build.IsRuined || build.Room * 0.5f > build.Troops)
        );
}
