namespace Kiv;

/// <summary>How a bound value is compared.</summary>
public enum JudgeAction
{
    Equal,
    UnEqual,
    GreaterOrEqual,
    LessOrEqual,
    Greater,
    Less,

    /// <summary>The value is a time that has not come yet.</summary>
    Timer,

    /// <summary>The value is a time that has passed.</summary>
    CountDown,

    /// <summary>The object has a member of the given name.</summary>
    Check,
}

internal static class JudgeActions
{
    /// <summary>The six relations of numbers; every other judge fails.</summary>
    public static bool Holds(this JudgeAction judge, double value, double reference) =>
        judge switch
        {
            JudgeAction.Equal => value == reference,
            JudgeAction.UnEqual => value != reference,
            JudgeAction.GreaterOrEqual => value >= reference,
            JudgeAction.LessOrEqual => value <= reference,
            JudgeAction.Greater => value > reference,
            JudgeAction.Less => value < reference,
            _ => false,
        };

    /// <summary>For values that have no order.</summary>
    public static bool Holds(this JudgeAction judge, bool areEqual) =>
        judge == (areEqual ? JudgeAction.Equal : JudgeAction.UnEqual);
}
