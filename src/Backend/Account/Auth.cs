namespace Kiv.Ashwyrm;

using Hexmarch;
using Hexmarch.Backend;

/// <summary>
/// The login state, which belongs to the main thread, and the account requests. Each task completes with the whole
/// reply envelope, unchecked; <see cref="Ashwyrm"/> runs the logins that fill the state.
/// </summary>
public static partial class Auth
{
    private static long _lastOnlineTime;

    /// <summary>A secret: it stands in no log. Empty while logged out.</summary>
    public static string SessionToken { get; set; } = "";

    /// <summary>The id of the account record.</summary>
    public static string Id { get; set; } = "";

    /// <summary>The identity of the local player in the whole game.</summary>
    public static string UserId { get; set; } = "";

    public static bool IsLogin() => !string.IsNullOrEmpty(SessionToken);

    /// <summary>Forgets the login. The backend is not told.</summary>
    public static void Logout()
    {
        SessionToken = "";
        Id = "";
        UserId = "";
        _lastOnlineTime = 0;
    }

    /// <summary>The signed headers with the cookies and the login token.</summary>
    public static Dictionary<string, string> TokenHeader()
    {
        var header = Api.CookieHeader();
        header["token"] = SessionToken;
        return header;
    }

    public static Task<Json> Login(string username, string password) =>
        PostLogin("/auth/login", Json.Object().With("username", username).With("password", password));

    /// <summary>
    /// Opens the account with what this computer had before there were player codes: a login token or a longer secret.
    /// </summary>
    /// <param name="code">Opens the account from now on; empty for none.</param>
    public static Task<Json> Token(string token, string code = "") =>
        PostLogin("/auth/auth", Json.Object().With("token", token).With(PlayerCode.Key, code));

    /// <summary>The code makes a new account.</summary>
    public static Task<Json> Guest(string code = "") =>
        PostLogin("/auth/guest", Json.Object().With(PlayerCode.Key, code));

    public static Task<Json> Oauth(string channel, string code, string state) =>
        PostLogin("/auth/oauth", Json.Object().With("channel", channel).With("code", code).With("state", state));

    public static Task<Json> AppOauth(string channel, string openId, string accessToken) =>
        PostLogin(
            "/auth/appOauth",
            Json.Object().With("channel", channel).With("openId", openId).With("accessToken", accessToken)
        );

    public static Task<Json> AppOfflineOauth(string channel, string content) =>
        PostLogin("/auth/appOfflineOauth", Json.Object().With("channel", channel).With("content", content));

    /// <summary>Opens the account of this player code.</summary>
    public static Task<Json> LoginCode(string code) => PostLogin("/auth/loginCode", Json.Object().With("code", code));

    /// <summary>Asks for a new player code, which ends the former ones when it is first used.</summary>
    public static Task<Json> GetLoginCode() => Api.Get("/auth/loginCode", null, TokenHeader());

    public static void GetLoginCode(Action<Json, string>? cb) =>
        Api.Deliver(ChangeCode(), reply => Api.AutoResult(reply, cb));

    public static Task<Json> ChangeInfo(string name, string avatar) =>
        Api.Post("/auth/changeNickName", Json.Object().With("nickName", name).With("avatar", avatar), TokenHeader());

    /// <summary>The result is the token that the centre's room service accepts.</summary>
    public static Task<Json> accessToken(string Namespace, string mode) =>
        Api.Post("/auth/accessToken", Json.Object().With("namespace", Namespace).With("mode", mode), TokenHeader());

    /// <summary>
    /// The match that an earlier start of the game has left, as "roomId" and the "seconds" that the seat is still kept. Of one that
    /// "hasEnded", there is the result. One that has begun without the game has its room's record as "missedStart".
    /// </summary>
    public static void LeftMatch(Action<Json, string> cb) =>
        Api.Deliver(Api.Get("/auth/match", null, TokenHeader()), reply => Api.AutoResult(reply, cb));

    /// <summary>The player does not return to that match: it goes on without that side.</summary>
    public static void GiveUpLeftMatch() => Api.Deliver(Api.Delete("/auth/match", null, TokenHeader()), _ => { });

    public static Task<Json> ClientServerToken(string ns) =>
        Api.Post("/auth/clientServer", Json.Object().With("namespace", ns), Api.BaseHeader());

    /// <summary>The heartbeat. Start it on the main thread.</summary>
    public static async Task<Json> Online()
    {
        // The backend expects the time in single precision.
        var body = Json.Object().With("last_time", (double)(float)_lastOnlineTime);
        var reply = await Api.Post("/auth/online", body, TokenHeader());
        if (reply["status"].Int == Api.SuccessStatus || reply["message"].Text.Length == 0)
            _lastOnlineTime = TimeTools.CurrentSecond();
        return reply;
    }

    /// <summary>The former codes end only when this computer has saved the new one.</summary>
    private static async Task<Json> ChangeCode()
    {
        var reply = await GetLoginCode();
        var code = reply["result"]["code"].TextOrEmpty();
        if (Api.GetError(reply) == "" && KnownPlayers.ChangeCode(code))
            await Token(SessionToken, code);
        return reply;
    }

    private static Task<Json> PostLogin(string url, Json body)
    {
        AppendDeviceInfo(body);
        return Api.Post(url, body, Api.BaseHeader());
    }

    private static void AppendDeviceInfo(Json body)
    {
        foreach (var (key, value) in Analytics.GetDeviceInfo().Members)
            body[key] = value;
    }
}
