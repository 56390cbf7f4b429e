namespace Kiv;

using Hexmarch;
using Hexmarch.Backend;
using Kiv.Ashwyrm;
using Kiv.Halvex.Logic;

// Logins at the account backend: as a new player, by a code, and silently as the player who has not logged out.
public sealed partial class BaseEventComponent
{
    /// <summary>Counts the logins that were started. Only the answer to the last one counts.</summary>
    private int _loginAttempt;

    private delegate Task BackendLogin(Action<Json> success, Action<string> fail);

    private void BindLogin()
    {
        Page.On(SystemEvent.IsAuthorized, CheckSavedToken);
        Page.On(SystemEvent.CodeLogin, (string code) => LogIn(ByCode(code)));
        Page.On(SystemEvent.TestLogin, () => LogIn(SavedLogin ?? Ashwyrm.Ashwyrm.Guest));
        Page.On(SystemEvent.GuestLogin, () => LogIn(Ashwyrm.Ashwyrm.Guest));
        Page.On(SystemEvent.Authorized, LogInToFirstPlatform);
        Page.On(SystemEvent.AuthLogin, (int platform) => LogInSilently((SocialPlatform)platform));
        Page.On(SystemEvent.GetRealStatus, GetRealStatus);
        Page.On(SystemEvent.SyncInfo, () => Queue.Enqueue(SyncInfo));
        Page.On(SystemEvent.Logout, Logout);
    }

    private void CheckSavedToken()
    {
        if (!Ashwyrm.Ashwyrm.HasServer || SavedLogin is not { } login)
        {
            Page.Send(SystemMessage.IsAuthorized, false);
            return;
        }
        Attempt(login, OnAuthorized, _ => Page.Send(SystemMessage.IsAuthorized, false));

        void OnAuthorized(Json info)
        {
            var player = NewPlayer(info);
            Adopt(player);
            Project.RememberLogin(player);
            info["isAuthorized"] = true;
            Page.Send(SystemMessage.IsAuthorized, true);
            Page.Send(SystemMessage.LoginSuccess, info);
        }
    }

    /// <summary>Of the player who has not logged out.</summary>
    private static BackendLogin? SavedLogin =>
        KnownPlayers.LoggedIn is { Code: not "" } player ? ByCode(player.Code) : null;

    /// <summary>What a computer has from before the player codes is longer.</summary>
    private static BackendLogin ByCode(string code) =>
        PlayerCode.IsCode(code)
            ? (success, fail) => Ashwyrm.Ashwyrm.Code(code, success, fail)
            : (success, fail) => Ashwyrm.Ashwyrm.Token(code, success, fail);

    private void LogIn(BackendLogin login) => Attempt(login, info => LoginSuccess(NewPlayer(info)), LoginFail);

    /// <summary>Runs a login whose answer is dropped when the player has meanwhile started another, gone offline or logged out.</summary>
    private void Attempt(BackendLogin login, Action<Json> success, Action<string> fail)
    {
        var attempt = ++_loginAttempt;
        Queue.Enqueue(() => IsWanted() ? login(OnSuccess, OnFail) : Task.CompletedTask);

        bool IsWanted() => attempt == _loginAttempt && !Project.IsLocalLogin;

        void OnSuccess(Json info)
        {
            if (IsWanted())
                success(info);
            else
                Project.ShareLoginWithBackend(AuthConnect.player);
        }

        void OnFail(string error)
        {
            if (IsWanted())
                fail(error);
        }
    }

    /// <summary>
    /// A player object caches its first id, which names the player's store, so each login needs a new object.
    /// </summary>
    private static GamePlayer NewPlayer(Json record)
    {
        AuthConnect.player = new(isLocal: true, "");
        AuthConnect.player.Inited(record);
        return AuthConnect.player;
    }

    private static void Adopt(GamePlayer player)
    {
        AuthConnect.player.Id = player.Instance?["id"].Text ?? "";
        AuthConnect.player.UserId = player.Instance?["userId"].Text ?? "";
        AuthConnect.Token = Auth.SessionToken;
    }

    private static void LoginSuccess(GamePlayer player)
    {
        LogTools.Process("LoginSuccess");
        Adopt(player);
        Project.SaveLoginToken(player, player.Instance?["nickName"] is { Flag: true } name ? name.Text : null);
    }

    private void LoginFail(string err)
    {
        LogTools.Process("LoginFail");
        Page.Send(SystemMessage.LoginFail, err);
    }

    private void Logout()
    {
        LogTools.Process("Logout");
        _loginAttempt++;
        Project.UnAuthFlow();
        if (SocialManager.localPlayer is { } social)
            SocialManager.Logout(social.Platform, _ => Page.Send(SystemMessage.LogoutSuccess));
        else
            Page.Send(SystemMessage.LogoutSuccess);
    }

    private async Task SyncInfo()
    {
        var record = AuthConnect.player.Instance ?? Json.Missing;
        var error = Api.GetError(await Auth.ChangeInfo(record["nickName"].Text, record["avatar"].Text));
        if (error == "")
            Page.Send(SystemMessage.SyncInfoSuccess);
        else
            Page.Send(SystemMessage.Error, error);
    }
}
