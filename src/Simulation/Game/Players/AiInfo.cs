namespace Game;

using Core;
using Core.Basics;
using Core.Defines;
using Game.Basics;

/// <summary>The rule engine's interface to the computer players.</summary>
public interface IGameAi
{
    void CreateAgent(int id, int brain, GamePlayer player, AiMode mode);
    void SetBuild(int agentId, Build build);
    void CancelBuild(int agentId, Build build);
    void DestroyAgent(int id);

    /// <summary>Removes all agents at the end of the match.</summary>
    void Clear();

    /// <summary>Runs the next agent. Called once per step.</summary>
    void Handle();
}

/// <summary>One computer player.</summary>
public class AiInfo : AiAgentBase
{
    /// <summary>Its strength, from 0 to 100.</summary>
    public int brain;
    public AiMode mode;
    public required GamePlayer player;
    public readonly List<Build> list = [];

    /// <summary>The game time of its turn, in milliseconds.</summary>
    public int now;

    /// <summary>The time of the last move and the last decision for each key, for cooldowns.</summary>
    public readonly Dictionary<string, float> moveTimeRecord = [],
        decisionTimeRecord = [];
}
