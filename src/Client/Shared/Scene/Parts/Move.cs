namespace Kiv;

/// <summary>An object that a movement part can move.</summary>
public interface Move : RealObject
{
    /// <summary>Milliseconds from one cell to the next.</summary>
    float GetMoveSpeedTime();

    /// <summary>World units per second.</summary>
    float GetMoveSpeed();
    float GetRotateSpeed();
    void OnMoveStart();
    void OnMoveStop();

    /// <summary>The distance that it keeps from obstacles and targets.</summary>
    float GetKeepRadius();
}
