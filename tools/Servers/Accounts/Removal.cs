namespace Hexmarch.Servers;

/// <summary>
/// Takes away a player with all that others see of them, or one map. Whose chat and maps are a nuisance, no rule decides, but whoever runs the
/// servers (<c>./serve --remove NUMBER</c>). Maps have other numbers than players.
/// </summary>
internal static class Removal
{
    public static string Ask(DevelopmentServer server, string number)
    {
        if (FindMap(server, number) is { } map)
            return $"{Describe(server, map)} cannot be brought back, and its author stays. Remove it?";
        var player = Find(server, number);
        var maps = server.Database.Number($"SELECT COUNT(*) FROM maps WHERE owner = {player.Id}");
        return $"{player} has {maps} maps in the workshop. Nothing of this player can be brought back. Remove?";
    }

    public static string Remove(DevelopmentServer server, string number)
    {
        var gone = FindMap(server, number) is { } map
            ? RemoveMap(server, map)
            : RemovePlayer(server, Find(server, number));
        PlatformLog.Info($"[Servers] {gone}");
        return gone;
    }

    private static string RemoveMap(DevelopmentServer server, WorkshopMap map)
    {
        var gone = $"{Describe(server, map)} is gone.";
        server.Database.Transaction(() => server.Maps.Delete(map));
        return gone;
    }

    private static string RemovePlayer(DevelopmentServer server, Account player)
    {
        var id = player.Id;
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
        return $"{player} is gone, with all that others saw of them.";
    }

    private static string Describe(DevelopmentServer server, WorkshopMap map) =>
        $"The map \"{map.Version.Title}\" ({map.No}) of {server.Accounts.Find(map.Owner)}";

    /// <summary>Null also for the game's own maps, which the next start would publish again.</summary>
    private static WorkshopMap? FindMap(DevelopmentServer server, string number) =>
        server.Maps.Find(number) is { Owner: not Accounts.SystemId } map ? map : null;

    private static Account Find(DevelopmentServer server, string playerId) =>
        server.Accounts.Find(playerId) is { Id: not Accounts.SystemId } player
            ? player
            : throw new Refusal($"there is no player or map with the number {playerId}");
}
