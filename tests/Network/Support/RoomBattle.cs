namespace Hexmarch.Tests;

using global::Game;
using global::Game.Defines;
using Kiv.Halvex.Network;

/// <summary>A player's battle: the real match, and what the battle's page does with it.</summary>
internal sealed class RoomBattle : IDisposable
{
    /// <summary>Seconds without a frame until the page gives the battle up, and until it has begun.</summary>
    private const double Patience = 60,
        PatienceAtStart = 120;

    private const int FramesBetweenOrders = 15;

    private readonly Device _device;
    private readonly IRoomService _rooms;
    private readonly TimeProvider _time;
    private DateTimeOffset _steppedAt;

    /// <param name="people">A player alone fights the computer.</param>
    public RoomBattle(IRoomService rooms, string id, string[] people, TimeProvider time)
    {
        _rooms = rooms;
        _time = time;
        _steppedAt = FrameAt = time.GetUtcNow();
        var map = Device.Map<RoomMap>(people.Length > 1 ? people : [id, ""], category: "battle");
        _device = new(
            id,
            map,
            core =>
            {
                core.SyncModule.Bind(rooms);
                core.SetRoomMode(rooms.IsMaster(), online: true, room: true, waitPlayer: people.Length - 1);
            },
            isRunning: rooms.HasReturned,
            hasOutpost: false
        );
        if (rooms.HasReturned)
            rooms.Rejoin();
    }

    /// <summary>The number of the last frame that was played, and when that was.</summary>
    public int Frame { get; private set; } = -1;
    public DateTimeOffset FrameAt { get; private set; }

    /// <summary>How each side has ended, as the player reads it.</summary>
    public string? Result { get; private set; }

    /// <summary>Why the battle was broken off, as the player reads it.</summary>
    public string? Error { get; private set; }

    public string? DifferenceTo(RoomBattle other)
    {
        var frames = _device.Hashes.Keys.Where(frame =>
            other._device.Hashes.TryGetValue(frame, out var hash) && hash != _device.Hashes[frame]
        );
        return frames.Any() ? $"another battle from frame {frames.Min()} on" : null;
    }

    /// <summary>The host of a battle on the local network leaves it.</summary>
    public void Forfeit() => _device.Core.EndWithoutMaster();

    public void GiveUp() => _device.Do(GameAction.GiveUp);

    public void Step()
    {
        var now = _time.GetUtcNow();
        var seconds = (now - _steppedAt).TotalSeconds;
        if (seconds < 0.05)
            return;
        _steppedAt = now;
        // A master without a line stands still, as the others do.
        _device.Step(_device.Core.Master && _rooms.IsCutOff ? 0 : (float)seconds);
        if (_device.Frames.CurrentFrame != Frame)
        {
            FrameAt = now;
            Frame = _device.Frames.CurrentFrame;
            if (Frame > 0 && Frame % FramesBetweenOrders == 0)
                _device.March();
        }
        // The master ends it with a click.
        if (_device.Core.Master && _device.Heard.Remove("all die"))
            _device.Core.FastEnd();
        if (_device is { Settlement: { } settlement } && _device.Heard.Exists(line => line.StartsWith("end")))
            Result ??= string.Join(' ', settlement["playerList"].Select(seat => seat["detail"]["result"].Int));
        Error ??= _device.Error;
        if (now - FrameAt > TimeSpan.FromSeconds(Frame > 0 ? Patience : PatienceAtStart))
            Error ??= "time_out";
    }

    public override string ToString() =>
        $"frame {Frame}, {string.Join(", ", _device.Heard.Where(line => !line.StartsWith("init")))}";

    public void Dispose() => _device.Core.Destroy();
}
