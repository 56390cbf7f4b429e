namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>
/// The parts of a figure that move by themselves. The head, the arms and what the right hand holds go along with the
/// body, and all of them with the whole.
/// </summary>
public enum Part : byte
{
    Whole,
    Body,
    Head,
    LeftArm,
    RightArm,
    Tool,
    LeftLeg,
    RightLeg,
    Wheel,
    Blade,
}

/// <summary>
/// An animation clip of a figure: Idle, Walk, Run, Attack, Die ... Its curves run from time 0 to 1 over its length.
/// </summary>
[Saved]
public sealed class Motion
{
    public string Name = "";

    /// <summary>The length in seconds.</summary>
    public float Length = 1;
    public bool Loops = true;

    /// <summary>The motion that follows; without one the last pose stays.</summary>
    public string Then = "";

    /// <summary>Plays while this flag of the player is set, or once when it is raised.</summary>
    public string When = "";

    /// <summary>
    /// An animation event: the receiver's method that is called at this fraction of the length, for example when the
    /// sword strikes.
    /// </summary>
    public string Calls = "";
    public float CallsAt;

    [Saved(Inside = true)]
    public List<PartMotion> Moves = [];
}

/// <summary>How a part moves: curves over the motion's length. It turns about its joint, in degrees.</summary>
[Saved]
public sealed class PartMotion
{
    public Part Part;
    public Vector3 Joint;
    public Curve? X;
    public Curve? Y;
    public Curve? Z;
    public Curve? TurnX;
    public Curve? TurnY;
    public Curve? TurnZ;
    public Curve? Size;

    internal Matrix4x4 At(float time)
    {
        var turn = EulerAngles.ToRotation(new(Value(TurnX), Value(TurnY), Value(TurnZ)));
        return Matrix4x4.CreateTranslation(-Joint)
            * Matrix4x4.CreateScale(Size?.At(time) ?? 1)
            * Matrix4x4.CreateFromQuaternion(turn)
            * Matrix4x4.CreateTranslation(Joint + new Vector3(Value(X), Value(Y), Value(Z)));

        float Value(Curve? curve) => curve?.At(time) ?? 0;
    }
}
