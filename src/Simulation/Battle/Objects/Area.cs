namespace Core.Basics;

using global::Core.Defines;

/// <summary>
/// A zone of the map that affects troops that enter it. It may open, close and move. Times are in milliseconds.
/// </summary>
public class Area(IAttrProvider? provider = null) : OwnedObject(provider)
{
    public Area(string id)
        : this() => IdProp.Id = id;

    public MoveProp MoveProp { get; set; } = new();
    public long StartTime;
    public long DelayTime;
    public long EndTime;
    public long IntervalTime;
    public bool CanMove;

    /// <summary>Bit flags. Bit 0: the area acts on troops that enter.</summary>
    public int LogicMode;
    public int DirectId;
    public int BuffId;

    /// <summary>The durations of the open and the closed phase. Without a wait time the area is always open.</summary>
    public long OpenSustainedTime,
        OpenWaitTime;

    /// <summary>When it last opened or closed.</summary>
    public long OpenTime;
    public int OpenNumber;
    public int MaxNumber;
    public bool Open;
    public int CallMode;
    public long LastCallTime;

    public override byte GetDataType() => DefineType.AreaByte;

    public string GetName() => IdProp.Name;

    public virtual void UpdateEffect(UpdateResult? r)
    {
        if (ChangesAbilities(r))
            AbilityProp.ApplyEffect(AbilityProp.GenerateEffect(this), this, false);
    }

    protected override bool SharesIdentity(int identity) => (MapProp.Identity & identity) != 0;
}
