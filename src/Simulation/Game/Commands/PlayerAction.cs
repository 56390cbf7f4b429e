namespace Game;

using Hexmarch;

/// <summary>
/// One command of one side. It travels in two forms: as [index, [side, code, arguments]] from its player to the master
/// of the room, and as [client, index, side, code, arguments, result] inside the frame that every peer plays and
/// records.
/// </summary>
public readonly record struct PlayerAction(int id, GameAction action, object?[]? data)
{
    /// <summary>Whose program sent it; empty for what computer players do.</summary>
    public string clientId { get; init; } = "";

    /// <summary>
    /// The sender's own count of its commands, by which it knows the answer again; 0 when none is awaited.
    /// </summary>
    public int index { get; init; }

    /// <summary>Empty when it worked, else what the player reads.</summary>
    public string result { get; init; } = "";

    /// <summary>None for a form that cannot be read: it came from outside.</summary>
    public static PlayerAction? FromSent(string clientId, object?[]? sent) =>
        sent is [int index, object?[] and [var id, var code, var data, ..], ..]
            ? Read(clientId, index, id, code, data)
            : null;

    /// <summary>A result in the form is not read: every peer finds its own.</summary>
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
