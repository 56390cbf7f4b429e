namespace Kiv.MapData;

using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

// What the server reports back. Start and Time are the beginning and the end of a state, counted from 1970.

/// <summary>A state whose times are milliseconds.</summary>
public abstract record TimedState(int Type, object?[]? Params, long Start, long Time)
{
    /// <summary>Whole seconds that remain.</summary>
    public int SurplusTime() => (int)(Time / 1000 - TimeTools.CurrentSecond());

    /// <summary>Whole seconds in all.</summary>
    public int AllTime() => (int)((Time - Start) / 1000);
}

public sealed record Sustain(int Type, object?[]? Params, long Start, long Time, bool CanBreak, string? Schedule)
    : TimedState(Type, Params, Start, Time),
        SubmitData
{
    public static Sustain Read(Items items) =>
        new(items.Int(0), items.OptionalArray(1), items.Long(2), items.Long(3), items.Flag(4), items.Text(5));

    public object?[] Object() => [Type, Params, Start, Time, CanBreak, Schedule ?? ""];
}

public sealed record SustainSingle(int Type, object?[]? Params, long Start, long Time, int CanAction, int BreakAction)
    : TimedState(Type, Params, Start, Time),
        SubmitData
{
    public static SustainSingle Read(Items items) =>
        new(items.Int(0), items.OptionalArray(1), items.Long(2), items.Long(3), items.Int(4), items.Int(5));

    public object?[] Object() => [Type, Params, Start, Time, CanAction, BreakAction];
}

/// <summary>
/// A state whose times are seconds. They are written as single-precision numbers, but not kept as such: those are two
/// minutes apart at today's dates.
/// </summary>
public sealed record Transmit(int Type, object?[]? Params, double Start, double Time, int TriggerAction, bool CanCover)
    : SubmitData
{
    public static Transmit Read(Items items) =>
        new(items.Int(0), items.OptionalArray(1), items.Long(2), items.Long(3), items.Int(4), items.Flag(5));

    public int SurplusTime() => (int)((long)Time - TimeTools.CurrentSecond());

    public int AllTime() => (int)(Time - Start);

    public object?[] Object() => [Type, Params, (float)Start, (float)Time, TriggerAction, CanCover];
}

/// <summary>An entry of a ranked set.</summary>
public sealed record SortedData(object? Value, int Score) : SubmitData
{
    public static SortedData Read(Items items) => new(items[0], items.Int(1));

    public object?[] Object() => [Value, Score];
}
