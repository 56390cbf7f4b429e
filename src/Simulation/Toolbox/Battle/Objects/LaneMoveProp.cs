namespace Core.Basics;

using Hexmarch;

/// <summary>The size class of an object's footprint.</summary>
public enum Size : byte
{
    L0,
    L1,
    L2,
    L3,
    L4,
    L5,
}

public enum MovementMode : byte
{
    Path,
    Free,
    Garrison,
    Vehicle,
}

public enum DispersionMode : byte
{
    Slot,
    Auto,
}

public enum TargetPriority : byte
{
    Closest,
    BuildFirst,
    UnitFirst,
    LowestHp,
    HighestThreat,
}

/// <summary>The lane movement state of a troop. Distances and speeds are in thousandths of a world unit.</summary>
public class LaneMoveProp
{
    /// <summary>The cells of the lane. Troops on the same lane share them.</summary>
    public Vector2Int[]? Path;
    public short PathIdx;
    public Fix2 Position;
    public Fix2 Velocity;
    public int Speed = 1000;
    public int AttackRange = 1000;
    public int SightRange = 2000;
    public int Radius = 200;
    public MovementMode Movement;
    public TargetPriority Priority;
    public byte AttackMode;

    public bool HasPursueTarget;
    public Fix2 PursueTargetPos;
    public Size PursueTargetSize;

    /// <summary>A knock-back velocity and its remaining time.</summary>
    public Fix2 ImpulseVelocity;
    public int ImpulseRemainMs;
    public bool Moving;

    /// <summary>The state of the orbit around an obstacle: its side and its progress.</summary>
    public sbyte OrbitSide;
    public long LastBestDistSq;
    public byte OrbitNoProgressFrames;
    public byte OrbitMinIdx;
    public byte TargetWasInSight;
    public byte LastFramePassed;
    public byte HasReversed;
    public short OrbitAngleDeg;
    public Fix2 OrbitTestDir;
    public Fix2 OrbitTestEndPos;

    /// <summary>The attack slot that the troop has claimed around its target. The code is -1 without one.</summary>
    public Vector2Int ClaimedTargetHex;
    public int ClaimedSlotCode = -1;
    public int ClaimedSlotSpan;
    public Fix2 ClaimedSlotPos;
    public int TriedSlotsMask;
    public Vector2Int TriedTargetHex;

    public bool AvoidEnemies;
    public bool IgnoreFriend;
    public DispersionMode Dispersion;
}
