namespace Game;

using MessagePack;

/// <summary>
/// What the master accepts of one client for one frame. A flood of commands would make the frame too large for the
/// centre, and end the match for everybody.
/// </summary>
public sealed class CommandLimit
{
    public const int MaxCommands = 64;
    public const int MaxBytes = 6 << 10;

    private readonly Dictionary<string, (int Frame, int Commands, int Bytes)> _used = [];

    /// <summary>Counts the command. False when its client has used up this frame.</summary>
    public bool Take(PlayerAction action, int frame)
    {
        var used = _used.GetValueOrDefault(action.clientId);
        if (used.Frame != frame)
            used = (frame, 0, 0);
        if (used.Commands == MaxCommands)
            return false;
        var size = MessagePackSerializer.Serialize(action.data).Length;
        if (used.Bytes + size > MaxBytes)
            return false;
        _used[action.clientId] = (frame, used.Commands + 1, used.Bytes + size);
        return true;
    }
}
