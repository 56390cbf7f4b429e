namespace Kiv.Ashwyrm;

using Hexmarch;
using Hexmarch.Backend;

public static class Leaderboard
{
    /// <summary>
    /// Calls back with the rows {score, userId, rank, nickName, title, avatar} and the player's own {rank, value}. Both are
    /// empty after an error. While logged out the callback never runs.
    /// </summary>
    public static void List(string identity, int limit, Action<Json, Json>? callback)
    {
        if (!Auth.IsLogin())
            return;

        Api.Queue(
            () =>
            {
                LogTools.Log("list leaderboard: {0} {1}", [identity, limit]);
                var query = Json.Object()
                    .With("fields", "nick_name,id,country,title,avatar")
                    .With("limit", $"{limit}")
                    .With("start", "0");
                return Api.Get($"/workshop/leaderboard/{UrlPath.Segment(identity)}/rank", query, Auth.TokenHeader());
            },
            reply =>
            {
                var result = reply["result"];
                var rows = Json.List(result["list"].ListOrEmpty().Select(Row));
                callback?.Invoke(rows, result["self"].ObjectOrEmpty());
            }
        );
    }

    private static Json Row(Json entry) =>
        Json.Object()
            .With("score", entry["value"])
            .With("userId", entry["user"]["id"])
            .With("rank", entry["rank"].Int)
            .With("nickName", ForeignText.Clean(entry["user"]["nick_name"].TextOrEmpty(), ForeignText.LongestName))
            .With("title", entry["user"]["title"])
            .With("avatar", entry["user"]["avatar"]);
}
