namespace Game;

using Core;
using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>The triggers and conditions of a map's scripted events.</summary>
public partial class GameLogicModule
{
    /// <summary>Events can wait for only one message: the capture of a building.</summary>
    public bool? MatchMessage(EventTask task, EventDefine define, CoreData entity, EventMessage message) =>
        define.MessageKey == "Occupy" ? message.Event == MessageEvent.Occupy && entity is GameBuild : null;

    public bool? EvaluateCondition(EventTask task, EventDefine define)
    {
        if (define.TriggerType == EventTriggerType.Bindling)
        {
            return task.SourceEntity is GameBuild held
                && GetPlayer(define.BindlingValue) is { } holder
                && held.IdProp.Account == holder.GetAccountId();
        }

        return define.ConditionKey switch
        {
            null or "" => define.ConditionSource == ConditionSourceType.EntityCount
                ? Holds(pList.Count(player => player.live))
                : null,
            "PlayerCount" => Holds(pList.Count(player => player is { live: true, isPlayer: true })),
            "Force" => task.TargetEntity is GameBuild build && Holds(build.BattleProp.Health),
            _ => null,
        };

        bool Holds(int value) => CompareCondition(value, define.ConditionCompare, define.ConditionValue);
    }

    public static bool CompareCondition(int value, ConditionCompare compare, int target) =>
        compare.Holds(value, target);

    public void HandleText(EventTask task, EventDefine define)
    {
        PlatformLog.Info($"[Event] HandleText: {define.Text}");
        notice?.Invoke(new MatchNotice.Event(define.Text!));
        if (task.TargetEntity is GameBuild build)
            MessageBuild(build, NewMessage(MessageEvent.EventMessage, define.Text));
    }
}
