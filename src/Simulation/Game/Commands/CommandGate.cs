namespace Game;

using MessagePack;

/// <summary>
/// What the master accepts of its clients: each command once, since a client repeats those that seem lost, and only so
/// many for one frame. A flood would make the frame too large for the centre, and end the match for everybody.
/// </summary>
public sealed class CommandGate
{
    public const int MaxCommands = 64;
    public const int MaxBytes = 6 << 10;

    /// <summary>What a client may send in the whole match, since the centre keeps all frames: so much, and more with each frame.</summary>
    public const int MaxBytesAtOnce = 64 << 10;
    public const int BytesAFrame = 100;

    private readonly Lock _lock = new();
    private readonly HashSet<(string Client, int Number)> _taken = [];
    private readonly Dictionary<string, (int Frame, int Commands, int Bytes, long AllBytes)> _used = [];

    /// <summary>False for a command that was taken before, or when its client has used up this frame.</summary>
    public bool Take(PlayerAction action, int frame)
    {
        lock (_lock)
        {
            if (_taken.Contains((action.clientId, action.index)))
                return false;
            var used = _used.GetValueOrDefault(action.clientId);
            if (used.Frame != frame)
                used = (frame, 0, 0, used.AllBytes);
            if (used.Commands == MaxCommands)
                return false;
            // On the local network a player chooses the id, and it stands in the frame with each command.
            var size = MessagePackSerializer.Serialize(action.ToObject()).Length;
            var allBytes = used.AllBytes + size;
            if (used.Bytes + size > MaxBytes || allBytes > MaxBytesAtOnce + (long)frame * BytesAFrame)
                return false;
            _used[action.clientId] = (frame, used.Commands + 1, used.Bytes + size, allBytes);
            Note(action);
            return true;
        }
    }

    /// <summary>The commands of a frame count as taken, whoever was the master.</summary>
    public void OnFrame(object?[] commands)
    {
        lock (_lock)
        {
            foreach (var command in commands)
            {
                if (PlayerAction.FromFrame(command as object?[]) is { } action)
                    Note(action);
            }
        }
    }

    /// <summary>The match is played again from the room's frames, which may lack what was taken last.</summary>
    public void Restart()
    {
        lock (_lock)
            _taken.Clear();
    }

    /// <summary>Computer players, and clients that expect no result, do not number their commands.</summary>
    private void Note(PlayerAction action)
    {
        if (action.index > 0 && action.clientId != "")
            _taken.Add((action.clientId, action.index));
    }
}
