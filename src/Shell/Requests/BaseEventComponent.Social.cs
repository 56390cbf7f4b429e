/*
 * Turns a platform's reply into a logged-in player and answers the page's question about the
 * real-name status. Replies from silent and from authorised logins meet in AuthLoginIn, which
 * checks their fields and hands them to LogInAtBackend or LogInAtGameServer. Both report through
 * one callback, with the player or null, and FinishSocialLogin is the callback when the caller
 * gives none. GetRealStatus can lead through VerifyIfNeeded to a new login, after which the event
 * is triggered again.
 */
namespace Kiv;

using Hexmarch;
using Kiv.Halvex.Logic;
using Reply = Dictionary<string, string>;

// Logins through a social platform, and the real-name check that some channels require. The platform authorises the
// player; its reply becomes a login at the game server, or at the backend in a game without one.
public sealed partial class BaseEventComponent
{
    private const string LoginException = "exception";

    /// <summary>Logs in with a platform's reply. Without a callback the login ends like any other.</summary>
    /// <param name="callback">Gets the player, or null.</param>
    public void AuthLoginIn(SocialPlatform platform, Reply reply, Action<GamePlayer?>? callback)
    {
        LogTools.Process("AuthLoginIn");
        SocialManager.SaveLocal(platform, reply);
        callback ??= FinishSocialLogin;
        // A platform without an entry is treated as AppOfflineOauth, which needs only an openId.
        var type = SocialManager.AuthTypePlatform.GetValueOrDefault(platform, AuthType.AppOfflineOauth);
        string[] needed = type switch
        {
            AuthType.Oauth => ["code", "state"],
            AuthType.AppOauth => ["openId", "accessToken"],
            _ => ["openId"],
        };
        var record = Json.Object();
        foreach (var (key, value) in reply)
            record[key] = value;

        // One missing field ends the login before any request: an Oauth reply with "code" but no
        // "state" gives the callback null.
        if (!needed.All(record.Has))
            callback(null);
        else if (Project.Single)
            Queue.Enqueue(() => LogInAtBackend(type, platform, record, callback));
        else
            Project.WithLoginNamespace(() => LogInAtGameServer(type, platform, record, callback));
    }

    private void LogInToFirstPlatform()
    {
        // Take(1) lets the body run at most once. If no platform can authorise, nothing happens
        // and the page gets no message.
        foreach (var platform in SocialManager.LocalPlatform.Values.Where(SocialManager.CanAuth).Take(1))
        {
            LogTools.Process("{0} install", [platform]);
            LogInSilently(platform);
        }
    }

    /// <summary>
    /// Tries without asking the player and falls back to AuthLogin if the platform cannot do that.
    /// Both ways pass no callback, so the page gets the usual login messages.
    /// </summary>
    private void LogInSilently(SocialPlatform platform) =>
        SocialManager.SilenceLogin(
            platform,
            reply => AuthLoginIn(platform, reply, null),
            () => AuthLogin(platform, null)
        );

    /// <summary>Lets the platform ask the player first.</summary>
    private void AuthLogin(SocialPlatform platform, Action<GamePlayer?>? callback)
    {
        LogTools.Process("AuthLogin");
        SocialManager.Authorize(
            platform,
            (_, status, reply) =>
            {
                // The callback is used only after a successful authorisation. Any other status
                // goes to the page as a failed login, even if the caller gave a callback.
                if (status == SocialManager.SUCCESS)
                    AuthLoginIn(platform, reply, callback);
                else
                    LoginFail("authFail");
            }
        );
    }

    private void FinishSocialLogin(GamePlayer? player)
    {
        if (player is null)
            LoginFail(LoginException);
        else
            LoginSuccess(player);
    }

    private static async Task LogInAtBackend(
        AuthType type,
        SocialPlatform platform,
        Json record,
        Action<GamePlayer?> callback
    )
    {
        var player = new GamePlayer(isLocal: true, "");
        player.Inited(record.With("platform", SocialManager.DefinePlatform[platform]));
        // Only an InvalidOperationException counts as a failed login. Other exceptions leave the
        // method without a call of the callback.
        try
        {
            await Ashwyrm.Ashwyrm.Login(type, SocialManager.ChannelPlatform[platform], player);
        }
        catch (InvalidOperationException)
        {
            // The backend client has logged the cause.
            callback(null);
            return;
        }
        // Replaced only after success, so a failed login leaves the previous player in place. It
        // must precede the callback, because LoginSuccess writes the ids into AuthConnect.player.
        AuthConnect.player = player;
        callback(player);
    }

    private static void LogInAtGameServer(
        AuthType type,
        SocialPlatform platform,
        Json record,
        Action<GamePlayer?> callback
    )
    {
        var channel = SocialManager.ChannelPlatform[platform];
        var answer = Queue.OnMainThread<GamePlayer?>(player =>
        {
            // The backend is given the login before the callback runs; a failed login skips this
            // and passes null on.
            if (player is not null)
                Project.ShareLoginWithBackend(player);
            callback(player);
        });
        // The fields read here are those that AuthLoginIn has checked for the same type. The last
        // case sends the whole reply as text.
        if (type == AuthType.Oauth)
            AuthConnect.Oauth(channel, record["code"].Text, record["state"].Text, answer);
        else if (type == AuthType.AppOauth)
            AuthConnect.AppOauth(channel, record["openId"].Text, record["accessToken"].Text, answer);
        else
            AuthConnect.AppOfflineOauth(channel, record.ToString(), answer);
    }

    private void GetRealStatus()
    {
        // The order of the cases matters: a channel without the requirement is answered at once, a
        // game with a server asks that server, and only a game without one asks the platform. With
        // no platform player there, the answer is that verification is needed.
        if (!_channel.needReal)
            SendRealStatus(default, withPlayTime: true);
        else if (!Project.Single)
            Project.WithLoginNamespace(() => AuthConnect.GetRealStatus(Queue.OnMainThread<RealInfo>(VerifyIfNeeded)));
        else if (SocialManager.localPlayer is { } social)
            SocialManager.Real(social.Platform, (_, _, _) => SendRealStatus(AuthConnect.realInfo, withPlayTime: true));
        else
            SendRealStatus(new() { NeedReal = true }, withPlayTime: true);
    }

    private void VerifyIfNeeded(RealInfo info)
    {
        // The server's answer goes on unchanged if nothing is needed, or if no platform player or
        // no platform check is there to meet the need.
        if (!info.NeedReal || SocialManager.localPlayer is not { } social || !SocialManager.IsReal(social.Platform))
        {
            SendRealStatus(info, withPlayTime: false);
            return;
        }
        SocialManager.Real(
            social.Platform,
            (_, status, _) =>
            {
                // The server learns of the verification with the next login.
                if (status == SocialManager.SUCCESS)
                    AuthLoginIn(social.Platform, social.message, OnLoggedInAgain);
            }
        );

        // Takes the place of FinishSocialLogin, so this login sends no success message; the status
        // is asked for anew instead. If the stored reply no longer works, the player is asked to
        // authorise first.
        void OnLoggedInAgain(GamePlayer? player)
        {
            if (player is null)
                AuthLogin(social.Platform, _ => Page.Trigger(SystemEvent.GetRealStatus));
            else
                Page.Trigger(SystemEvent.GetRealStatus);
        }
    }

    private void SendRealStatus(RealInfo info, bool withPlayTime)
    {
        var status = Json.Object().With("needReal", info.NeedReal).With("isUnderAge", info.IsUnderAge);
        // Left out, not sent as false, when the status comes straight from the game server.
        if (withPlayTime)
            status["isMoreTime"] = info.IsMoreTime;
        Page.Send(SystemMessage.GetRealStatus, status.With("duration", info.Duration));
    }
}
