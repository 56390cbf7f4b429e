/*
 * Describes a row of the skill table: 25 columns that say how a cast is timed, whom it may reach
 * and what it does. SKILL numbers the columns, the Column attributes on SkillDefine's fields use
 * those numbers, and FromData fills the fields and then reads effect separately. ToObject puts the
 * values back into an array in column order. SKILL_ATTR_EVENT holds the indexes that GetEvent
 * takes.
 */
namespace Core.Defines;

using Hexmarch;
using Kiv;

/// <summary>The columns of the table "skill".</summary>
public static class SKILL
{
    /// <summary>
    /// A new column needs a constant here, a field that uses it and an entry at the same position
    /// in ToObject.
    /// </summary>
    public const int ID = 0,
        EFFECT = 1,
        DISTANCE = 2,
        RANGE = 3,
        SPEED = 4,
        ANGLE = 5,
        NUMBER = 6,
        EASE = 7,
        READY_TIME = 8,
        CAST_TIME = 9,
        COOL_TIME = 10,
        INTERVAL_TIME = 11,
        SUSTAINED_TIME = 12,
        HANDLE_TYPE = 13,
        TARGET_RELATION = 14,
        TARGET_STATUS = 15,
        CAST_NEED = 16,
        SKILL_PLAN = 17,
        CAST_TYPE = 18,
        CALL = 19,
        CALL_NUMBER = 20,
        OPEN_EVENT = 21,
        ATTR_EVENT = 22,
        CAST_ATTR = 23,
        TARGET_ATTR = 24;
}

/// <summary>The events of a cast, as indexes into <see cref="SkillDefine.attrEvent"/>.</summary>
public static class SKILL_ATTR_EVENT
{
    /// <summary>
    /// These indexes differ from those of a buff: 1 is Hit here but Attack in BUFF_ATTR_EVENT.
    /// </summary>
    public const int Before = 0;
    public const int Hit = 1;
    public const int After = 2;
    public const int Die = 3;
}

/// <summary>
/// Numbered by order, 0 to 4, so a member inserted in the middle shifts the numbers of those after
/// it.
/// </summary>
public enum SkillHandleType
{
    Default,
    Switch,
    Repeat,
    Ready,
    Sustained,
}

/// <summary>
/// Plain numbers, not flags as in TargetIdentityDefine: Enemy is 3 here and 8 there, so the two
/// must not be cast to each other.
/// </summary>
public enum TargetRelation
{
    None,
    Self,
    Partner,
    Enemy,
}

public enum TargetStatus
{
    Live,
    Die,
}

public enum SkillCastNeed
{
    None,
    Target,
    Position,
    MultipleTarget,
    MultiplePosition,
    NoneOrTarget,
}

/// <summary>
/// Ready 1 and Sustained 2 add up to ReadyAndSustained 3, but a comparison with Ready alone does
/// not match 3.
/// </summary>
public enum SkillCastType
{
    Now,
    Ready,
    Sustained,
    ReadyAndSustained,
}

/// <summary>How one cast flies and what it does where it hits. Times are in seconds.</summary>
public sealed class SkillDefine : DefineBase
{
    /// <summary>The name of the visual effect, or null.</summary>
    public string? effect;

    [Column(SKILL.DISTANCE)]
    public int distance;

    [Column(SKILL.RANGE)]
    public int range;

    [Column(SKILL.SPEED)]
    public int speed;

    [Column(SKILL.ANGLE)]
    public int angle;

    [Column(SKILL.NUMBER)]
    public int number;

    [Column(SKILL.EASE)]
    public EaseType ease;

    /// <summary>
    /// DirectDefine counts in whole milliseconds, so 1500 there equals 1.5 here.
    /// </summary>
    [Column(SKILL.READY_TIME)]
    public float readyTime;

    [Column(SKILL.CAST_TIME)]
    public float castTime;

    [Column(SKILL.COOL_TIME)]
    public float coolTime;

    [Column(SKILL.INTERVAL_TIME)]
    public float intervalTime;

    [Column(SKILL.SUSTAINED_TIME)]
    public float sustainedTime;

    [Column(SKILL.HANDLE_TYPE)]
    public SkillHandleType handleType;

    [Column(SKILL.TARGET_RELATION)]
    public TargetRelation targetRelation;

    [Column(SKILL.TARGET_STATUS)]
    public TargetStatus targetStatus;

    [Column(SKILL.CAST_NEED)]
    public SkillCastNeed caseNeed;

    /// <summary>Selects the engine that shows the cast, see <see cref="SkillPlan"/>.</summary>
    [Column(SKILL.SKILL_PLAN)]
    public int skillPlan;

    [Column(SKILL.CAST_TYPE)]
    public SkillCastType castType;

    [Column(SKILL.CALL)]
    public int call;

    [Column(SKILL.CALL_NUMBER)]
    public int callNumber;

    [Column(SKILL.OPEN_EVENT)]
    public bool openEvent;

    [Column(SKILL.ATTR_EVENT)]
    public AttrEventList attrEvent = new(null);

    [Column(SKILL.CAST_ATTR)]
    public AttrEffectList casterAttr = new(null);

    [Column(SKILL.TARGET_ATTR)]
    public AttrEffectList targetAttr = new(null);

    public override void FromData(object?[] data)
    {
        base.FromData(data);
        // The field has no Column attribute, so the base call leaves it to this line, which reads
        // it as a name.
        effect = new TableRow(data).Read(SKILL.EFFECT, TableValue.Name);
    }

    /// <summary>The event at an index of <see cref="SKILL_ATTR_EVENT"/>.</summary>
    public AttrEvent? GetEvent(int index) => attrEvent.Get(index);

    /// <summary>
    /// The position is the column number: callNumber stands at 20, as in SKILL. Enums are boxed as
    /// enum values, not as integers.
    /// </summary>
    public object?[] ToObject() =>
        [
            Id,
            effect,
            distance,
            range,
            speed,
            angle,
            number,
            ease,
            readyTime,
            castTime,
            coolTime,
            intervalTime,
            sustainedTime,
            handleType,
            targetRelation,
            targetStatus,
            caseNeed,
            skillPlan,
            castType,
            call,
            callNumber,
            openEvent,
            attrEvent.ToObject(),
            casterAttr.ToObject(),
            targetAttr.ToObject(),
        ];

    /// <summary>
    /// A null effect prints as empty text. The order departs from the columns: skillPlan comes
    /// before caseNeed.
    /// </summary>
    public override string ToString() =>
        $"Skill:{Id} effect->{effect} distance->{distance} range->{range} speed->{speed} angle->{angle} number->{number} "
        + $"ease->{ease} readyTime->{readyTime} castTime->{castTime} coolTime->{coolTime} intervalTime->{intervalTime} "
        + $"sustainedTime->{sustainedTime} handleType->{handleType} targetRelation->{targetRelation} "
        + $"targetStatus->{targetStatus} skillPlan->{skillPlan} caseNeed->{caseNeed} castType->{castType} call->{call} "
        + $"callNumber->{callNumber} openEvent->{openEvent} attrEvent->{attrEvent} casterAttr->{casterAttr} targetAttr->{targetAttr}";
}
