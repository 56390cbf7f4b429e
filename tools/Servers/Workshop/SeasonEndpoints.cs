/*
 * Serves the top rows of one of last season's boards as JSON. Map registers the only route, whose
 * handler reads the board from Leaderboards and has ToResult turn each entry into a row.
 */
namespace Hexmarch.Servers;

using Hexmarch.Backend;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Routing;

/// <summary>Last season's campaign boards, in the form of the outside service that the game asks for them.</summary>
internal static class SeasonEndpoints
{
    public static void Map(IEndpointRouteBuilder app, Leaderboards boards) =>
        app.MapGet(
            ServerAddress.LastSeasonPath + "/1.1/leaderboard/leaderboards/user/{name}/ranks",
            http =>
            {
                // That service's names have no hyphens.
                var board = ((string)http.Request.RouteValues["name"]!).Replace('_', '-');
                // The prefix keeps this apart from the present season's board of the same name. A
                // longer board is cut off after MostRows entries.
                var ranking = boards.Ranking(
                    Leaderboards.LastSeasonPrefix + board,
                    start: 0,
                    LeaderboardEndpoints.MostRows
                );
                var results = Json.List(ranking.Select(ToResult));
                return http.Response.WriteAsync(Json.Object().With("results", results).ToString());
            }
        );

    private static Json ToResult(Leaderboards.Entry entry)
    {
        var user = Json.Object().With("objectId", entry.Player.Id).With("nickName", entry.Player.NickName);
        // The reply's rank is one lower than the board's: rank 1 goes out as 0.
        return Json.Object().With("statisticValue", entry.Value).With("rank", entry.Rank - 1).With("user", user);
    }
}
