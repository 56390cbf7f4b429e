namespace Hexmarch.Servers;

using Game.Defines;

/// <summary>Who meets on a map, and on which side. Bots take the empty seats.</summary>
public sealed record RankedMatch(MatchMapDefine Map, List<Ticket>[] Sides)
{
    public List<Ticket> People { get; } = [.. Sides.SelectMany(side => side)];
    public List<object?[]> Bots { get; } = [];
    public int EmptySeats => Map.PlayerNumber - People.Count;

    /// <summary>The players come side by side: the room host seats them in this order.</summary>
    public object?[] ToArray(string roomId, byte[]? roomData)
    {
        var bots = new Queue<object?[]>(Bots);
        var players = new List<object?[]>();
        foreach (var side in Sides)
        {
            players.AddRange(side.Select(ticket => new object?[] { ticket.PlayerId, ticket.Score, ticket.Data }));
            for (var seat = side.Count; seat < Map.SideSize && bots.Count > 0; seat++)
                players.Add(bots.Dequeue());
        }
        return [roomId, players, Map.Mode, $"{Map.Id}", Bots.Count, roomData];
    }
}
