namespace Kiv;

using Hexmarch;
using Hexmarch.Backend;
using Kiv.Ashwyrm;
using Kiv.Halvex;
using Kiv.Halvex.Logic;
using Namespace = Kiv.Halvex.Network.Namespace;

// Logging in and out. No token is ever written to a log.
public static partial class Project
{
    private const string LocalSuffix = ":local";

    /// <summary>The action to run once the game server is connected.</summary>
    private static Action? connectAction;

    /// <summary>The player of the last local login.</summary>
    private static GamePlayer? localPlayer;

    /// <summary>The id of the player who plays on this device without an account.</summary>
    public static string LocalPlayerId => Machine.DeviceId + LocalSuffix;

    /// <summary>
    /// The player's id does not tell: a stranger's server could give an account that of the local player, and replace the profile
    /// which is kept under it.
    /// </summary>
    public static bool IsLocalLogin => ReferenceEquals(AuthConnect.player, localPlayer);

    /// <summary>No server knows a player of this id.</summary>
    public static bool IsLocalId(string userId) => userId.EndsWith(LocalSuffix, StringComparison.Ordinal);

    /// <summary>The id of a player in one room of the local network.</summary>
    public static string MakeLocalId() => $"{Guid.NewGuid():N}{LocalSuffix}";

    /// <summary>Makes the device's own player the current one. An account's saved token stays for the next start.</summary>
    public static void LoginLocally(Json record)
    {
        ForgetLogin();
        localPlayer = AuthConnect.player;
        localPlayer.Inited(record);
        localPlayer.Id = localPlayer.UserId = LocalPlayerId;
        Auth.Id = Auth.UserId = LocalPlayerId;
    }

    /// <summary>
    /// Logs in to the game server, connecting first if need be. An empty token means the developer file's, else the saved
    /// one. The callback gets the token that worked.
    /// </summary>
    public static void AuthFlow(string? token, Action<string>? callback)
    {
        LogTools.Process("[ PROJECT ] start auth flow");
        if (!Client.Connected)
        {
            LogTools.Info("[ PROJECT ] Need connect client");
            WhenConnected(() => AuthFlow(token, callback));
            return;
        }
        if (AuthConnect.IsLogin)
        {
            LogTools.Info("[ PROJECT ] Already login success");
            return;
        }
        ChangeLocation();
        AuthConnect.App(
            ProjectUpdateManager.single.OnMainThread<bool>(success =>
            {
                LogTools.Info("[ PROJECT ] App Auth:" + success);
                SendStepKey("authConnect");
                // After a reconnect too.
                if (AuthConnect.IsLogin)
                    AuthConnect.LogInAgain();
                else
                    LogInWithToken(ChooseToken(token), callback);
            })
        );
    }

    /// <summary>
    /// Logs the player of the backend in at the game server too, which friends and parties need. The game goes on without
    /// it: an unreachable server only sends the page <see cref="SystemMessage.ConnectFail"/>.
    /// </summary>
    /// <param name="callback">runs again after each reconnect</param>
    public static void JoinGameServer(Action<bool> callback)
    {
        var done = Queue.OnMainThread(callback);
        WithLoginNamespace(() =>
        {
            if (Client.Of(Namespace.NamespaceDefault).IsConnected)
                AuthConnect.Auth(Auth.SessionToken, OnLoggedIn);
            else
                done(false);
        });

        void OnLoggedIn(GamePlayer? player)
        {
            if (player is null)
                done(false);
            else
                SceneConnect.Connect(done);
        }
    }

    /// <summary>The next start logs this player in again. Announces the login to the page.</summary>
    public static void SaveLoginToken(GamePlayer player, string? nickName)
    {
        RememberLogin(player);
        if (player.Instance is { } record && !record["nickName"].Flag && !string.IsNullOrEmpty(nickName))
            record["nickName"] = nickName;
        ProjectUpdateManager.single.LogicSuccess(player, nickName ?? "");
    }

    /// <summary>A developer's token from a file is not kept.</summary>
    internal static void RememberLogin(GamePlayer player)
    {
        if (player.Instance is not { } record || (UserSetting is not null && UserSetting.token == AuthConnect.Token))
            return;
        KnownPlayers.Keep(record);
        KnownPlayers.LogIn(player.UserId);
        Queue.Enqueue(KnownPlayers.NameFormer);
    }

    /// <summary>Logs out and closes the connections.</summary>
    public static void UnAuthFlow()
    {
        LogTools.Process("[ PROJECT ] start unauth flow");
        if (AuthConnect.IsLogin)
        {
            AnalyticsManager.Event("logout");
            if (Single)
                AuthConnect.Logout();
        }
        // Leaving the offline game keeps the device's account.
        if (!IsLocalLogin)
            KnownPlayers.LogIn(null);
        ForgetLogin();
        if (!Client.OfflineMode)
            Client.Close();
    }

    /// <summary>Tells the game server the player's language and the whole hours of the time zone.</summary>
    public static void ChangeLocation() =>
        AuthConnect.Location(Localization.Instance.GetLanguageAbbreviation(), DateTimeOffset.Now.Offset.Hours);

    /// <summary>Runs a request to the game server's login namespace, after connecting both if need be.</summary>
    internal static void WithLoginNamespace(Action request)
    {
        if (!Client.Connected)
            WhenConnected(OpenNamespace);
        else if (Client.Of(Namespace.NamespaceDefault).IsConnected)
            request();
        else
            OpenNamespace();

        void OpenNamespace() => AuthConnect.App(Queue.OnMainThread<bool>(OnOpened));

        void OnOpened(bool success)
        {
            // The login client would call again after every reconnect.
            AuthConnect.Listener.OnConnectAction = null;
            request();
        }
    }

    /// <summary>
    /// Opens the game-server connection and runs the action once it is up. An action that is already pending is not
    /// replaced.
    /// </summary>
    private static void WhenConnected(Action action)
    {
        connectAction ??= action;
        // The centre has users of its own, and they see to it.
        if (Client.IsRunning)
            Client.Reconnect();
        else
            Client.Connect();
    }

    private static string ChooseToken(string? given) =>
        new[] { given, UserSetting?.token }.FirstOrDefault(token => !string.IsNullOrEmpty(token)) ?? Auth.SessionToken;

    private static void LogInWithToken(string token, Action<string>? callback)
    {
        if (token == "")
        {
            AskForLogin();
            return;
        }
        AnalyticsManager.Event("autoLogin");
        LogTools.Info("[ PROJECT ] App Page:" + CurrentPage);
        CurrentPage?.Send(SystemMessage.AutoLogin, token);
        AuthConnect.Auth(token, ProjectUpdateManager.single.OnMainThread<GamePlayer?>(OnAnswer));

        void OnAnswer(GamePlayer? player)
        {
            if (player is null)
            {
                AskForLogin();
                return;
            }
            ShareLoginWithBackend(player);
            SaveLoginToken(player, null);
            callback?.Invoke(token);
        }
    }

    /// <summary>The game server hands out the backend's tokens, and the cloud data that is loaded next needs one.</summary>
    internal static void ShareLoginWithBackend(GamePlayer player)
    {
        Auth.SessionToken = AuthConnect.Token ?? "";
        Auth.Id = player.Id = player.Instance?["id"] is { Exists: true } id ? id.Text : player.UserId;
        Auth.UserId = player.UserId;
    }

    private static void AskForLogin()
    {
        AnalyticsManager.Event("needLogin");
        CurrentPage?.Send(SystemMessage.AppNeedLogin);
    }

    /// <summary>Nobody plays any more. What is saved for the next start stays.</summary>
    public static void ForgetLogin()
    {
        connectAction = null;
        Auth.Logout();
        AuthConnect.Clear();
    }
}
