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
        if (server.Accounts.Find(playerId) is not { Id: not Accounts.SystemId and var id } player)
            throw new Refusal("there is no such player");
        var database = server.Database;
        database.Transaction(() =>
        {
            database.Query($"SELECT * FROM maps WHERE owner = {id}", WorkshopMap.Read).ForEach(server.Maps.Delete);
            server.Friendships.Of(id).ForEach(friend => server.Friendships.End(id, friend));
            database.Execute(
                $"""
                DELETE FROM friend_requests WHERE sender = {id} OR addressee = {id};
                DELETE FROM follows WHERE account = {id} OR author = {id};
                DELETE FROM chat_lines WHERE sender = {id};
                DELETE FROM map_marks WHERE account = {id};
                DELETE FROM map_reports WHERE {id} IN
                    (SELECT json_extract(iif(type = 'object', value, NULL), '$.user.id') FROM json_each(meta, '$.playerList'));
                DELETE FROM scores WHERE account = {id};
                DELETE FROM tokens WHERE subject = {id};
                DELETE FROM credentials WHERE account = {id};
                UPDATE accounts SET platform = {Accounts.Removed}, nick_name = '', user_data = {Json.Object()} WHERE id = {id};
                """
            );
        });
        server.Centre.End(id);
        server.GameServer.End(id);
        return player.NickName;
    }
}
