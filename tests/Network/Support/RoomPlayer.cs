namespace Hexmarch.Tests;

using Kiv.Halvex.Network;

/// <summary>A player who does in a room what the game's pages and matches do by themselves.</summary>
internal abstract class RoomPlayer(TimeProvider time, Random random) : IDisposable
{
    private const string Version = "1";

    private DateTimeOffset _askedAt;

    public abstract string Id { get; }
    public abstract RoomService Rooms { get; }

    /// <summary>Nothing is left to wait for before this player can enter a room.</summary>
    public abstract bool IsConnected { get; }

    /// <summary>It is in the room's record, by which the battles are told apart.</summary>
    public int Map { get; set; } = ChooseMap(random);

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

    /// <summary>What the player has read at the end of each battle: the result, or why there is none.</summary>
    public List<(string Battle, string? Result, string? Error)> Ends { get; } = [];

    protected DateTimeOffset Now => time.GetUtcNow();
    protected DateTimeOffset FrameAt { get; set; }

    /// <summary>The record of the battle that is loaded or fought.</summary>
    protected string? Record { get; set; }
    protected RoomBattle? Battle { get; private set; }
    protected bool IsInBattle => Record is not null;

    /// <summary>The last battle is over for everybody. Other errors are this player's alone.</summary>
    protected bool HasEndedForAll => Ends[^1].Error is null or "all_hash_error" or "no_opponent" or "";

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
        Rooms.CreateRoom(MakeRecord(), RandomRoom.Players, Version);
    }

    public virtual bool KnowsAsMaster(RoomPlayer other) => other == this || Rooms.NamedMaster == other.Id;

    public virtual void Leave() => Rooms.Leave();

    public virtual void Start() => Rooms.StartRoom();

    /// <summary>The battle is over when all have given up but one.</summary>
    public void End() => Battle?.GiveUp();

    /// <summary>What the two see differently in their match.</summary>
    public string? DifferenceTo(RoomPlayer master) =>
        Battle is { } own && master.Battle is { } other ? own.DifferenceTo(other) : null;

    public void AskForRooms()
    {
        if (SecondsSince(_askedAt) < 1)
            return;
        _askedAt = Now;
        Rooms.RequestAllRooms();
    }

    public RoomInfo? FindRoom() => Rooms.GetAllDiscoveredRooms().Find(room => room.appVersion == Version);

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
        Rooms.Join(room.identity!, Version);
    }

    /// <summary>The master's record names everybody who has a place.</summary>
    protected void KeepRecord()
    {
        if (!Rooms.IsMaster() || IsAsking || Rooms.CurrentRoom is not { running: false } room)
            return;
        var record = MakeRecord();
        if (!record.AsSpan().SequenceEqual(room.data))
            Rooms.ChangeRoom(record);
    }

    /// <summary>True when the battle has ended: the last of <see cref="Ends"/> tells how.</summary>
    protected bool Fight()
    {
        Battle ??= new(Rooms, Id, Record!.Split(' ')[1..], time);
        Battle.Step();
        FrameAt = Battle.FrameAt;
        if (Battle.Result is null && Battle.Error is null)
            return false;
        Ends.Add((Record!, Battle.Result, Battle.Error));
        LeaveBattle();
        Map = ChooseMap(random);
        return true;
    }

    /// <summary>The host of a battle on the local network leaves it.</summary>
    protected void Forfeit() => Battle?.Forfeit();

    protected void LeaveBattle()
    {
        Battle?.Dispose();
        Battle = null;
        Record = null;
    }

    protected bool HasPlaceIn(RoomInfo room) => (room.data?.GetString() ?? "").Contains(Id);

    protected string NewId() => $"{random.NextInt64():x32}";

    private static int ChooseMap(Random random) => random.Next(1_000_000_000, int.MaxValue);

    private byte[] MakeRecord() =>
        $"{Map} {string.Join(' ', Rooms.GetAllClient().Select(client => client.clientId).Append(Id).Order())}".GetBytes();
}
