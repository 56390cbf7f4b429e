namespace Kiv.Ashwyrm;

using Hexmarch;
using Hexmarch.Backend;
using Kiv.Halvex.Logic;

/// <summary>
/// The settings of the account backend and the login flows. Start a flow on the main thread; it continues there. A
/// failed login leaves an earlier one in force.
/// </summary>
public sealed class Ashwyrm
{
    private const string ExceptionText = "exception";

    /// <summary>The code of a new account cannot be saved.</summary>
    public const string DiskFull = "DISK_FULL";

    private Ashwyrm() { }

    public static Ashwyrm Instance { get; } = new();

    public static AshwyrmSettings settings
    {
        get => field ??= LoadSettings();
        set;
    }

    /// <summary>False in the offline game, where every request is answered "TIME_OUT" at once.</summary>
    public static bool HasServer => settings.GetApi().Length > 0;

    public static AshwyrmSettings LoadSettings() => SettingsAsset.Load<AshwyrmSettings>(LogTools.Error);

    public static Task Init() => Task.CompletedTask;

    // "success" gets the account record, "fail" the error text.

    public static Task Guest(Action<Json>? success, Action<string>? fail)
    {
        if (KnownPlayers.CodeForNewPlayer() is { Length: > 0 } code)
            return RunLogin("Guest", () => Auth.Guest(code), code, success, fail);
        fail?.Invoke(DiskFull);
        return Task.CompletedTask;
    }

    public static Task Token(string token, Action<Json>? success, Action<string>? fail) =>
        RunLogin("Token", () => Auth.Token(token, PlayerCode.New()), token, success, fail);

    /// <param name="code">A player code, as it was typed.</param>
    public static Task Code(string code, Action<Json>? success, Action<string>? fail) =>
        RunLogin("Code", () => Auth.LoginCode(code), PlayerCode.Read(code), success, fail);

    /// <summary>
    /// Logs in with the player's platform record, which the account record then replaces. A failed login fails the
    /// task.
    /// </summary>
    public static async Task Login(AuthType type, string channel, GamePlayer player)
    {
        try
        {
            var reply = await SendLogin(type, channel, player.Instance ?? Json.Object());
            if (Api.GetError(reply) is { Length: > 0 } error)
                throw new InvalidOperationException(error);
            player.Instance = StoreLogin(reply, presented: "");
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, "the login failed");
            throw new InvalidOperationException(ExceptionText, error);
        }
    }

    private static Task<Json> SendLogin(AuthType type, string channel, Json record) =>
        type switch
        {
            AuthType.Oauth => Auth.Oauth(channel, record["code"].TextOrEmpty(), record["state"].TextOrEmpty()),
            AuthType.AppOauth => Auth.AppOauth(
                channel,
                record["openId"].TextOrEmpty(),
                record["accessToken"].TextOrEmpty()
            ),
            AuthType.AppOfflineOauth => Auth.AppOfflineOauth(channel, record.ToString()),
            _ => Auth.Login(record["username"].TextOrEmpty(), record["password"].TextOrEmpty()),
        };

    private static async Task RunLogin(
        string tag,
        Func<Task<Json>> send,
        string presented,
        Action<Json>? success,
        Action<string>? fail
    )
    {
        var account = Json.Missing;
        string error;
        try
        {
            var reply = await send();
            LogTools.Data(tag, "Data", RequestLog.Masked(reply).ToString());
            error = Api.GetError(reply);
            if (error == "")
                account = StoreLogin(reply, presented);
        }
        catch (Exception failure)
        {
            error = ExceptionText;
            PlatformLog.Error(failure, $"the {tag} login failed");
            LogTools.Error(failure.Message);
        }
        if (error == "")
            success?.Invoke(account);
        else
            fail?.Invoke(error);
    }

    private static Json StoreLogin(Json reply, string presented)
    {
        var account = reply["result"].ObjectOrEmpty();
        Auth.SessionToken = account["token"].TextOrEmpty();
        Auth.UserId = account["userId"].TextOrEmpty();
        Auth.Id = account["id"].TextOrEmpty();
        KnownPlayers.Name(presented, account);
        KnownPlayers.Keep(account, presented);
        return account;
    }
}
