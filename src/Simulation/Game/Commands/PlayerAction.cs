namespace Game;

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

    /// <summary>Reads the sent form. Returns null if it is malformed.</summary>
    public static PlayerAction? FromSent(string clientId, object?[]? sent) =>
        sent is [int index, object?[] and [var id, var code, var data, ..], ..]
            ? Read(clientId, index, id, code, data)
            : null;

    /// <summary>Reads the frame form. Its result is ignored, because every peer computes its own.</summary>
    public static PlayerAction? FromFrame(object?[]? frame) =>
        frame is [null or string, int index, var id, var code, var data, ..]
            ? Read(frame[0] as string ?? "", index, id, code, data)
            : null;

    public object?[] ToObject() => [clientId, index, id, (byte)action, data, result];

    private static PlayerAction? Read(string clientId, int index, object? id, object? code, object? data)
    {
        if (id is not int side || data is not (null or object?[]))
            return null;
        if (!TableValue.TryInt(code, out var number) || number is < 0 or > 255)
            return null;
        return new(side, (GameAction)number, (object?[]?)data) { clientId = clientId, index = index };
    }
}
