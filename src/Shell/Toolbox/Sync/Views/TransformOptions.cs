namespace Kiv.Halvex.Scripts;

using System.Numerics;

public enum TransformParam : byte
{
    Off,
    OnlyPosition,
    OnlyRotation,
    OnlyScale,
    PositionAndRotation,
    All,
}

/// <summary>How an object moves to its network position.</summary>
public enum PositionParam : byte
{
    Disabled,
    FixedSpeed,
    EstimatedSpeed,

    /// <summary>At the speed that the agent sends.</summary>
    SynchronizeValues,
    MoveTowardsComplex,
    Lerp,
}

public enum RotationParam : byte
{
    Disabled,
    FixedSpeed,
    SynchronizeValues,
    Lerp,
}

public enum ScaleParam : byte
{
    Disabled,
    MoveTowards,
    Lerp,
}

/// <summary>How far an object runs ahead of its network position.</summary>
public enum ExtrapolatedParam : byte
{
    Disabled,
    SynchronizeValues,
    EstimateSpeed,
    FixedSpeed,
}

/// <summary>Where the agent takes the transform from.</summary>
public interface CustomTransform
{
    Vector3 SyncPosition();
    Quaternion SyncRotation();
    Vector3 SyncScale();

    /// <summary>Before every send, with the milliseconds by which the others are behind.</summary>
    void StartSync(int time) { }
}

/// <summary>The options of one synchronised transform. Every client must use the same.</summary>
public sealed class TransformOptions
{
    public TransformParam TransformParam = TransformParam.Off;
    public CustomTransform? CustomTransform;

    public PositionParam positionParam = PositionParam.SynchronizeValues;
    public float positionSpeed = 3;
    public bool TeleportEnabled = true;
    public float TeleportIfDistanceGreaterThan = 3;

    // For rules of the game's own: none here reads these.
    public float Acceleration = 2,
        Deceleration = 2;
    public bool DrawErrorGizmo = true;

    public ExtrapolatedParam extrapolatedParam = ExtrapolatedParam.SynchronizeValues;
    public float extrapolatedPositionSpeed = 3;
    public bool IncludingRoundTripTime = true;

    /// <summary>Extrapolation needs two at least.</summary>
    public int NumberOfStoredPositions = 1;

    /// <summary>Extrapolation ends after twice so many network frames without news.</summary>
    public int IfTimeLesserThan = 2;

    public RotationParam rotationParam = RotationParam.FixedSpeed;
    public float rotationSpeed = 180;

    public ScaleParam scaleParam = ScaleParam.Disabled;
    public float scaleSpeed = 1;
}
