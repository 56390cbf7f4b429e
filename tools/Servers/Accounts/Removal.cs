namespace Hexmarch.Servers;

/// <summary>
/// Takes away a player with all that others see of them. Whose chat and maps are a nuisance, no rule decides, but whoever runs the servers
/// (<c>./serve --remove PLAYER</c>).
/// </summary>
internal static class Removal
{
    /// <summary>Who would go: ids follow one another, and a wrong digit names somebody else.</summary>
    public static Json Describe(DevelopmentServer server, string playerId)
    {
        var player = Find(server, playerId);
        var maps = server.Database.Number($"SELECT COUNT(*) FROM maps WHERE owner = {player.Id}");
        return Json.Object().With("name", player.NickName).With("maps", maps);
    }

    public static Json Remove(DevelopmentServer server, string playerId)
    {
        var id = Find(server, playerId).Id;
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
        return true;
    }

    private static Account Find(DevelopmentServer server, string playerId) =>
        server.Accounts.Find(playerId) is { Id: not Accounts.SystemId } player
            ? player
            : throw new Refusal("there is no such player");
}
