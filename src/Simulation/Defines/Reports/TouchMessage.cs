namespace Core.Defines;

using Hexmarch;

/// <summary>Troops meet a building or each other at this cell.</summary>
public sealed class TouchMessage
{
    public Vector2Int Center;
}
