namespace Core;

using global::Core.Basics;
using global::Core.Defines;

/// <summary>Adding, ticking and expiring buffs.</summary>
public partial class CenterModule
{
    /// <summary>Of the buff that ticks now; null for nobody's.</summary>
    private Account? _buffGiver;

    /// <summary>Adds the buff to every building and troop in the list. They share one report.</summary>
    /// <param name="from">whose side has the credit for its damage</param>
    public void AddBuff(int buffId, CoreData? from, IReadOnlyList<CoreData> targets)
    {
        if (_centerCore is null || _defineModule?.Get<BuffDefine>(buffId) is not { } buff)
            return;
        var now = Now;
        var report = BuffReport();
        for (var i = 0; i < targets.Count; i++)
        {
            if (targets[i] is not FightingObject target)
                continue;
            target.AbilityProp.BuffAbilityExtend.Add(
                BuffCenter.MakeBuff(buffId, target) with
                {
                    Giver = from?.GetAccountId() ?? 0,
                    StartTime = now,
                    Time = buff.sustainedTime != 0 ? unchecked(now + buff.sustainedTime * 1000) : 0,
                    Buff = buff,
                }
            );
            Report(target, report);
        }
    }

    public void RemoveBuff(int buffId, CoreData? target)
    {
        if (_centerCore is null || target is not FightingObject bearer)
            return;
        bearer.AbilityProp.BuffAbilityExtend.Remove(buffId);
        Report(bearer, BuffReport());
    }

    public void ExecuteBuff(Unit unit) => ExecuteBuff(unit.AbilityProp.BuffAbilityExtend, unit);

    public void ExecuteBuff(Build build) => ExecuteBuff(build.AbilityProp.BuffAbilityExtend, build);

    /// <summary>
    /// Advances an object's buffs by one frame: removes the expired ones and ticks those whose interval has passed.
    /// </summary>
    public void ExecuteBuff(BuffCenter? buffCenter, CoreData? self)
    {
        if (buffCenter is null || self is null || buffCenter.List.Count == 0)
            return;
        var now = Now;
        var list = buffCenter.List;
        var countBefore = list.Count;
        for (var i = list.Count - 1; i >= 0; i--)
        {
            if (list[i].Time != 0 && list[i].Time <= now)
                list.RemoveAt(i);
        }

        // A tick may add or remove buffs, so the count is read at every step.
        for (var i = 0; i < list.Count; i++)
        {
            var info = list[i];
            if (info.Buff is not { intervalTime: not 0 } buff)
                continue;
            var ticks = (now - info.StartTime) / (buff.intervalTime * 1000);
            if (ticks == info.Number)
                continue;
            info.Number = ticks;
            list[i] = info;
            ExecuteBuff(info, self);
        }

        if (list.Count == countBefore)
            return;
        buffCenter.UpdateEffect();
        UpdateTarget(self);
    }

    /// <summary>One tick: the buff's rules run on its bearer. Whoever has given it answers for the losses.</summary>
    public void ExecuteBuff(in BuffInfo info, CoreData self)
    {
        if (_defineModule is null || _centerCore is not { } match)
            return;
        _buffGiver = match.FindAccount(info.Giver);
        _battleModule?.ExecuteBuffTask(new(info.BuffId, CreateBattleObject(self)));
        UpdateTarget(self);
    }

    public void UpdateTarget(CoreData obj) => Report(obj, BuffReport());

    public void ApplyEffect(AbilityProp ability, AbilityEffect? effect, DefineData self, bool copyExtend) =>
        ability.ApplyEffect(effect, self, copyExtend);

    private static UpdateResult BuffReport()
    {
        var result = new UpdateResult();
        result.AddExtend(DefineType.BuffAbilityExtend);
        return result;
    }
}
