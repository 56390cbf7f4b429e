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
                SecureGuest(call);
                return LogIn(call, accounts.SignInGuest(call.Text(GuestSecret.Key), call.Address));
            }
        );
        api.Login(
            "POST /auth/auth",
            call =>
            {
                var player = api.PlayerOf(call.Text("token"));
                try
                {
                    SecureGuest(call);
                }
                catch (Refusal)
                {
                    // A full disk keeps nobody from playing. The next login secures the account.
                }
                return LogIn(call, player, call.Text("token"));
            }
        );
        api.SlowLogin(
            "POST /auth/login",
            call => LogIn(call, accounts.SignInPassword(call.Text("username"), call.Text("password"), call.Address))
        );
        api.Login("POST /auth/loginCode", call => LogIn(call, accounts.SignInCode(call.Text("code"), call.Address)));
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

        api.Player(
            "GET /auth/loginCode",
            (call, player) => Json.Object().With("code", accounts.IssueCode(player, call.Address))
        );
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
                    var (roomId, timeLeft, hasEnded) => Json.Object()
                        .With("roomId", roomId)
                        .With("seconds", (int)timeLeft.TotalSeconds)
                        .With("hasEnded", hasEnded),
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

        void SecureGuest(Call call) => accounts.SecureGuest(call.Text("device_id"), call.Text(GuestSecret.Key));

        Json LogIn(Call call, Account account, string? token = null)
        {
            var record = accounts.LoginRecord(account, token);
            call.Http.Response.Cookies.Append(SessionCookie, record["token"].Text, new() { HttpOnly = true });
            return record;
        }
    }

    private static Json PlatformRecord(Call call) =>
        Json.TryParse(call.Text("content"), out var record) ? record : throw Refusal.Invalid("content");
}
