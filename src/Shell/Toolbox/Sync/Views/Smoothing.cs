namespace Kiv.Halvex.Scripts;

using System.Numerics;
using Hexmarch;

// The settings and the received state of each part of a transform. They are plain records, so that the same rules serve
// a view and the entity world's workers.

/// <summary>The times of one smoothing step. Only the delta is in seconds, the others are milliseconds.</summary>
public readonly record struct SmoothingTimes(float Delta, long PingTime, int FrameInterval, long LocalTimestamp)
{
    public static SmoothingTimes Now(float delta) =>
        new(delta, ConnectManager.CenterClient.PingTime, ConnectManager.frameInterval, ConnectManager.LocalTimestamp());
}

/// <summary>One stored network position.</summary>
public record struct PositionBuffer(Vector3 Value);

public record struct Extrapolated(
    ExtrapolatedParam param,
    float positionSpeed,
    bool IncludingRoundTripTime,
    int NumberOfStoredPositions,
    int IfTimeLesserThan
);

public record struct ExtrapolatedData(double m_LastSerializeTime, Vector3 m_LastPosition)
{
    /// <summary>Stores a received position; the oldest one drops out.</summary>
    public void DeserializePosition(Span<PositionBuffer> oldPosition, Vector3 position, long now)
    {
        m_LastPosition = position;
        m_LastSerializeTime = now;
        if (oldPosition.IsEmpty)
            return;
        oldPosition[1..].CopyTo(oldPosition);
        oldPosition[^1] = new(position);
    }

    /// <summary>Seconds since the last position; 0 when that is too long ago to go by.</summary>
    public readonly float TimePassed(Extrapolated param, SmoothingTimes times)
    {
        var elapsed = times.LocalTimestamp - m_LastSerializeTime + (param.IncludingRoundTripTime ? times.PingTime : 0);
        return elapsed > 2 * times.FrameInterval * param.IfTimeLesserThan ? 0 : (float)(elapsed / 1000);
    }

    public readonly Vector3 GetOldestPosition(ReadOnlySpan<PositionBuffer> oldPosition) =>
        oldPosition.IsEmpty ? m_LastPosition : oldPosition[0].Value;

    /// <summary>How far the object has probably come since the last position.</summary>
    public readonly Vector3 GetPosition(
        Extrapolated param,
        ReadOnlySpan<PositionBuffer> oldPosition,
        float speed,
        SmoothingTimes times
    )
    {
        var seconds = TimePassed(param, times);
        var way = m_LastPosition - GetOldestPosition(oldPosition);
        return param.param switch
        {
            ExtrapolatedParam.FixedSpeed => way.Normalised() * param.positionSpeed * seconds,
            ExtrapolatedParam.EstimateSpeed => way * times.FrameInterval * seconds,
            ExtrapolatedParam.SynchronizeValues => way.Normalised() * speed * seconds,
            _ => Vector3.Zero,
        };
    }
}

public struct SyncPositionData
{
    /// <summary>For <see cref="PositionParam.MoveTowardsComplex"/> and extrapolation. Only the game sets it.</summary>
    public float m_CurrentSpeed;
    public float m_SynchronizedSpeed;
    public Vector3 m_NetworkPosition;
    public ExtrapolatedData extrapolated;
}

public record struct SyncPositionParam(
    bool TeleportEnabled,
    float TeleportIfDistanceGreaterThan,
    PositionParam param,
    float speed,
    Extrapolated extrapolated
)
{
    // For rules of the game's own: none here reads these.
    public float Acceleration,
        Deceleration;

    public readonly Vector3 Update(
        in SyncPositionData data,
        ReadOnlySpan<PositionBuffer> oldPosition,
        Vector3 current,
        SmoothingTimes times
    )
    {
        if (TeleportEnabled && Vector3.Distance(current, data.m_NetworkPosition) > TeleportIfDistanceGreaterThan)
            return data.m_NetworkPosition;
        var ahead = data.extrapolated.GetPosition(extrapolated, oldPosition, data.m_CurrentSpeed, times);
        var target = data.m_NetworkPosition + ahead;
        return param switch
        {
            PositionParam.FixedSpeed => MoveAt(speed),
            PositionParam.SynchronizeValues => data.m_SynchronizedSpeed > 0
                ? MoveAt(data.m_SynchronizedSpeed)
                : current,
            PositionParam.MoveTowardsComplex => MoveAt(data.m_CurrentSpeed),
            PositionParam.Lerp => Vector3.Lerp(current, target, Math.Clamp(speed * times.Delta, 0, 1)),
            _ => target,
        };

        Vector3 MoveAt(float pace) => Vectors.MoveTowards(current, target, pace * times.Delta);
    }
}

public struct SyncRotationData
{
    public Quaternion m_NetworkRotation;

    /// <summary>Degrees a second.</summary>
    public float m_SynchronizedTurnSpeed;
}

public record struct SyncRotationParam(RotationParam param, float speed)
{
    public readonly Quaternion Update(in SyncRotationData data, Quaternion current, float deltaTime)
    {
        var target = data.m_NetworkRotation;
        return param switch
        {
            RotationParam.Lerp => Quaternion.Lerp(current, target, Math.Clamp(speed * deltaTime, 0, 1)),
            RotationParam.FixedSpeed => Vectors.RotateTowards(current, target, speed * deltaTime),
            RotationParam.SynchronizeValues when data.m_SynchronizedTurnSpeed != 0 => Vectors.RotateTowards(
                current,
                target,
                data.m_SynchronizedTurnSpeed * deltaTime
            ),
            _ => target,
        };
    }
}

public struct SyncScaleData
{
    public Vector3 m_NetworkScale;
}

public record struct SyncScaleParam(ScaleParam param, float speed)
{
    /// <summary>Works on a uniform scale, which follows the x of the network's.</summary>
    public readonly float Update(in SyncScaleData data, float current, float deltaTime) =>
        param switch
        {
            ScaleParam.MoveTowards => Vectors
                .MoveTowards(new Vector3(current), data.m_NetworkScale, speed * deltaTime)
                .X,
            ScaleParam.Lerp => float.Lerp(current, data.m_NetworkScale.X, Math.Clamp(speed * deltaTime, 0, 1)),
            _ => data.m_NetworkScale.X,
        };
}
