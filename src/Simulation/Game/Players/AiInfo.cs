namespace Game;

using Core;
using Core.Basics;
using Core.Defines;
using Game.Basics;

/// <summary>The computer players as the rule engine sees them.</summary>
public interface IGameAi
{
    void CreateAgent(int id, int brain, GamePlayer player, AiMode mode);
    void SetBuild(int agentId, Build build);
    void CancelBuild(int agentId, Build build);
    void DestroyAgent(int id);

    /// <summary>The match has ended: forget everybody.</summary>
    void Clear();

    /// <summary>Lets the next one think, once a step.</summary>
    void Handle();
}

/// <summary>One computer player.</summary>
public class AiInfo : AiAgentBase
{
    /// <summary>How strong it is, from 0 to 100.</summary>
    public int brain;
    public AiMode mode;
    public required GamePlayer player;
    public readonly List<Build> list = [];

    /// <summary>The game time of its turn, in milliseconds.</summary>
    public int now;

    /// <summary>When it last moved or decided something, by what: it does not do the same thing all the time.</summary>
    public readonly Dictionary<string, float> moveTimeRecord = [],
        decisionTimeRecord = [];
}
