namespace Core.Defines;

using Hexmarch;

/// <summary>The columns of the table "buff".</summary>
public static class BUFF
{
    public const int ID = 0,
        EFFECT = 1,
        INTERVAL_TIME = 2,
        SUSTAINED_TIME = 3,
        OVERLYING = 4,
        ATTR_EFFECT = 5,
        OPEN_EVENT = 6,
        ATTR_EVENT = 7,
        CAST_ATTR = 8,
        TARGET_ATTR = 9,
        DEFINE = 10,
        DEFINE_LEVEL = 11,
        GROUP = 12,
        IS_DEATH_CLEAR = 13,
        IS_SAVE = 14,
        IS_RESET = 15,
        CAST_DEFINE = 16,
        TARGET_DEFINE = 17,
        DEPEND_EFFECT = 18;
}

/// <summary>The events of a buff, as indexes into <see cref="BuffDefine.attrEvent"/>.</summary>
public static class BUFF_ATTR_EVENT
{
    public const int BeAttack = 0,
        Attack = 1,
        BeSupport = 2,
        Support = 3,
        Add = 4,
        Remove = 5,
        Trigger = 6;
}

/// <summary>
/// A timed state that changes attributes, grants abilities and may act at every tick. Times are in seconds.
/// </summary>
public sealed class BuffDefine : DefineBase
{
    /// <summary>The name of the visual effect, or null.</summary>
    public string? effect;

    /// <summary>0: no ticks.</summary>
    [Column(BUFF.INTERVAL_TIME)]
    public int intervalTime;

    /// <summary>0: no end.</summary>
    [Column(BUFF.SUSTAINED_TIME)]
    public int sustainedTime;

    [Column(BUFF.OVERLYING)]
    public bool overlying;

    [Column(BUFF.ATTR_EFFECT)]
    public AttrEffectList attrEffect = new(null);

    [Column(BUFF.OPEN_EVENT)]
    public bool openEvent;

    [Column(BUFF.ATTR_EVENT)]
    public AttrEventList attrEvent = new(null);

    [Column(BUFF.CAST_ATTR)]
    public AttrEffectList casterAttr = new(null);

    [Column(BUFF.TARGET_ATTR)]
    public AttrEffectList targetAttr = new(null);

    /// <summary>An object holds only one buff with a given define: the one with the highest level.</summary>
    [Column(BUFF.DEFINE)]
    public int define;

    [Column(BUFF.DEFINE_LEVEL)]
    public int defineLevel;

    [Column(BUFF.GROUP)]
    public int[] group = [];

    [Column(BUFF.IS_DEATH_CLEAR)]
    public bool isDeathClear;

    [Column(BUFF.IS_SAVE)]
    public bool isSave;

    [Column(BUFF.IS_RESET)]
    public bool isReset;

    [Column(BUFF.CAST_DEFINE)]
    public byte casterDefine;

    [Column(BUFF.TARGET_DEFINE)]
    public byte targetDefine;

    /// <summary>The abilities granted while the buff lasts.</summary>
    [Column(BUFF.DEPEND_EFFECT, Optional = true)]
    public StrategyEffect DependEffect = new(null);

    public override void FromData(object?[] data)
    {
        DependEffect = new(AttrProvider);
        base.FromData(data);
        effect = new TableRow(data).Read(BUFF.EFFECT, TableValue.Name);
    }

    /// <summary>The event at an index of <see cref="BUFF_ATTR_EVENT"/>.</summary>
    public AttrEvent? GetEvent(int index) => attrEvent.Get(index);

    public object?[] ToObject() =>
        [
            Id,
            effect,
            intervalTime,
            sustainedTime,
            overlying,
            attrEffect.ToObject(),
            openEvent,
            attrEvent.ToObject(),
            casterAttr.ToObject(),
            targetAttr.ToObject(),
        ];

    public override string ToString() =>
        $"Buff:{Id} effect->{effect} intervalTime->{intervalTime} sustainedTime->{sustainedTime} attrEffect->{attrEffect} "
        + $"attrEvent->{attrEvent} openEvent->{openEvent} casterAttr->{casterAttr} targetAttr->{targetAttr} define->{define} "
        + $"defineLevel->{defineLevel} DependEffect.DirectIds->[{string.Join(",", DependEffect.DirectIds)}]";
}
