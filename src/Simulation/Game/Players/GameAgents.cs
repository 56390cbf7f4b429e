/*
 * Keeps the state of computer players: the buildings each one controls and when it last moved or
 * decided for each key. Subclasses supply CreateAgent and Handle, while building changes and
 * cooldown queries come through here by agent id. An id without an agent is tolerated throughout:
 * writes do nothing and queries answer with an empty list or false.
 */
namespace Game;

using Core;
using Core.Basics;
using Core.Defines;
using Game.Basics;

/// <summary>The state of computer players, shared by graphs and code agents.</summary>
public abstract class GameAgents : AiModule<AiInfo>, IGameAi
{
    public abstract void CreateAgent(int id, int brain, GamePlayer player, AiMode mode);
    public abstract void Handle();

    public void SetBuild(int agentId, Build build)
    {
        // The check keeps the list free of duplicates, since CancelBuild removes a single entry.
        if (GetAgent(agentId) is { } agent && !agent.list.Contains(build))
            agent.list.Add(build);
    }

    public void CancelBuild(int agentId, Build build) => GetAgent(agentId)?.list.Remove(build);

    public override void DestroyAgent(int id)
    {
        base.DestroyAgent(id);
        GetAgent(id)?.list.Clear();
    }

    /// <summary>
    /// Returns a copy, so a caller can loop over it while the agent gains or loses buildings.
    /// </summary>
    public List<Build> GetBuilds(int agentId) => [.. GetAgent(agentId)?.list ?? []];

    /// <summary>True if no move is recorded for the key, or its cooldown has elapsed.</summary>
    public bool CheckMoveCooldown(int agentId, string key, float currentTime, float cooldown) =>
        HasCooledDown(GetAgent(agentId)?.moveTimeRecord, key, currentTime, cooldown);

    public bool CheckDecisionCooldown(int agentId, string key, float currentTime, float cooldown) =>
        HasCooledDown(GetAgent(agentId)?.decisionTimeRecord, key, currentTime, cooldown);

    public void RecordMoveTime(int agentId, string key, float time)
    {
        if (GetAgent(agentId) is { } agent)
            agent.moveTimeRecord[key] = time;
    }

    public void RecordDecisionTime(int agentId, string key, float time)
    {
        if (GetAgent(agentId) is { } agent)
            agent.decisionTimeRecord[key] = time;
    }

    /// <summary>
    /// A missing agent is never ready, but a known agent with an unrecorded key is ready at once.
    /// The limit is inclusive: after a record at 1000 with a cooldown of 500, the answer turns true
    /// at 1500.
    /// </summary>
    private static bool HasCooledDown(
        Dictionary<string, float>? record,
        string key,
        float currentTime,
        float cooldown
    ) => record is not null && (!record.TryGetValue(key, out var last) || cooldown <= currentTime - last);
}
