namespace Game;

using Core;
using Core.Basics;
using Core.Defines;
using Game.Basics;

/// <summary>Computer players that every peer runs inside the frame, with the frame's luck. Not built yet.</summary>
public class GameAiModule : AiModule<AiInfo>, IGameAi
{
    public void CreateAgent(int id, int brain, GamePlayer player, AiMode mode) => throw new NotImplementedException();
    public void SetBuild(int agentId, Build build) => throw new NotImplementedException();
    public void CancelBuild(int agentId, Build build) => throw new NotImplementedException();
    public void Handle() => throw new NotImplementedException();
    public override void ExecuteAgent(AiInfo agent) => throw new NotImplementedException();
}
