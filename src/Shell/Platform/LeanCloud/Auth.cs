namespace Kiv.LeanCloud;

using System.Net;
using Hexmarch;
using Hexmarch.Backend;
using Kiv.Halvex.Logic;

/// <summary>The LeanCloud user of this run, who is known by the open id of a social platform.</summary>
public static class Auth
{
    public static string SessionToken { get; set; } = "";
    public static string ObjectId { get; set; } = "";

    public static bool IsLogin() => SessionToken != "";

    /// <summary>A new user gets the player's name. After a refusal <see cref="IsLogin"/> stays false.</summary>
    public static async Task Login(GamePlayer player)
    {
        if (IsLogin())
            return;
        var record = player.Instance ?? Json.Missing;
        var identity = Json.Object().With("openid", record["openId"].Text);
        if (record["unionId"] is { IsText: true, Text: not "" } unionId)
            identity["unionid"] = unionId;
        var authData = Json.Object().With(record["platform"].Text, identity);

        var reply = await Api.Post("/users", Json.Object().With("authData", authData), Api.BaseHeader());
        if (!Api.IsSuccess(reply))
            return;
        SessionToken = reply["sessionToken"].Text;
        ObjectId = reply["objectId"].Text;
        if (Api.StatusOf(reply) == HttpStatusCode.OK || ObjectId == "")
            return;

        var name = record["nickName"] is { IsText: true, Text: not "" } nickName ? nickName.Text : "local";
        await Update(Json.Object().With("nickName", Json.Object().With("name", name)));
    }

    public static Task<Json> Self() => Api.Get("/users/me", null, SessionHeader());

    public static Task Update(Json data) => Api.Put("/users/" + UrlPath.Segment(ObjectId), data, SessionHeader());

    internal static Json SessionHeader() => Api.BaseHeader().With("X-LC-Session", SessionToken);
}
