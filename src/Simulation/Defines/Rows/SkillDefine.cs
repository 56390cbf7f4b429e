namespace Core.Defines;

using Hexmarch;
using Kiv;

/// <summary>The columns of the table "skill".</summary>
public static class SKILL
{
    public const int ID = 0, EFFECT = 1, DISTANCE = 2, RANGE = 3, SPEED = 4, ANGLE = 5, NUMBER = 6, EASE = 7, READY_TIME = 8,
        CAST_TIME = 9, COOL_TIME = 10, INTERVAL_TIME = 11, SUSTAINED_TIME = 12, HANDLE_TYPE = 13, TARGET_RELATION = 14,
        TARGET_STATUS = 15, CAST_NEED = 16, SKILL_PLAN = 17, CAST_TYPE = 18, CALL = 19, CALL_NUMBER = 20, OPEN_EVENT = 21,
        ATTR_EVENT = 22, CAST_ATTR = 23, TARGET_ATTR = 24;
}

/// <summary>The moments of a cast, as places in <see cref="SkillDefine.attrEvent"/>.</summary>
public static class SKILL_ATTR_EVENT
{
    public const int Before = 0, Hit = 1, After = 2, Die = 3;
}

public enum SkillHandleType { Default, Switch, Repeat, Ready, Sustained }
public enum TargetRelation { None, Self, Partner, Enemy }
public enum TargetStatus { Live, Die }
public enum SkillCastNeed { None, Target, Position, MultipleTarget, MultiplePosition, NoneOrTarget }
public enum SkillCastType { Now, Ready, Sustained, ReadyAndSustained }

/// <summary>How one cast flies and what it does where it hits. Times are in seconds.</summary>
public sealed class SkillDefine : DefineBase
{
    /// <summary>The name of what the cast looks like; none where there is nothing to see.</summary>
    public string? effect;
    public int distance, range, speed, angle, number;
    public EaseType ease;
    public float readyTime, castTime, coolTime, intervalTime, sustainedTime;
    public SkillHandleType handleType;
    public TargetRelation targetRelation;
    public TargetStatus targetStatus;
    public SkillCastNeed caseNeed;

    /// <summary>Selects the engine that shows the cast, see <see cref="SkillPlan"/>.</summary>
    public int skillPlan;
    public SkillCastType castType;
    public int call, callNumber;
    public bool openEvent;
    public AttrEventList attrEvent = new(null);
    public AttrEffectList casterAttr = new(null), targetAttr = new(null);

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(SKILL.ID);
        effect = row.Read(SKILL.EFFECT, TableValue.Name);
        distance = row.Int(SKILL.DISTANCE);
        range = row.Int(SKILL.RANGE);
        speed = row.Int(SKILL.SPEED);
        angle = row.Int(SKILL.ANGLE);
        number = row.Int(SKILL.NUMBER);
        ease = (EaseType)row.Int(SKILL.EASE);
        readyTime = row.Float(SKILL.READY_TIME);
        castTime = row.Float(SKILL.CAST_TIME);
        coolTime = row.Float(SKILL.COOL_TIME);
        intervalTime = row.Float(SKILL.INTERVAL_TIME);
        sustainedTime = row.Float(SKILL.SUSTAINED_TIME);
        handleType = (SkillHandleType)row.Int(SKILL.HANDLE_TYPE);
        targetRelation = (TargetRelation)row.Int(SKILL.TARGET_RELATION);
        targetStatus = (TargetStatus)row.Int(SKILL.TARGET_STATUS);
        caseNeed = (SkillCastNeed)row.Int(SKILL.CAST_NEED);
        skillPlan = row.Int(SKILL.SKILL_PLAN);
        castType = (SkillCastType)row.Int(SKILL.CAST_TYPE);
        call = row.Int(SKILL.CALL);
        callNumber = row.Int(SKILL.CALL_NUMBER);
        openEvent = row.Bool(SKILL.OPEN_EVENT);
        attrEvent = row.Read(SKILL.ATTR_EVENT, value => new AttrEventList(value));
        casterAttr = row.Read(SKILL.CAST_ATTR, value => new AttrEffectList(value));
        targetAttr = row.Read(SKILL.TARGET_ATTR, value => new AttrEffectList(value));
    }

    /// <summary>What the cast does at a moment, see <see cref="SKILL_ATTR_EVENT"/>.</summary>
    public AttrEvent? GetEvent(int index) => attrEvent.Get(index);

    public object?[] ToObject() =>
    [
        Id, effect, distance, range, speed, angle, number, ease, readyTime, castTime, coolTime, intervalTime, sustainedTime,
        handleType, targetRelation, targetStatus, caseNeed, skillPlan, castType, call, callNumber, openEvent,
        attrEvent.ToObject(), casterAttr.ToObject(), targetAttr.ToObject(),
    ];

    public override string ToString() =>
        $"Skill:{Id} effect->{effect} distance->{distance} range->{range} speed->{speed} angle->{angle} number->{number} " +
        $"ease->{ease} readyTime->{readyTime} castTime->{castTime} coolTime->{coolTime} intervalTime->{intervalTime} " +
        $"sustainedTime->{sustainedTime} handleType->{handleType} targetRelation->{targetRelation} " +
        $"targetStatus->{targetStatus} skillPlan->{skillPlan} caseNeed->{caseNeed} castType->{castType} call->{call} " +
        $"callNumber->{callNumber} openEvent->{openEvent} attrEvent->{attrEvent} casterAttr->{casterAttr} targetAttr->{targetAttr}";
}
