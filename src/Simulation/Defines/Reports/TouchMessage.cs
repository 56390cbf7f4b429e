namespace Core.Defines;

using Hexmarch;

/// <summary>Troops touch a building or each other around this cell.</summary>
public sealed class TouchMessage
{
    public Vector2Int Center;
}
