namespace Hexmarch.Tests;

using Kiv.Halvex.Network;

/// <summary>A player who does in a room what the game's pages and matches do by themselves.</summary>
public abstract class RoomPlayer(string version, TimeProvider time) : IDisposable
{
    private DateTimeOffset _askedAt;

    public abstract string Id { get; }
    public abstract RoomService Rooms { get; }

    /// <summary>Nothing is left to wait for before this player can enter a room.</summary>
    public abstract bool IsConnected { get; }

    /// <summary>The room's record as this player would write it.</summary>
    public int Map { get; set; }

    /// <summary>The player looks at the list of rooms, to join the first.</summary>
    public bool SeeksRoom { get; set; }

    /// <summary>A create or a join has no answer yet.</summary>
    public bool IsAsking { get; protected set; }
    public bool IsBroken { get; protected set; }

    /// <summary>What is wrong with this player alone.</summary>
    public virtual string? Problem => IsConnected ? (IsAsking ? "waits for an answer" : null) : "has no connection";

    /// <summary>Seconds after which all must be well: longer than a seat of a match is kept.</summary>
    public virtual double Patience => 100;

    public double SecondsWithoutFrame => SecondsSince(FrameAt);

    protected DateTimeOffset Now => time.GetUtcNow();
    protected DateTimeOffset FrameAt { get; set; }

    public abstract void Dispose();

    public abstract void Pump();

    /// <summary>The game dies and is started anew.</summary>
    public abstract void Restart();

    /// <summary>Something happens to the player's line.</summary>
    public abstract void Break(RoomStep step);

    public virtual void Create()
    {
        IsAsking = true;
        SeeksRoom = false;
        Rooms.CreateRoom(Record(), 4, version);
    }

    public virtual bool KnowsAsMaster(RoomPlayer other) => other == this || Rooms.NamedMaster == other.Id;

    public virtual void Leave() => Rooms.Leave();

    public virtual void Start() => Rooms.StartRoom();

    /// <summary>Whether this player can do something for the end of the match.</summary>
    public virtual bool MayEnd => Rooms.IsMaster();

    /// <summary>The match is over, and the master back in the room.</summary>
    public virtual void End() => Rooms.EndRoom();

    /// <summary>What the two see differently in their match.</summary>
    public virtual string? DifferenceTo(RoomPlayer master) => null;

    public void AskForRooms()
    {
        if (SecondsSince(_askedAt) < 1)
            return;
        _askedAt = Now;
        Rooms.RequestAllRooms();
    }

    public RoomInfo? FindRoom() => Rooms.GetAllDiscoveredRooms().Find(room => room.appVersion == version);

    protected double SecondsSince(DateTimeOffset moment) => (Now - moment).TotalSeconds;

    protected void Seek()
    {
        if (!SeeksRoom)
            return;
        AskForRooms();
        if (Rooms.CurrentRoom is not null || FindRoom() is not { } room)
            return;
        SeeksRoom = false;
        Join(room);
    }

    protected virtual void Join(RoomInfo room)
    {
        IsAsking = true;
        Rooms.Join(room.identity!, version);
    }

    /// <summary>The master's record names everybody who has a place.</summary>
    protected void KeepRecord()
    {
        if (!Rooms.IsMaster() || IsAsking || Rooms.CurrentRoom is not { running: false } room)
            return;
        var record = Record();
        if (!record.AsSpan().SequenceEqual(room.data))
            Rooms.ChangeRoom(record);
    }

    protected bool HasPlaceIn(RoomInfo room) => (room.data?.GetString() ?? "").Contains(Id);

    private byte[] Record() =>
        $"{Map} {string.Join(' ', Rooms.GetAllClient().Select(client => client.clientId).Append(Id).Order())}".GetBytes();
}
