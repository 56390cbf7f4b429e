namespace Kiv;

using System.Numerics;
using Hexmarch.Engine.Entities;

/// <summary>A value that <see cref="AnimationSystem"/> moves from one end to the other. Times are in seconds.</summary>
public struct AnimationData
{
    public float value;
    public float from;
    public float to;
    public float time;

    /// <summary>The wait before every pass.</summary>
    public float delay;
    public LoopType loopType;
    public EaseType easeType;

    /// <summary>Set once the first delay is over.</summary>
    public bool start;

    /// <summary>Set one frame after a pass without a loop has reached its last value.</summary>
    public bool end;

    /// <summary>Seconds into the current pass, its delay included.</summary>
    public float _time;

    /// <summary>A ping-pong pass is on its way back.</summary>
    public bool _invert;

    /// <summary>Pauses the animation.</summary>
    public bool stop;
}

/// <summary>The animated value moves the entity between two positions.</summary>
public record struct AnimationTranslationData(Vector3 start, Vector3 end);

/// <summary>The animated value turns the entity between two sets of Euler angles, in degrees.</summary>
public record struct AnimationRotationData(Vector3 start, Vector3 end);

/// <summary>The animated value scales the entity. Entities scale uniformly, so only x counts.</summary>
public record struct AnimationScaleData(Vector3 start, Vector3 end);

/// <summary>Keeps the ends of an <see cref="AnimationTranslationData"/> on two other entities.</summary>
public record struct AnimationEntityData(Entity start, Entity end);
