namespace Kiv.Halvex.Logic;

using System.Collections;
using Hexmarch;
using Kiv.Halvex.Network;

public enum AuthEvent : byte
{
    Location,
    Version,
    Auth,
    Login,
    ChangeNickName,
    Guest,
    InviteFriend,
    ConfirmFriend,
    Oauth,
    AppOauth,
    AppOfflineOauth,
    Stat,
    Feedback,
    OauthList,
    GetPreference,
    UpdatePreference,
    GetRealStatus,
    SetRealInfo,
    GetCount,
    GenerateName,
    Country,
    OnLogin = 124,
    EventNotice,
    InvitedFriend,
    ConfirmedFriend,
}

/// <summary>The login client, on the root namespace. It holds the process's local player and login token.</summary>
public sealed partial class AuthConnect : NamespaceClient
{
    public static readonly AuthConnect Listener = new();

    /// <summary>The type of the notice that this device has lost the login to another one.</summary>
    public const string ElsewhereNotice = "elsewhere";

    private static string? _language;
    private static int _timeZone;

    private AuthConnect()
        : base(number: 0)
    {
        // A connect after a reconnect is reported here as well, and the server may have started again meanwhile.
        OnConnectEvent += success =>
        {
            SendLocation();
            if (OnConnectAction is { } logIn)
                logIn(success);
            else
                LogInAgain();
        };
        OnReconnectEvent += _ =>
        {
            SendLocation();
            LogInAgain();
        };
    }

    /// <summary>The account was logged in elsewhere.</summary>
    public event Action? OnLogin;
    public event Action<string, int[]>? OnEventNoticeEvent;
    public event Action<string>? OnInvitedFriend;

    /// <summary>Who has answered, and whether he accepts.</summary>
    public event Action<string, bool>? OnConfirmedFriend;

    /// <summary>The local player; a new one after each <see cref="Clear"/>.</summary>
    public static GamePlayer player { get; set; } = new(true, "");

    /// <summary>The players of areas.</summary>
    public static GamePlayerFactoryExt factory { get; } = new(() => player);

    /// <summary>A secret.</summary>
    public static string? Token { get; set; } = "";
    public static bool IsLogin => !string.IsNullOrEmpty(Token);

    /// <summary>
    /// The player has logged in on another device, which has the friends and the party since. An outage does not bring them back here,
    /// but the next login does.
    /// </summary>
    public static bool IsElsewhere { get; private set; }

    /// <summary>
    /// Connects the namespace. The callback runs again after each reconnect, and should log in again then.
    /// </summary>
    public static void App(Action<bool>? callback)
    {
        Listener.OnConnectAction = callback;
        Listener.n.Connect(null, force: true);
    }

    /// <summary>Kept, and sent again with each connect.</summary>
    public static void Location(string? lang, int zone)
    {
        _language = lang;
        _timeZone = zone;
        SendLocation();
    }

    public static void Version(Action<string?> callback) =>
        Listener.Ask(AuthEvent.Version, [], reply => callback(reply.Text(0)), _ => callback(null));

    /// <summary>Logs in by token. The other namespaces that were connected before then connect again.</summary>
    public static void Auth(string token, Action<GamePlayer?>? callback)
    {
        ExpireRealStatus();
        LogIn(
            AuthEvent.Auth,
            [token],
            loggedIn =>
            {
                if (loggedIn is not null)
                    Listener.n.OnAuthSuccess();
                callback?.Invoke(loggedIn);
            }
        );
    }

    /// <summary>After an outage. See <see cref="IsElsewhere"/>.</summary>
    public static void LogInAgain()
    {
        if (Token is { Length: > 0 } token && !IsElsewhere)
            Auth(token, null);
    }

    public static void Login(string userName, string password, Action<GamePlayer?> callback)
    {
        ExpireRealStatus();
        LogIn(AuthEvent.Login, [userName, password], callback);
    }

    /// <summary>The callback is not called after an error.</summary>
    public static void Guest(Action<GamePlayer> callback)
    {
        ExpireRealStatus();
        Listener.Ask(AuthEvent.Guest, [], reply => callback(ParseUser(reply[0])));
    }

    public static void Oauth(string channel, string code, string state, Action<GamePlayer?> callback) =>
        LogIn(AuthEvent.Oauth, [channel, code, state], callback);

    public static void AppOauth(string channel, string openId, string accessToken, Action<GamePlayer?> callback) =>
        LogIn(AuthEvent.AppOauth, [channel, openId, accessToken], callback);

    /// <param name="info">The fields of the platform's sign-in as JSON text.</param>
    public static void AppOfflineOauth(string channel, string info, Action<GamePlayer?> callback) =>
        LogIn(AuthEvent.AppOfflineOauth, [channel, info], callback);

    /// <summary>Disconnects all namespaces and forgets the login.</summary>
    public static void Logout()
    {
        if (Listener.Bound is { needConnect: true } root)
            root.Disconnect();
        Clear();
    }

    /// <summary>Forgets the login. The player is replaced also without a token: a local login has none.</summary>
    public static void Clear()
    {
        Token = null;
        player = new(true, "");
        ClearCaches();
        TeamConnect.Forget();
    }

    protected override void OnNotice(byte eb, object?[] param)
    {
        var items = new Items(param);
        switch ((AuthEvent)eb)
        {
            case AuthEvent.OnLogin:
                OnLogin?.Invoke();
                break;
            case AuthEvent.EventNotice:
                IsElsewhere |= items.Text(0) == ElsewhereNotice;
                OnEventNoticeEvent?.Invoke(items.Text(0), items.Ints(from: 1));
                break;
            case AuthEvent.InvitedFriend:
                OnInvitedFriend?.Invoke(items.Text(0));
                break;
            case AuthEvent.ConfirmedFriend:
                OnConfirmedFriend?.Invoke(items.Text(0), items.Flag(1));
                break;
        }
    }

    private static void SendLocation()
    {
        if (string.IsNullOrEmpty(_language) || Listener.Bound is not { IsConnected: true })
            return;
        LogTools.Process("Send: {0}: {1}", [_language, _timeZone]);
        Listener.Emit(AuthEvent.Location, [_language, _timeZone]);
    }

    private static void LogIn(AuthEvent how, object?[] arguments, Action<GamePlayer?> callback)
    {
        IsElsewhere = false;
        Listener.Ask(how, arguments, reply => callback(ParseUser(reply[0])), _ => callback(null));
    }

    private static GamePlayer ParseUser(object? item)
    {
        var record = ToRecord(item as IDictionary ?? throw new InvalidDataException("the user record is no map"));
        var logged = record.Copy();
        logged.Remove("token");
        LogTools.Info("Parse User:" + logged);
        if (Token == "")
            ExpireRealStatus();
        Token = record["token"].Text;
        record["platform"] = "local";
        var local = player;
        local.UserId = record["userId"].Text;
        local.Inited(record);
        return local;
    }

    /// <summary>Maps become objects, and every other value its text.</summary>
    private static Json ToRecord(IDictionary map)
    {
        var record = Json.Object();
        foreach (DictionaryEntry entry in map)
        {
            record[Items.TextOf(entry.Key)] = entry.Value is IDictionary nested
                ? ToRecord(nested)
                : Items.TextOf(entry.Value);
        }

        return record;
    }
}
