namespace Core.Defines;

using Hexmarch;

/// <summary>The columns of the table "buff".</summary>
public static class BUFF
{
    public const int ID = 0, EFFECT = 1, INTERVAL_TIME = 2, SUSTAINED_TIME = 3, OVERLYING = 4, ATTR_EFFECT = 5, OPEN_EVENT = 6,
        ATTR_EVENT = 7, CAST_ATTR = 8, TARGET_ATTR = 9, DEFINE = 10, DEFINE_LEVEL = 11, GROUP = 12, IS_DEATH_CLEAR = 13,
        IS_SAVE = 14, IS_RESET = 15, CAST_DEFINE = 16, TARGET_DEFINE = 17, DEPEND_EFFECT = 18;
}

/// <summary>The moments of a buff, as places in <see cref="BuffDefine.attrEvent"/>.</summary>
public static class BUFF_ATTR_EVENT
{
    public const int BeAttack = 0, Attack = 1, BeSupport = 2, Support = 3, Add = 4, Remove = 5, Trigger = 6;
}

/// <summary>A state that lasts for a while: it changes attributes, grants abilities and may act at every tick. Times are in seconds.</summary>
public sealed class BuffDefine : DefineBase
{
    /// <summary>The name of what the buff looks like; none where there is nothing to see.</summary>
    public string? effect;

    /// <summary>0: no ticks.</summary>
    public int intervalTime;

    /// <summary>0: no end.</summary>
    public int sustainedTime;
    public bool overlying;
    public AttrEffectList attrEffect = new(null);
    public bool openEvent;
    public AttrEventList attrEvent = new(null);
    public AttrEffectList casterAttr = new(null), targetAttr = new(null);

    /// <summary>Of buffs with the same define only one is held; the level decides which.</summary>
    public int define, defineLevel;
    public int[] group = [];
    public bool isDeathClear, isSave, isReset;
    public byte casterDefine, targetDefine;

    /// <summary>The abilities that the holder has meanwhile.</summary>
    public StrategyEffect DependEffect = new(null);

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(BUFF.ID);
        effect = row.Read(BUFF.EFFECT, TableValue.Name);
        intervalTime = row.Int(BUFF.INTERVAL_TIME);
        sustainedTime = row.Int(BUFF.SUSTAINED_TIME);
        overlying = row.Bool(BUFF.OVERLYING);
        attrEffect = row.Read(BUFF.ATTR_EFFECT, value => new AttrEffectList(value));
        openEvent = row.Bool(BUFF.OPEN_EVENT);
        attrEvent = row.Read(BUFF.ATTR_EVENT, value => new AttrEventList(value));
        casterAttr = row.Read(BUFF.CAST_ATTR, value => new AttrEffectList(value));
        targetAttr = row.Read(BUFF.TARGET_ATTR, value => new AttrEffectList(value));
        define = row.Int(BUFF.DEFINE);
        defineLevel = row.Int(BUFF.DEFINE_LEVEL);
        group = row.IntList(BUFF.GROUP);
        isDeathClear = row.Bool(BUFF.IS_DEATH_CLEAR);
        isSave = row.Bool(BUFF.IS_SAVE);
        isReset = row.Bool(BUFF.IS_RESET);
        casterDefine = row.Byte(BUFF.CAST_DEFINE);
        targetDefine = row.Byte(BUFF.TARGET_DEFINE);
        DependEffect = row.Optional(BUFF.DEPEND_EFFECT, value => new StrategyEffect(value, AttrProvider));
    }

    /// <summary>What the buff does at a moment, see <see cref="BUFF_ATTR_EVENT"/>.</summary>
    public AttrEvent? GetEvent(int index) => attrEvent.Get(index);

    public object?[] ToObject() =>
    [
        Id, effect, intervalTime, sustainedTime, overlying, attrEffect.ToObject(), openEvent, attrEvent.ToObject(),
        casterAttr.ToObject(), targetAttr.ToObject(),
    ];

    public override string ToString() =>
        $"Buff:{Id} effect->{effect} intervalTime->{intervalTime} sustainedTime->{sustainedTime} attrEffect->{attrEffect} " +
        $"attrEvent->{attrEvent} openEvent->{openEvent} casterAttr->{casterAttr} targetAttr->{targetAttr} define->{define} " +
        $"defineLevel->{defineLevel} DependEffect.DirectIds->[{string.Join(",", DependEffect.DirectIds)}]";
}
