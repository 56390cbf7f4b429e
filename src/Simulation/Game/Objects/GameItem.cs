namespace Game.Basics;

using Core.Basics;
using Core.Defines;
using Hexmarch;

/// <summary>An item of a match. Troops that touch it wear it down and are worn down by it.</summary>
public class GameItem(IAttrProvider? provider = null) : Item(provider)
{
    public ushort Range;

    public GameItem Set(Vector2Int p)
    {
        IdProp.Id = Core.SerializeByte.Vector2String(p);
        MapProp = new(p);
        return this;
    }
}
