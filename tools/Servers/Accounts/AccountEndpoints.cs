namespace Hexmarch.Servers;

using Hexmarch.Backend;

/// <summary>Logins, tokens, preferences and cloud user data.</summary>
internal static class AccountEndpoints
{
    /// <summary>Holds the login token, for the one request that the client sends without the header "token".</summary>
    public const string SessionCookie = "session";

    public static void Map(BackendRoutes api, DevelopmentServer server)
    {
        var accounts = server.Accounts;

        api.Login(
            "POST /auth/guest",
            call =>
            {
                var code = call.Text(PlayerCode.Key);
                return LogIn(call, accounts.SignInGuest(code, call.Address), code);
            }
        );
        api.Login(
            "POST /auth/loginCode",
            call =>
            {
                var code = call.Text("code");
                var player = accounts.FindByCode(code) ?? throw new Refusal("CODE_ERROR");
                return LogIn(call, player, code);
            }
        );
        // With a login token, or the secret that a device had before there were player codes. It names the code to use from now on.
        api.Login(
            "POST /auth/auth",
            call =>
            {
                var token = call.Text("token");
                var code = call.Text(PlayerCode.Key);
                var owner = accounts.FindByToken(TokenKind.Login, token);
                var player = owner ?? accounts.FindByCode(token) ?? throw Refusal.AuthError();
                var isAdded = code.Length > 0 && accounts.AddCode(player, code, token);
                return LogIn(call, player, isAdded ? code : token, owner is null ? null : token);
            }
        );
        api.SlowLogin(
            "POST /auth/login",
            call => LogIn(call, accounts.SignInPassword(call.Text("username"), call.Text("password"), call.Address))
        );
        api.Login(
            "POST /auth/oauth",
            call => LogIn(call, accounts.SignInOauth(call.Text("channel"), call.Text("code"), call.Address))
        );
        api.SlowLogin(
            "POST /auth/appOauth",
            call =>
                LogIn(
                    call,
                    accounts.SignInApp(
                        call.Text("channel"),
                        call.Text("openId"),
                        call.Text("accessToken"),
                        call.Address
                    )
                )
        );
        api.Login(
            "POST /auth/appOfflineOauth",
            call => LogIn(call, accounts.SignInOffline(call.Text("channel"), PlatformRecord(call), call.Address))
        );

        api.Player("GET /auth/loginCode", (_, player) => Json.Object().With("code", accounts.IssueCode(player)));
        api.Login(
            "POST /auth/accessToken",
            call =>
            {
                var player = api.PlayerOf(call.Header("token"));
                return server.Centre.IsPlaying(player.Id)
                    ? throw new Refusal("PLAYING_ELSEWHERE")
                    : server.Tokens.Issue(TokenKind.Centre, player.Id);
            }
        );
        api.PlayerAlone(
            "GET /auth/match",
            (_, player) =>
                server.Centre.FindLeftMatch(player.Id) switch
                {
                    var (roomId, timeLeft, hasEnded, missedStart) => Json.Object()
                        .With("roomId", roomId)
                        .With("seconds", (int)timeLeft.TotalSeconds)
                        .With("hasEnded", hasEnded)
                        .With("missedStart", Convert.ToBase64String(missedStart)),
                    // The game that has ended may still seem to be there, so this one asks again.
                    null when server.Centre.IsPlaying(player.Id) => throw new Refusal("PLAYING_ELSEWHERE"),
                    null => Json.Object(),
                }
        );
        api.PlayerAlone(
            "DELETE /auth/match",
            (_, player) =>
            {
                server.Centre.GiveUpLeftMatch(player.Id);
                return true;
            }
        );
        // Every copy of the game can sign this request, so it must not yield a host token. The manager issues those.
        api.Open("POST /auth/clientServer", _ => throw Refusal.AuthError());
        api.Player(
            "POST /auth/online",
            (_, player) =>
            {
                accounts.MarkOnline(player);
                return Json.Object();
            }
        );

        api.PlayerAlone("GET /auth/getUserData", (call, player) => accounts.LoadUserData(player, call.Header("token")));
        api.Change(
            "POST /auth/updateUserData",
            (call, player) =>
                accounts.UpdateUserData(
                    player,
                    call.Header("token"),
                    call.Body["data"].IsObject ? call.Body["data"] : throw Refusal.Invalid("data")
                )
        );
        api.Change(
            "POST /auth/preference",
            (call, player) =>
            {
                // Each write stores the whole account with its profile, so a key that comes often is written once.
                var preferences = Json.Object();
                foreach (var pair in call.Body["value"].Chunk(2))
                    preferences[pair[0].Text] = pair.ElementAtOrDefault(1) ?? Json.Null;
                foreach (var (key, value) in preferences.Members)
                    accounts.SetPreference(player, key, value);
            }
        );
        api.Change(
            "POST /auth/changeNickName",
            (call, player) =>
            {
                // The client sends empty text for a member that its record lacks.
                foreach (var key in (string[])["nickName", "avatar"])
                {
                    if (call.Text(key).Length > 0)
                        accounts.SetPreference(player, key, call.Body[key]);
                }
            }
        );

        Json LogIn(Call call, Account account, string code = "", string? token = null)
        {
            var record = accounts.LoginRecord(account, token);
            call.Http.Response.Cookies.Append(SessionCookie, record["token"].Text, new() { HttpOnly = true });
            return code.Length > 0 ? record.With("code", PlayerCode.Read(code)) : record;
        }
    }

    private static Json PlatformRecord(Call call) =>
        Json.TryParse(call.Text("content"), out var record) ? record : throw Refusal.Invalid("content");
}
