namespace Kiv;

/// <summary>
/// The number of a request or message. Numbers are given out as the tables of ids are first used: they mean something
/// in this run only.
/// </summary>
public readonly record struct SystemValue(int value)
{
    private static int key;

    /// <summary>The next free number.</summary>
    public static SystemValue Gain => new(++key);

    public static SystemValue I(int i) => new(i);
}
