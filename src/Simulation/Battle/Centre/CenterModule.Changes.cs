/*
 * Carries out what the battle rules decided on the objects of the match. The methods reach an
 * object through Find or the Data of its BattleObject, and return without effect when there is
 * none. Health and attribute changes are written directly and then reported, buff changes go
 * through AddBuff and RemoveBuff, and triggers go through ExecuteDirect. ApplyChangeMessage
 * changes nothing and just tells the receiver.
 */
namespace Core;

using global::Core.Basics;
using global::Core.Defines;

/// <summary>Applies the results of fights and buff ticks to the match's objects.</summary>
public partial class CenterModule
{
    public void ApplyHealthChange(BattleObject? ori, BattleObject? tar, int value, bool isDamage, TaskType taskType)
    {
        if (tar is null || _centerCore is not { } match || Find(tar) is not { } receiver)
            return;
        // Both values are read before ChangeHealth because the report carries the previous ones.
        var health = receiver.BattleProp.Health;
        var shield = receiver.BattleProp.ShieldHealth;
        receiver.ChangeHealth(value, isDamage);

        var result = new UpdateResult();
        result.AddField(DefineType.Health, health);
        if (receiver is Build && receiver.BattleProp.ShieldHealth != shield)
            result.AddField(DefineType.ShieldHealth, shield);
        Report(receiver, result);

        // A buff tick is credited to the account in _buffGiver, which ExecuteBuff sets just before
        // it runs the rules. In other cases the origin's data is used, which is null when there is
        // no origin.
        var attacker = taskType == TaskType.Buff && _buffGiver is { } giver ? giver : ori?.Data;
        match.OnHealthChange(attacker, tar.Data, value, isDamage);
        // After a fight at a building or on the road, the rules of that fight handle the loser.
        if (taskType is not (TaskType.Reach or TaskType.Touch))
            receiver.AfterHealthChange(attacker, match);
    }

    public void ApplyAttrChange(BattleObject obj, int attrId, int value, ChangeType changeType)
    {
        if (_centerCore is null || Find(obj) is not { } receiver)
            return;
        // When the tables are missing or AttrIndex returns a negative number, the id itself serves
        // as the index: id 12 with a result of -1 gives index 12.
        var index = _defineModule?.AttrIndex(attrId) is { } known and >= 0 ? known : attrId;
        var attrs = receiver.AbilityProp.AttrAbility;
        switch (changeType)
        {
            case ChangeType.ChangeAttr:
                attrs.Set(index, value);
                break;
            case ChangeType.SubAttr:
                attrs.Add(index, unchecked(-value));
                break;
            case ChangeType.AddAttr:
                attrs.Add(index, value);
                break;
        }
        var result = new UpdateResult();
        result.AddField(DefineType.AttrAbility, index);
        Report(receiver, result);
    }

    public void ApplyBuffChange(BattleObject obj, int buffId, bool isAdd)
    {
        if (_centerCore is null || (obj.Data ?? Find(obj)) is not { } target)
            return;
        // The null source makes AddBuff store Giver 0, so the buff belongs to nobody.
        if (isAdd)
            AddBuff(buffId, null, [target]);
        else
            RemoveBuff(buffId, target);
    }

    /// <summary>Casts the trigger's direct without a target. The skill id is not used.</summary>
    public void ApplyTrigger(BattleObject obj, int skillId, int directId)
    {
        if (_centerCore is not null && directId > 0 && (obj.Data ?? Find(obj)) is { } source)
            ExecuteDirect(directId, source, null, null);
    }

    public void ApplyChangeMessage(BattleObject? ori, BattleObject? tar, ChangeInfo changeInfo, TaskType taskType)
    {
        if (_centerCore is null || ori is null || tar is null || changeInfo.Change is null)
            return;
        SendMessageToObject(
            tar,
            new()
            {
                Event = MessageEvent.Change,
                Content = new ChangeMessage
                {
                    TaskType = taskType,
                    Origin = ori.Data is FightingObject or Area ? ori.Data : null,
                    Change = changeInfo.Change,
                },
            }
        );
    }
}
