namespace Hexmarch.Servers;

using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Routing;

/// <summary>The manager service: tokens for room hosts, the trophies of their ranked matches, and the operator's commands.</summary>
internal static class ManagerEndpoints
{
    /// <summary>
    /// A match is only kept so that its trophies are given once, and to the right commanders. It lasts for up to twenty minutes, in which players
    /// of one address who always leave at once can begin 16,000 others.
    /// </summary>
    private const int KeptMatches = 100_000;

    public static void Map(IEndpointRouteBuilder app, DevelopmentServer server)
    {
        // Without a transaction around it, a token is also issued while the disk is full.
        app.MapPost(
            "/system/service/authorize",
            Call.AnswerAlone(
                server,
                server.Turns,
                ForRoomHost(call => server.Tokens.IssueHost(new(call.Text("namespace"), call.Body["csVersion"].Int)))
            )
        );
        app.MapPost(
            "/system/trophy/begin",
            Call.Answer(server, ForRoomHost(call => BeginMatch(server.Database, call)))
        );
        app.MapPost("/system/trophy/end", Call.Answer(server, ForRoomHost(call => EndMatch(server, call))));
        app.MapMethods(
            "/system/operator/{command}/{argument}",
            [HttpMethods.Get, HttpMethods.Post],
            Call.AnswerAlone(server, server.Turns, ForRoomHost(call => Order(server, call)))
        );

        // The map editor asks for this and has no manager token. It gives only what the workshop shows to everybody.
        app.MapGet(
            "/system/db/user_map/{no}",
            Call.Answer(server, call => server.Maps.ToRecord(server.Maps.Published(call.Route("no")), viewer: null))
        );

        Func<Call, Json> ForRoomHost(Func<Call, Json> handle) =>
            call =>
                Secrets.AreEqual(call.Header("token"), server.ManagerToken) ? handle(call) : throw Refusal.AuthError();
    }

    /// <summary>A GET asks, and a POST does it.</summary>
    private static Json Order(DevelopmentServer server, Call call)
    {
        var command = OperatorCommand.All[call.Route("command")];
        var step = HttpMethods.IsPost(call.Http.Request.Method) ? command.Act : command.Ask;
        return step(server, call.Route("argument"));
    }

    private static Json BeginMatch(Database database, Call call)
    {
        var characters = Json.Object();
        foreach (var player in call.Body["players"])
            characters[player["open_id"].Text] = player["character_id"].Int;
        database.Execute($"INSERT OR REPLACE INTO matches VALUES ({RoomOf(call)}, {characters}, 0)");
        database.Execute($"DELETE FROM matches WHERE rowid <= (SELECT MAX(rowid) FROM matches) - {KeptMatches}");
        return true;
    }

    /// <summary>
    /// Awards the trophies. A report that arrives again awards nothing. One whose beginning was lost awards all but the characters' trophies.
    /// </summary>
    private static Json EndMatch(DevelopmentServer server, Call call)
    {
        var database = server.Database;
        var room = RoomOf(call);
        database.Execute($"INSERT OR IGNORE INTO matches VALUES ({room}, {Json.Object()}, 0)");
        if (database.Execute($"UPDATE matches SET settled = 1 WHERE room = {room} AND NOT settled") == 0)
            return true;

        var characters = Json.Parse(database.Text($"SELECT characters FROM matches WHERE room = {room}")!);
        foreach (var result in call.Body["results"])
        {
            // Computer players have no account, and neither has a player who was removed meanwhile.
            if (server.Accounts.Find(result["open_id"].Text) is not { } player)
                continue;
            if (result["has_quit"].Flag)
                server.Presence.SetQuit(player.Id, server.Options.Time.GetUtcNow());
            foreach (var board in TrophyBoards(call.Body["map_id"].Int, characters[player.Id]))
                server.Leaderboards.Add(board, player, result["delta"].Int);
        }
        return true;
    }

    private static IEnumerable<string> TrophyBoards(int mapId, Json character)
    {
        yield return Leaderboards.TrophyTotal;
        yield return $"{Leaderboards.TrophyMapPrefix}{mapId}";
        if (character.Exists)
        {
            yield return $"{Leaderboards.TrophyCharacterPrefix}{character.Int}";
            yield return $"{Leaderboards.TrophyMapPrefix}{mapId}_char_{character.Int}";
        }
    }

    private static string RoomOf(Call call) =>
        call.Text("room_id") is { Length: > 0 } room ? room : throw Refusal.Invalid("room_id");
}
