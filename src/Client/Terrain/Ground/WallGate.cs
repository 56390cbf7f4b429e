namespace Kiv;

using Hexmarch.Engine;

/// <summary>Marks the model of a gate in a wall. In a match the gate is a building, which stands in the model's place.</summary>
public sealed class WallGate : Component
{
    /// <summary>How far the doors are turned against the model, in degrees.</summary>
    public int angle;
}
