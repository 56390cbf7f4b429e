namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv.Halvex.Network;

/// <summary>Up to four players of one room, who take steps and then must agree about it. All seconds are the fast clock's.</summary>
public sealed class RandomRoom : IDisposable
{
    public const int Speed = 10;

    /// <summary>Longer than a seat of a match is kept.</summary>
    private const double Patience = 100;

    /// <summary>So long must all be well.</summary>
    private const double Calm = 8;

    private readonly DevelopmentServer _server;
    private readonly string _version;
    private readonly TimeProvider _time;
    private readonly List<RoomPlayer> _players;

    /// <param name="version">Of the players' game, so that they find only their own rooms.</param>
    public RandomRoom(DevelopmentServer server, string version, TimeProvider time)
    {
        _server = server;
        _version = version;
        _time = time;
        _players = [.. Enumerable.Range(0, 4).Select(_ => new RoomPlayer(server, version, time))];
    }

    public void Dispose() => _players.ForEach(player => player.Dispose());

    /// <summary>Null when all is well in the end.</summary>
    public string? Play(IReadOnlyList<RoomStep> steps)
    {
        var early = Await(() => _players.TrueForAll(player => player.Peer.IsAuthenticated) ? null : "not connected");
        if (early is not null)
            return early;
        foreach (var step in steps)
        {
            Take(step, _players[step.Who], _players[step.Whom]);
            Pass(step.Pause);
        }
        while (_players.Exists(player => player.IsBroken))
            Pass(0.1);
        return Await(WhatIsWrong) ?? TryMatch() ?? TryLeave();
    }

    private static void Take(RoomStep step, RoomPlayer who, RoomPlayer whom)
    {
        var rooms = who.Peer.Rooms;
        var mayLead = rooms is { CurrentRoom.running: false } && rooms.IsMaster() && !who.IsAsking;
        switch (step.Action)
        {
            case RoomAction.Create when rooms.CurrentRoom is null && !who.IsAsking:
                who.Create();
                break;
            case RoomAction.Join when rooms.CurrentRoom is null && !who.IsAsking:
                who.SeeksRoom = true;
                break;
            case RoomAction.Leave when rooms.CurrentRoom is not null && !who.IsAsking:
                rooms.Leave();
                break;
            case RoomAction.Kick when mayLead && who != whom:
                rooms.Kick(whom.Id);
                break;
            case RoomAction.Ready when rooms is { CurrentRoom.running: false } && !who.IsAsking:
                rooms.Ready();
                break;
            case RoomAction.ChangeRecord when mayLead:
                who.Map++;
                break;
            case RoomAction.Start when mayLead:
                rooms.StartRoom();
                break;
            case RoomAction.End when rooms.IsRunning() && rooms.IsMaster():
                rooms.EndRoom();
                break;
            case RoomAction.HandOver when mayLead && who != whom:
                rooms.TransferMaster(whom.Id);
                break;
            case RoomAction.Cut:
                who.Break(step.Outage, isSilent: false);
                break;
            case RoomAction.Silence:
                who.Break(step.Outage, isSilent: true);
                break;
            case RoomAction.CutOneLink when !who.IsBroken:
                who.CutOneLink(isTcp: step.Whom % 2 == 0);
                break;
            case RoomAction.Restart:
                who.Restart();
                break;
        }
    }

    private string? WhatIsWrong()
    {
        foreach (var player in _players)
        {
            if (!player.Peer.IsAuthenticated)
                return $"{Name(player)} has no connection";
            if (player.IsAsking)
                return $"{Name(player)} waits for an answer";
        }
        foreach (var room in _players.Where(InRoom).GroupBy(player => player.Peer.Rooms.CurrentRoom!.identity))
        {
            List<RoomPlayer> members = [.. room];
            var ids = members.Select(member => member.Id).Order().ToList();
            var masters = members.Where(member => member.Peer.Rooms.IsMaster()).ToList();
            if (masters is not [var master])
                return $"masters: [{Names(masters)}] of [{Names(members)}]";
            foreach (var member in members)
            {
                var rooms = member.Peer.Rooms;
                var known = rooms.GetAllClient().Select(client => client.clientId).Append(member.Id).Order().ToList();
                if (!known.SequenceEqual(ids))
                    return $"{Name(member)} knows [{Names(_players.Where(other => known.Contains(other.Id)))}] of [{Names(members)}]";
                if (member != master && rooms.NamedMaster != master.Id)
                    return $"{Name(member)} does not know that {Name(master)} is master";
                if (rooms.IsRunning() != master.Peer.Rooms.IsRunning())
                    return $"running is {rooms.IsRunning()} for {Name(member)}, not for the master {Name(master)}";
                if (rooms.CurrentRoom?.data.GetString() != master.Peer.Rooms.CurrentRoom?.data.GetString())
                    return $"{Name(member)} has the record {rooms.CurrentRoom?.data.GetString()}, the master {Name(master)} {master.Peer.Rooms.CurrentRoom?.data.GetString()}";
                if (rooms.IsRunning() && member.SecondsWithoutFrame > 5)
                    return $"{Name(member)} gets no frames of {Name(master)}";
            }
        }
        return null;
    }

    /// <summary>Each room can begin a match and end it.</summary>
    private string? TryMatch()
    {
        var masters = _players.Where(player => InRoom(player) && player.Peer.Rooms.IsMaster()).ToList();
        foreach (var running in new[] { false, true, false })
        {
            foreach (
                var rooms in masters.Select(master => master.Peer.Rooms).Where(rooms => rooms.IsRunning() != running)
            )
            {
                if (running)
                    rooms.StartRoom();
                else
                    rooms.EndRoom();
            }
            if (Await(() => Check(running)) is { } problem)
                return $"{(running ? "after a start" : "after an end")}: {problem}";
        }
        return null;

        string? Check(bool running) =>
            _players.Find(player => InRoom(player) && player.Peer.Rooms.IsRunning() != running) is { } other
                ? $"{Name(other)} is not there"
                : WhatIsWrong();
    }

    /// <summary>Nothing is left of the rooms without their players.</summary>
    private string? TryLeave()
    {
        foreach (var player in _players.Where(InRoom))
            player.Peer.Rooms.Leave();
        return Await(() =>
        {
            _players[0].AskForRooms();
            return _players[0].FindRoom() is null ? WhatIsWrong() : "an empty room is listed";
        });
    }

    private static bool InRoom(RoomPlayer player) => player.Peer.Rooms.CurrentRoom is not null;

    private string Name(RoomPlayer player) => $"{_players.IndexOf(player)}";

    private string Names(IEnumerable<RoomPlayer> players) => string.Join(' ', players.Select(Name));

    /// <summary>Until nothing has been wrong for a while; else what still is.</summary>
    private string? Await(Func<string?> whatIsWrong)
    {
        var start = _time.GetUtcNow();
        var wrongAt = start;
        var problem = whatIsWrong();
        while (_time.GetUtcNow() - wrongAt < TimeSpan.FromSeconds(Calm))
        {
            Pass(0.2);
            if (whatIsWrong() is not { } now)
                continue;
            problem = now;
            wrongAt = _time.GetUtcNow();
            if (wrongAt - start > TimeSpan.FromSeconds(Patience))
                return problem;
        }
        return null;
    }

    private void Pass(double seconds)
    {
        var end = _time.GetUtcNow() + TimeSpan.FromSeconds(seconds);
        do
        {
            _players.ForEach(player => player.Pump());
            Thread.Sleep(1);
        } while (_time.GetUtcNow() < end);
    }
}
