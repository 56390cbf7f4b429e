namespace Hexmarch.Tests;

using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;
using MessagePack;

/// <summary>
/// A room on a bad connection: frames come late, twice, out of order or not at all. Messages and requested frames come
/// late but reliably. Everything is serialised, as on a real connection.
/// </summary>
internal sealed class BadRoom
{
    private readonly Lock _lock = new();
    private readonly SeededRandom _random = new(7);
    private readonly PriorityQueue<Action, (int Due, int Order)> _mail = new();
    private readonly List<Seat> _seats = [];
    private int _now;
    private int _sent;

    /// <summary>The frames as the relay keeps them.</summary>
    public readonly List<byte[]> Relayed = [];
    public readonly List<string> Refused = [];

    /// <summary>How many messages went to single members.</summary>
    public int Letters;

    /// <summary>Members who have left since the start of the room. A match is told when it has been loaded.</summary>
    public readonly List<string> EarlyLeavers = [];

    /// <summary>From now on every frame arrives at once, before the messages that follow it.</summary>
    public bool IsGood;

    /// <summary>Every other request of a member for frames is lost, too.</summary>
    public bool LosesRequests;

    /// <summary>Nobody hears what the master says to all, as when it is too long.</summary>
    public bool IsMute;

    /// <summary>The master's line is broken: its frames are lost.</summary>
    public bool LosesMastersFrames;

    /// <summary>Ticks until the frames that a member asks for arrive.</summary>
    public int AnswerDelay = 4;

    /// <summary>This member's link is dead: no new frame arrives there.</summary>
    public string? CutOff;

    /// <summary>How long sending a message blocks, in milliseconds.</summary>
    public volatile int Slowness;

    public Seat Join(string id)
    {
        var seat = new Seat(this, id);
        lock (_lock)
            _seats.Add(seat);
        return seat;
    }

    /// <summary>Removes the master. The next one first receives all relayed frames, then the master switch.</summary>
    public void ReplaceMaster()
    {
        lock (_lock)
        {
            _seats.RemoveAt(0);
            var next = _seats[0];
            if (CutOff is null)
                SendFrames(next, 0);
            CutOff = null;
            Post(8, () => next.Listener?.OnMasterSwitch(new GamePlayer(false, next.Id)));
        }
    }

    public void Tick() => Interlocked.Increment(ref _now);

    public void Deliver()
    {
        while (true)
        {
            Action next;
            lock (_lock)
            {
                if (!_mail.TryPeek(out next!, out var when) || when.Due > _now)
                    return;
                _mail.Dequeue();
            }
            next();
        }
    }

    private void Post(int delay, Action work)
    {
        lock (_lock)
            _mail.Enqueue(work, (_now + delay, _sent++));
    }

    private void SendFrames(Seat to, int from)
    {
        for (var i = from; i < Relayed.Count; i++)
        {
            var frame = new FrameData(i, Relayed[i]);
            Post(AnswerDelay, () => to.Listener?.ReceiveFrame(frame));
        }
    }

    private static object? ThroughBytes(object? data) =>
        MessagePackSerializer.Deserialize<object?>(MessagePackSerializer.Serialize(data));

    internal sealed class Seat(BadRoom room, string id) : RoomRuntimeAction
    {
        private int _requests;

        public string Id => id;
        public RoomRuntimeListener? Listener { get; private set; }

        public void BindRoomRuntimeListener(RoomRuntimeListener? listener)
        {
            Listener = listener;
            foreach (var gone in room.EarlyLeavers)
                listener?.OnPlayerLeave(new GamePlayer(false, gone), exitSubType: 0);
        }

        public void BroadcastRoom(object? data)
        {
            if (room.IsMute)
                return;
            Thread.Sleep(room.Slowness);
            lock (room._lock)
            {
                foreach (var seat in room._seats)
                {
                    if (seat != this)
                        room.Post(2, () => seat.Listener?.ReceiveFromMaster(ThroughBytes(data)));
                }
            }
        }

        public void SendToClient(string clientId, object? data)
        {
            Thread.Sleep(room.Slowness);
            lock (room._lock)
            {
                room.Letters++;
                var seat = room._seats.Find(seat => seat.Id == clientId);
                room.Post(2, () => seat?.Listener?.ReceiveFromMaster(ThroughBytes(data)));
            }
        }

        public void SendToMaster(object? data)
        {
            lock (room._lock)
            {
                var master = room._seats[0];
                room.Post(2, () => master.Listener?.ReceiveFromClient(new GamePlayer(false, id), ThroughBytes(data)));
            }
        }

        public void SendFrame(long frameIndex, byte[] frameData)
        {
            lock (room._lock)
            {
                if (room._seats[0] != this || room.LosesMastersFrames)
                    return;
                if (frameIndex != room.Relayed.Count)
                {
                    // A new master plays the old one's last frames and relays them again.
                    if (
                        frameIndex > room.Relayed.Count
                        || !room.Relayed[(int)frameIndex].AsSpan().SequenceEqual(frameData)
                    )
                    {
                        room.Refused.Add($"{id} sent another frame {frameIndex} when {room.Relayed.Count} was due");
                    }

                    return;
                }
                room.Relayed.Add(frameData);
                foreach (var seat in room._seats)
                {
                    if (seat == this || seat.Id == room.CutOff)
                        continue;
                    if (room.IsGood)
                    {
                        room.Post(1, () => seat.Listener?.ReceiveFrame(new(frameIndex, frameData)));
                        continue;
                    }
                    for (
                        var copies = room._random.Next(0, 10) switch
                        {
                            0 => 0,
                            1 => 2,
                            _ => 1,
                        };
                        copies > 0;
                        copies--
                    )
                    {
                        room.Post(
                            room._random.Next(1, 12),
                            () => seat.Listener?.ReceiveFrame(new(frameIndex, frameData))
                        );
                    }
                }
            }
        }

        public void RequestFrameSync(int frame)
        {
            lock (room._lock)
            {
                if (room.LosesRequests && _requests++ % 2 == 0)
                    return;
                room.SendFrames(this, frame);
                var count = room.Relayed.Count;
                if (frame >= count)
                    room.Post(room.AnswerDelay, () => Listener?.ReceiveFrameCount(count));
            }
        }

        public void SendChat(object? data) { }
    }
}
