namespace Hexmarch.Tests;

using Core.Basics;

/// <summary>A troop that can walk on lanes and on the small grid.</summary>
internal sealed class Troop : Unit, ILaneUnit, IMoveUnit
{
    public Troop(int id, int side)
    {
        IdProp.Id = $"troop {id}";
        MapProp.Group = MapProp.Identity = side;
    }

    public LaneMoveProp? LaneMoveProp { get; set; } = new();
    public MoveProp MoveProp { get; set; } = new();
    public LaneMoveProp Lane => LaneMoveProp!;
}
