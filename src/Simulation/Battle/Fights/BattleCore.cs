namespace Core;

using global::Core.Defines;

/// <summary>A skill hits its targets, one after the other.</summary>
public readonly record struct SkillTask(int Id, BattleObject Self, BattleObject[] Others);

/// <summary>A buff ticks on its bearer.</summary>
public readonly record struct BuffTask(int Id, BattleObject Self);

/// <summary>A troop (first) arrives at a building (second) and fights by the skill of a direct.</summary>
public readonly record struct ReachTask(int Id, BattleObject First, BattleObject Second);

/// <summary>Two troops meet and fight by the skill of a direct.</summary>
public readonly record struct TouchTask(int SkillId, BattleObject First, BattleObject Second);

/// <summary>Applies to the match what a fight came to.</summary>
public interface BattleCore
{
    void ApplyHealthChange(BattleObject? ori, BattleObject tar, int value, bool isDamage, TaskType taskType);
    void ApplyAttrChange(BattleObject obj, int attrId, int value, ChangeType changeType);
    void ApplyBuffChange(BattleObject obj, int buffId, bool isAdd);
    void ApplyTrigger(BattleObject obj, int skillId, int directId);
    void ApplyChangeMessage(BattleObject? ori, BattleObject tar, ChangeInfo changeInfo, TaskType taskType);
}
