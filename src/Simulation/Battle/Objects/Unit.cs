namespace Core.Basics;

using global::Core.Defines;

/// <summary>A group of troops on the map.</summary>
public class Unit : FightingObject
{
    public override byte GetDataType() => DefineType.UnitByte;
}
