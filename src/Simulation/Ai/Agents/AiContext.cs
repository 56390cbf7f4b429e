namespace Game.AiScript;

using Core.Basics;
using Core.Defines;
using Game.Basics;

/// <summary>The victory condition that code agents plan for.</summary>
public enum VictoryType
{
    Elimination,
    TargetDestroy,
    TargetDefend,
    AreaControl,
    ScoreWin,
    TimeSurvive,
}

/// <summary>State shared by the code agents of one match, so that partners can join an attack.</summary>
public sealed class AiContext
{
    public VictoryType Victory;
    public readonly List<Build> PriorityTargets = [];
    public readonly List<Build> DefendTargets = [];

    /// <summary>Each agent's current attack target, in the order in which the attacks began.</summary>
    public readonly OrderedDictionary<int, (IdentityData Owner, Build Target)> TeamAttackTargets = [];

    /// <summary>A null target ends the attack.</summary>
    public void SetAttackTarget(int agentId, IdentityData owner, Build? target)
    {
        if (target is null)
            TeamAttackTargets.Remove(agentId);
        else
            TeamAttackTargets[agentId] = (owner, target);
    }

    /// <summary>A partner's attack target that the caller can join.</summary>
    public Build? GetTeamTarget(int excludeAgentId, IdentityData? self)
    {
        foreach (var (agent, (owner, target)) in TeamAttackTargets)
        {
            // The partner may have taken it since he chose it.
            if (agent != excludeAgentId && IsPartner(self, owner) && !target.IsRuined && target.IsEnemy(owner))
                return target;
        }

        return null;
    }

    public static bool IsPartner(IdentityData? a, IdentityData? b) =>
        a is not null
        && b is not null
        && (a.GetGroup() >= 1 ? a.GetGroup() == b.GetGroup() : a.GetIdentity() == b.GetIdentity());

    /// <summary>Whether a defend target is destroyed or below half of its capacity.</summary>
    public bool IsDefendTargetThreatened(IReadOnlyList<Build> myBuilds) =>
        DefendTargets.Exists(target =>
            target is GameBuild build && (build.IsRuined || build.Capacity * 0.5f > build.Troops)
        );
}
