namespace Hexmarch.Tests;

using Kiv.Halvex.Network;

/// <summary>Up to four players of one room, who take steps and then must agree about it.</summary>
/// <param name="wait">Lets a moment pass.</param>
internal sealed class RandomRoom(List<RoomPlayer> players, TimeProvider time, Action wait) : IDisposable
{
    public const int Players = 4;

    /// <summary>Seconds for which all must be well.</summary>
    private const double Calm = 8;

    /// <summary>A busy machine plays for less time than passes.</summary>
    private const double LongestPass = 0.1;

    private double _played;

    public void Dispose() => players.ForEach(player => player.Dispose());

    /// <summary>Null when all is well in the end.</summary>
    public string? Play(IReadOnlyList<RoomStep> steps)
    {
        var early = Await(() => players.TrueForAll(player => player.IsConnected) ? null : "not connected");
        if (early is not null)
            return early;
        foreach (var step in steps)
        {
            Take(step, players[step.Who], players[step.Whom]);
            Pass(step.Pause);
        }
        while (players.Exists(player => player.IsBroken))
            Pass(0.1);
        return Await(WhatIsWrong) ?? TryMatch() ?? TryLeave();
    }

    /// <summary>
    /// All who have seen the end of a battle have read the same result, and nobody has lost a battle to a short outage.
    /// </summary>
    public string? FindWrongEnd(bool mayBeLost)
    {
        // Whoever was there alone may have begun the battle without a line.
        var battles = players
            .SelectMany(player => player.Ends)
            .GroupBy(end => end.Battle)
            .Where(ends => ends.Count() > 1);
        foreach (var ends in battles)
        {
            var isLost = ends.Any(end => end.Error is not (null or "start_lost" or "no_opponent"));
            if (isLost && !mayBeLost || ends.Select(end => end.Result).OfType<string>().Distinct().Count() > 1)
                return $"ends of one battle: {string.Join(", ", ends.Select(end => end.Result ?? end.Error))}";
        }
        return null;
    }

    private static void Take(RoomStep step, RoomPlayer who, RoomPlayer whom)
    {
        var rooms = who.Rooms;
        var mayLead = rooms is { CurrentRoom.running: false } && rooms.IsMaster() && !who.IsAsking;
        // The pages are covered while they reconnect.
        if (step.Action < RoomAction.Cut && !who.IsConnected)
            return;
        switch (step.Action)
        {
            case RoomAction.Create when rooms.CurrentRoom is null && !who.IsAsking:
                who.Create();
                break;
            case RoomAction.Join when rooms.CurrentRoom is null && !who.IsAsking:
                who.SeeksRoom = true;
                break;
            case RoomAction.Leave when rooms.CurrentRoom is not null && !who.IsAsking:
                who.Leave();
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
                who.Start();
                break;
            case RoomAction.End when rooms.IsRunning():
                who.End();
                break;
            case RoomAction.HandOver when mayLead && who != whom:
                rooms.TransferMaster(whom.Id);
                break;
            case RoomAction.Restart:
                who.Restart();
                break;
            case RoomAction.CutOneLink when who.IsBroken:
                break;
            case >= RoomAction.Cut:
                who.Break(step);
                break;
        }
    }

    private string? WhatIsWrong()
    {
        foreach (var player in players)
        {
            if (player.Problem is { } problem)
                return $"{Name(player)} {problem}";
        }
        foreach (var room in players.Where(InRoom).GroupBy(player => player.Rooms.CurrentRoom!.identity))
        {
            List<RoomPlayer> members = [.. room];
            var ids = members.Select(member => member.Id).Order().ToList();
            var masters = members.Where(member => member.Rooms.IsMaster()).ToList();
            if (masters is not [var master])
                return $"masters: [{Names(masters)}] of [{Names(members)}]";
            foreach (var member in members)
            {
                var rooms = member.Rooms;
                var known = rooms.GetAllClient().Select(client => client.clientId).Append(member.Id).Order().ToList();
                if (!known.SequenceEqual(ids))
                    return $"{Name(member)} knows [{Names(players.Where(other => known.Contains(other.Id)))}] of [{Names(members)}]";
                if (!member.KnowsAsMaster(master))
                    return $"{Name(member)} does not know that {Name(master)} is master";
                if (rooms.IsRunning() != master.Rooms.IsRunning())
                    return $"running is {rooms.IsRunning()} for {Name(member)}, not for the master {Name(master)}";
                var record = rooms.CurrentRoom?.data.GetString();
                var newest = master.Rooms.CurrentRoom?.data.GetString();
                if (record != newest)
                    return $"{Name(member)} has the record {record}, the master {Name(master)} {newest}";
                if (rooms.IsRunning() && member.SecondsWithoutFrame > 5)
                    return $"{Name(member)} gets no frames of {Name(master)}";
                if (rooms.IsRunning() && member.DifferenceTo(master) is { } difference)
                    return $"{Name(member)} and {Name(master)}: {difference}";
            }
        }
        return null;
    }

    /// <summary>Each room can begin a match and end it.</summary>
    private string? TryMatch()
    {
        foreach (var running in new[] { false, true, false })
        {
            foreach (var player in players.Where(player => InRoom(player) && player.Rooms.IsRunning() != running))
            {
                if (!running)
                    player.End();
                else if (player.Rooms.IsMaster())
                    player.Start();
            }
            if (Await(() => Check(running)) is { } problem)
                return $"{(running ? "after a start" : "after an end")}: {problem}";
        }
        return null;

        string? Check(bool running) =>
            players.Find(player => InRoom(player) && player.Rooms.IsRunning() != running) is { } other
                ? $"{Name(other)} is not there"
                : WhatIsWrong();
    }

    /// <summary>Nothing is left of the rooms without their players.</summary>
    private string? TryLeave()
    {
        foreach (var player in players.Where(InRoom))
            player.Leave();
        return Await(() =>
        {
            players[0].AskForRooms();
            return players[0].FindRoom() is null ? WhatIsWrong() : "an empty room is listed";
        });
    }

    private static bool InRoom(RoomPlayer player) => player.Rooms.CurrentRoom is not null;

    private string Name(RoomPlayer player) => $"{players.IndexOf(player)}";

    private string Names(IEnumerable<RoomPlayer> players) => string.Join(' ', players.Select(Name));

    /// <summary>Until nothing has been wrong for a while; else what still is.</summary>
    private string? Await(Func<string?> whatIsWrong)
    {
        var start = _played;
        var wrongAt = start;
        var problem = whatIsWrong();
        while (_played - wrongAt < Calm)
        {
            Pass(0.2);
            if (whatIsWrong() is not { } now)
                continue;
            problem = now;
            wrongAt = _played;
            if (wrongAt - start > players.Max(player => player.Patience))
                return problem;
        }
        return null;
    }

    private void Pass(double seconds)
    {
        var end = time.GetUtcNow() + TimeSpan.FromSeconds(seconds);
        DateTimeOffset now;
        do
        {
            var before = time.GetUtcNow();
            players.ForEach(player => player.Pump());
            wait();
            now = time.GetUtcNow();
            _played += Math.Min((now - before).TotalSeconds, LongestPass);
        } while (now < end);
    }
}
