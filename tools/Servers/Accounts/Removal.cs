namespace Hexmarch.Servers;

/// <summary>
/// Takes away a player with all that others see of them. Whose chat and maps are a nuisance, no rule decides, but whoever runs the servers
/// (<c>./serve --remove PLAYER</c>).
/// </summary>
internal static class Removal
{
    /// <summary>Returns the name that the player had.</summary>
    public static string Remove(DevelopmentServer server, string playerId)
    {
        var (database, friendships) = (server.Database, server.Friendships);
        if (server.Accounts.Find(playerId) is not { Id: not Accounts.SystemId } player)
            throw Refusal.NotFound();
        var id = long.Parse(player.Id);
        database.Transaction(() =>
        {
            database.Query($"SELECT * FROM maps WHERE owner = {id}", WorkshopMap.Read).ForEach(server.Maps.Delete);
            friendships.Of(player.Id).ForEach(friend => friendships.End(player.Id, friend));
            database.Execute($"DELETE FROM friend_requests WHERE {id} IN (sender, addressee)");
            database.Execute($"DELETE FROM follows WHERE {id} IN (account, author)");
            database.Execute($"DELETE FROM chat_lines WHERE sender = {id}");
            database.Execute($"DELETE FROM map_marks WHERE account = {id}");
            database.Execute($"DELETE FROM scores WHERE account = {id}");
            database.Execute(
                $"""
                DELETE FROM map_reports WHERE EXISTS
                    (SELECT * FROM json_each(meta, '$.playerList') WHERE json_extract(value, '$.user.id') = {player.Id})
                """
            );
            database.Execute($"DELETE FROM tokens WHERE subject = {player.Id}");
            database.Execute($"DELETE FROM credentials WHERE account = {id}");
            // The account stays without a name, so that nobody else gets its id.
            database.Execute(
                $"UPDATE accounts SET nick_name = '', avatar = 'adult_1', country = '', title = 0, user_data = '{{}}' WHERE id = {id}"
            );
        });
        server.Centre.End(player.Id);
        server.GameServer.End(player.Id);
        return player.NickName;
    }
}
