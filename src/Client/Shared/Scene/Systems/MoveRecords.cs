namespace Kiv;

using System.Numerics;
using Hexmarch.Engine.Entities;

public enum MoveStatus
{
    None,

    /// <summary>Towards another entity, until the two touch.</summary>
    Target,
    Position,

    /// <summary>Along a direction, up to a limit point.</summary>
    Direction,
    Stop,
    Teleport,

    /// <summary>Along a curved leg.</summary>
    Turn,

    /// <summary>Along a straight leg.</summary>
    Line,
}

public record struct MoveStatusData(MoveStatus status);

/// <summary>Where an entity moves. Its <see cref="MoveStatusData"/> says which of the fields count.</summary>
public struct MoveData
{
    public Vector3 position;
    public Entity target;
    public Vector3 direction;

    /// <summary>World units per second.</summary>
    public float speed;

    /// <summary>The length of a leg that has no time.</summary>
    public float distance;
    public Vector3 limitPosition;
    public Vector3 start;
    public Vector3 end;

    /// <summary>The control point of a curved leg.</summary>
    public Vector3 middle;

    /// <summary>How much of the leg is done; exactly 1 at its end.</summary>
    public float progress;

    /// <summary>Milliseconds of game time, like the three below.</summary>
    public float startTime;

    /// <summary>Without a time the leg is walked at the speed.</summary>
    public float time;
    public float endTime;

    /// <summary>How long the leg has been paused.</summary>
    public float waitTime;
}

public enum LookStatus
{
    None,
    Target,
    Position,
    Angle,
    Direction,

    /// <summary>Spins continuously.</summary>
    Rotate,

    /// <summary>Faces its direction of movement.</summary>
    ForWard,

    /// <summary>Copies the rotation of another entity.</summary>
    Sync,
    Stop,
}

public record struct LookStatusData(LookStatus status, LookStatus lastStatus = LookStatus.None);

/// <summary>What an entity turns to. Its <see cref="LookStatusData"/> says which of the fields count.</summary>
public struct LookData
{
    public Vector3 position;
    public Quaternion rotation;

    /// <summary>The last two positions of an entity that faces the way it moves.</summary>
    public Vector3 current;
    public Vector3 last;

    /// <summary>A heading in degrees.</summary>
    public float angle;
    public Entity target;
    public Vector3 direction;

    /// <summary>Radians per second.</summary>
    public float speed;
}

/// <summary>A correction of the position and the seconds over which to spread it. No system applies it.</summary>
public record struct MoveAmendData(
    Vector3 _offsetPosition,
    float _surplusFrameTime,
    float _totalFrameTime,
    float _maxFrameTime,
    float _minFrameTime
);

/// <summary>The object that an entity rides on. No system applies it.</summary>
public record struct MoveVehicleData(Entity target, float radius, Vector3 last = default, Vector3 prev = default);

/// <summary>The entity neither moves nor turns until this time of the world's clock, in seconds.</summary>
public record struct ActionFrozenData(double lastTime);

/// <summary>The entity neither moves nor turns until it is released; an automatic hold lasts one update.</summary>
public record struct ActionHoldData(bool auto);

/// <summary>An obstacle: closed, it holds the elements that it touches; open, it releases them.</summary>
public record struct MoveHoldData(bool close, byte type, float radius);
