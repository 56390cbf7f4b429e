namespace project.core.component;

using Game;
using Game.Spaces;
using Hexmarch;
using Hexmarch.Backend;
using Kiv;
using Kiv.Ashwyrm;
using Kiv.Halvex.Logic;
using project.core.request;
using project.core.view;

// Turns the messages of the connection and of logins into toasts, dialogs and the way back to the login scene.
public sealed partial class CommonComponent
{
    public const string LoginScene = "Login";
    private const string MenuScene = "Main";

    /// <summary>The server can write down no feedback for now.</summary>
    private const string FeedbackServerFull = "feedback_server_full";

    private static readonly Dictionary<string, string> ErrorTexts = new()
    {
        ["AUTH_SSO"] = "该账号在其他设备登陆",
        ["AUTH_ERROR"] = "授权失败请重新登陆",
        ["PLAYING_ELSEWHERE"] = "ONLINE_PLAYING_ELSEWHERE",
        ["TIME_OUT"] = "网络超时",
        ["timeout"] = "网络超时",
        ["FORMAT_ERROR"] = "数据格式错误",
        ["empty response"] = "数据格式错误",
        [FeedbackServerFull] = "FEEDBACK_SERVER_FULL",
        ["too_many_requests"] = "FRIEND_TOO_MANY",
        ["asked_before"] = "FRIEND_ASKED_BEFORE",
        ["too_many_friends"] = "FRIEND_LIST_FULL",
        ["no_room_left"] = "ONLINE_NO_ROOM_LEFT",
        ["too_many_maps"] = "WORKSHOP_TOO_MANY_MAPS",
        ["SERVER_FULL"] = "ONLINE_SERVER_FULL",
    };

    private static readonly Dictionary<string, string> LoginFailureTexts = new()
    {
        ["ACCOUNT_EMPTY"] = "账号为空",
        ["AUTH_ERROR"] = "授权错误",
        ["CODE_ERROR"] = "登陆码错误",
        ["TOO_MANY_LOGINS"] = "LOGIN_TOO_MANY",
        ["SERVER_FULL"] = "LOGIN_SERVER_FULL",
        [Ashwyrm.DiskFull] = "LOGIN_DISK_FULL",
        ["exception"] = "登陆异常",
        ["authFail"] = "授权失败",
    };

    /// <summary>Before a log out. Components that stay for the whole run drop what belongs to the account.</summary>
    public event Action? OnAccountLeft;

    /// <summary>Why the player was logged out. A toast would go with its scene, so the login page says it again.</summary>
    public string LogoutReason { get; set; } = "";

    /// <summary>The text key for a failure code of a login; null for a code that has none.</summary>
    public static string? LoginFailureText(string code) => LoginFailureTexts.GetValueOrDefault(code);

    /// <summary>The text key for the error code of a request; the code itself when it has none.</summary>
    public static string ErrorText(string code) =>
        code.StartsWith(GameCommands.Failed, StringComparison.Ordinal)
            ? GameCommands.Failed
            : ErrorTexts.GetValueOrDefault(code, code);

    private void InitNetworkEvents()
    {
        Page.Receive(SystemMessage.ConnectSuccess, () => LogTools.Info("ConnectSuccess"));
        Forward(SystemMessage.Reconnecting, Message.Reconnecting, "Reconnecting");
        Forward(SystemMessage.ReconnectSuccess, Message.ReconnectSuccess, "ReconnectSuccess");
        Forward(SystemMessage.ReconnectFail, Message.ReconnectFail, "ReconnectFail");
        Page.Receive(SystemMessage.Error, (string error) => OnError(error));
        Page.Receive(SystemMessage.HalvexError, (string error) => OnRefused(error));
        Page.Receive(SystemMessage.HalvexTimeout, (string error) => ShowError("HalvexTimeout", error));
        Page.Receive(SystemMessage.AppNeedLogin, () => Page.Trigger(SystemEvent.JumpScene, LoginScene));
        Page.Receive(SystemMessage.NeedRefresh, Connect);
    }

    private void InitAuthEvents()
    {
        Page.Receive(
            SystemMessage.AuthOtherLogin,
            () => Confirm("其他地方登陆标题", "其他地方登陆描述", () => Page.Trigger(SystemEvent.Logout))
        );
        Page.Receive(
            SystemMessage.LoginSuccess,
            (Json _) =>
            {
                _loadError = "";
                LoadCloudData(Login);
            }
        );
        Page.Receive(SystemMessage.LoginFail, (string code) => OnLoginFail(code));
        Page.Receive(SystemMessage.LogoutSuccess, OnLoggedOut);
        Page.OnClick(Keys.Logout, AskToLogOut);
        Page.OnEvent(Keys.Logout, UIEvent.Confirm, () => LogOut(isListed: true));
        Page.OnEvent(Keys.Logout, UIEvent.Remove, () => LogOut(isListed: false));
        OnDismiss(Keys.Logout, Keys.LogoutShow, canCancel: true);
    }

    private void Forward(SystemValue received, SystemValue sent, string name) =>
        Page.Receive(
            received,
            () =>
            {
                LogTools.Info(name);
                Page.Send(sent);
            }
        );

    private void Ask(string title, string desc, Action agreed) =>
        Modal(
            title,
            desc,
            yes =>
            {
                if (yes)
                    agreed();
            }
        );

    private void OnError(string error)
    {
        if (error == UpdateQueueManager.PlayedElsewhere)
        {
            // A battle goes on. The queue tries again every few seconds, and so the menu hears of it too.
            if (History.CurrentScene == MenuScene)
                LoadCloudData(ReplaceProfile);
            return;
        }
        // The answer to a request from before the log-out.
        if (error is "AUTH_SSO" or "AUTH_ERROR" && !Auth.IsLogin())
            return;
        ShowError("Error", error);
        if (error is "AUTH_SSO" or "AUTH_ERROR")
        {
            LogoutReason = ErrorTexts[error];
            Page.Trigger(SystemEvent.Logout);
        }
        else if (error == History.ChangeFailed)
        {
            Uncover();
            Page.Send(Message.JumpFail);
        }
    }

    private void OnRefused(string error)
    {
        ShowError("HalvexError", error);
        if (error == FeedbackServerFull && state[Keys.FeedbackContent].Text != "")
            Set(Keys.FeedbackShow, true);
    }

    private static void ShowError(string kind, string error)
    {
        LogTools.Error("{0}:{1}", [kind, error]);
        Toast.Error(ErrorText(error));
    }

    private void LoadCloudData(Action<Json> use)
    {
        var player = AuthConnect.player;
        var loadsBefore = _profileLoads;
        Account.GetFullUserData(
            (data, error) =>
            {
                // The login page asks too. Once the player plays, this older copy would undo what was done since.
                if (_profileLoads != loadsBefore || !ReferenceEquals(player, AuthConnect.player))
                    return;
                // While the player is in the menu it is tried again every few seconds.
                if (error is { Length: > 0 } && error != _loadError)
                    CoreRequest.Instance.Error(0, error);
                _loadError = error ?? "";
                if (_loadError == "")
                    use(data.IsObject ? data : Json.Object());
            }
        );
    }

    /// <summary>No second login: its record has the name and the looks that the player had then.</summary>
    private void ReplaceProfile(Json data)
    {
        _profileLoads++;
        Account.LoadUserData(data);
        Page.Send(CoreSystemMessage.GameReconnect);
    }

    private void OnLoginFail(string code)
    {
        // The login page says it by itself, and keeps it on the screen.
        if (History.CurrentScene != LoginScene && LoginFailureText(code) is { } text)
            Toast.Info(text);
        Page.Send(Message.LoginFail, code);
        if (History.CurrentScene != LoginScene)
            ReturnToLogin();
    }

    private void AskToLogOut()
    {
        if (Auth.IsLogin())
            Set(Keys.LogoutShow, true);
        else
            Ask("注销确认标题", "注销确认描述", () => LogOut(isListed: true));
    }

    /// <param name="isListed">The player stays on the list of this computer, and comes back with a click.</param>
    private void LogOut(bool isListed)
    {
        state[Keys.LogoutShow] = false;
        Set(Keys.SettingShow, false);
        // What has changed since the last upload goes out while the token still holds.
        SyncUserDataNow();
        var player = KnownPlayers.Current;
        Page.Trigger(SystemEvent.Logout);
        if (player is not null && !isListed)
            KnownPlayers.TakeOff(player);
    }

    private void OnLoggedOut()
    {
        Page.Trigger(Event.Logout);
        ReturnToLogin();
    }

    private void ReturnToLogin()
    {
        OnAccountLeft?.Invoke();
        Arrivals.Clear();
        Account.Logout();
        UpdateQueueManager.single.SetSnapshot(null);
        state[Keys.User] = Json.Object();
        ShowLoginState();
        Page.Trigger(SystemEvent.JumpScene, LoginScene);
    }
}
