namespace Game.Basics;

using Core.Basics;
using Core.Defines;
using Hexmarch;

/// <summary>An obstacle on a cell. It and a unit that touches it both lose health.</summary>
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
