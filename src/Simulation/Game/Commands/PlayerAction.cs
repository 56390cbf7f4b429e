namespace Game;

using System.Globalization;
using Hexmarch;

/// <summary>
/// One command of one side. The sent form, [index, [side, code, arguments]], goes from the player to the room's master.
/// The frame form, [client, index, side, code, arguments, result], is what every peer plays and records.
/// </summary>
public readonly record struct PlayerAction(int id, GameAction action, object?[]? data)
{
    /// <summary>The user id of the sender; empty for computer players.</summary>
    public string clientId { get; init; } = "";

    /// <summary>
    /// The sender's sequence number, which matches the result to its callback; 0 if no result is expected.
    /// </summary>
    public int index { get; init; }

    /// <summary>The error text for the player; empty on success.</summary>
    public string result { get; init; } = "";

    /// <summary>The master gives up for a player who has left. The argument tells it from a surrender.</summary>
    public static PlayerAction Leave(int side) => new(side, GameAction.GiveUp, [1]);

    /// <summary>Reads the sent form. Returns null if it is malformed.</summary>
    public static PlayerAction? FromSent(string clientId, object?[]? sent) =>
        sent is [var index, object?[] and [var id, var code, var data, ..], ..]
            ? Read(clientId, index, id, code, data)
            : null;

    /// <summary>Reads the frame form. Its result is ignored, because every peer computes its own.</summary>
    public static PlayerAction? FromFrame(object?[]? frame) =>
        frame is [null or string, var index, var id, var code, var data, ..]
            ? Read(frame[0] as string ?? "", index, id, code, data)
            : null;

    public object?[] ToObject() => [clientId, index, id, (byte)action, data, result];

    /// <summary>
    /// A whole number of at most 32 bits: MessagePack decodes the shortest form of an integer as the narrowest type. What is
    /// no such number stays as it is.
    /// </summary>
    public static object? Widen(object? value) =>
        value switch
        {
            byte or sbyte or short or ushort => Convert.ToInt32(value, CultureInfo.InvariantCulture),
            uint and <= int.MaxValue => (int)(uint)value,
            _ => value,
        };

    private static PlayerAction? Read(string clientId, object? index, object? id, object? code, object? data)
    {
        if (Widen(index) is not int number || Widen(id) is not int side || data is not (null or object?[]))
            return null;
        if (!TableValue.TryInt(code, out var action) || action is < 0 or > 255)
            return null;
        return new(side, (GameAction)action, (object?[]?)data) { clientId = clientId, index = number };
    }
}
