namespace Game;

using Core;
using Core.Defines;
using Game.Defines;

/// <summary>What the scripted events of a map mean: when they apply and what they do.</summary>
public partial class GameLogicModule
{
    public bool? MatchMessage(EventTask task, EventDefine define, CoreData entity, EventMessage message) => throw NotBuilt();
    public bool? EvaluateCondition(EventTask task, EventDefine define) => throw NotBuilt();
    public void HandleText(EventTask task, EventDefine define) => throw NotBuilt();
    public bool ExecuteAction(EventTask task, EventDefine define, object?[]? actionParams) => throw NotBuilt();
}
