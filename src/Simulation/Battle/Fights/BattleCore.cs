namespace Core;

using global::Core.Defines;

/// <summary>A skill hits its targets in order.</summary>
public readonly record struct SkillTask(int Id, BattleObject Self, BattleObject[] Others);

/// <summary>A buff ticks on its bearer.</summary>
public readonly record struct BuffTask(int Id, BattleObject Self);

/// <summary>A troop (first) reaches a building (second) and attacks with a direct's skill.</summary>
public readonly record struct ReachTask(int Id, BattleObject First, BattleObject Second);

/// <summary>Two troops meet and fight with a direct's skill.</summary>
public readonly record struct TouchTask(int SkillId, BattleObject First, BattleObject Second);

/// <summary>Applies the results of a fight to the match.</summary>
public interface BattleCore
{
    void ApplyHealthChange(BattleObject? ori, BattleObject tar, int value, bool isDamage, TaskType taskType);
    void ApplyAttrChange(BattleObject obj, int attrId, int value, ChangeType changeType);
    void ApplyBuffChange(BattleObject obj, int buffId, bool isAdd);
    void ApplyTrigger(BattleObject obj, int skillId, int directId);
    void ApplyChangeMessage(BattleObject? ori, BattleObject tar, ChangeInfo changeInfo, TaskType taskType);
}
