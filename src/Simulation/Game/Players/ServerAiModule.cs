namespace Game;

using Core;
using Core.Basics;
using Core.Defines;
using Game.Basics;

/// <summary>Computer players that only the master runs; the others learn their commands from the frames. Not built yet.</summary>
public class ServerAiModule : AiModule<AiInfo>, IGameAi
{
    /// <summary>This peer runs them.</summary>
    public bool master;

    public override string Key => "ServerAi";
    public override int Priority => 21;

    public void CreateAgent(int id, int brain, GamePlayer player, AiMode mode) => throw new NotImplementedException();
    public void CreateAgent(int id, int brain, GamePlayer player) => throw new NotImplementedException();
    public void SetBuild(int agentId, Build build) => throw new NotImplementedException();
    public void CancelBuild(int agentId, Build build) => throw new NotImplementedException();
    public void Handle() => throw new NotImplementedException();
    public override void ExecuteAgent(AiInfo agent) => throw new NotImplementedException();
}
