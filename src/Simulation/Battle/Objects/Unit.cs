namespace Core.Basics;

using global::Core.Defines;

/// <summary>A group of troops on the map.</summary>
public class Unit(IAttrProvider? provider = null) : FightingObject(provider)
{
    public override byte GetDataType() => DefineType.UnitByte;
}
