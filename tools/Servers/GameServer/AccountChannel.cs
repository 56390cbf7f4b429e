namespace Hexmarch.Servers;

using System.Security.Cryptography;
using Kiv.Halvex.Logic;

/// <summary>
/// The root namespace: logins with the backend's accounts and tokens, preferences, friends' requests, and feedback.
/// </summary>
public sealed class AccountChannel(
    DevelopmentServer server,
    Func<string, GameSession?> findPlayer,
    Action<GameSession> logOut
) : IChannelService
{
    private const int MostPreferences = 256,
        LongestPreferenceKey = 64,
        LongestPreference = 1000;

    /// <summary>Letters of what a platform says of its player. Everybody waits while it is read.</summary>
    private const int LongestRecord = 16 << 10;
    private const int LongestFeedback = 10_000,
        LargestFeedbackFile = 32 << 20;

    /// <summary>What <c>GetCount</c> can count: the friendship requests that wait for an answer.</summary>
    private const string FriendCount = "friend";

    private readonly Accounts accounts = server.Accounts;

    public object?[] Receive(GameSession session, Fields request)
    {
        var items = request.From(1);
        var address = session.Address;
        return request.Kind<AuthEvent>(0) switch
        {
            AuthEvent.Version => ["1.1"],
            AuthEvent.Auth => LogIn(
                session,
                accounts.FindByToken(TokenKind.Login, items.Text(0)) ?? throw Refusal.AuthError(),
                items.Text(0)
            ),
            AuthEvent.Login or AuthEvent.AppOauth when !server.Spent.Take(Limits.Passwords, address) =>
                throw Accounts.TooManyLogins(),
            AuthEvent.Login => LogIn(session, accounts.SignInPassword(items.Text(0), items.Text(1), address)),
            // The request names no device, so each guest is a new one.
            AuthEvent.Guest => LogIn(session, accounts.SignInGuest(RandomNumberGenerator.GetHexString(32), address)),
            AuthEvent.Oauth => LogIn(session, accounts.SignInOauth(items.Text(0), items.Text(1), address)),
            AuthEvent.AppOauth => LogIn(
                session,
                accounts.SignInApp(items.Text(0), items.Text(1), items.Text(2), address)
            ),
            AuthEvent.AppOfflineOauth when items.Text(1).Length > LongestRecord => throw Refusal.Invalid("record"),
            AuthEvent.AppOfflineOauth => LogIn(
                session,
                accounts.SignInOffline(
                    items.Text(0),
                    Json.TryParse(items.Text(1), out var record) ? record : Json.Object(),
                    address
                )
            ),
            AuthEvent.ChangeNickName => Set(session, ("nickName", items.Text(0)), ("avatar", items.Text(1))),
            AuthEvent.Country => Set(session, ("country", items.Text(0))),
            AuthEvent.InviteFriend => InviteFriend(session, IdOf(items.Text(0))),
            AuthEvent.ConfirmFriend => ConfirmFriend(session.PlayerId, IdOf(items.Text(0)), items.Flag(1)),
            AuthEvent.Feedback => KeepFeedback(items.Text(0)),
            AuthEvent.OauthList => [new[] { AccountOf(session).Platform }],
            AuthEvent.GetPreference =>
            [
                PreferencesOf(session).SelectMany(pair => new[] { pair.Key, pair.Value }).ToList(),
            ],
            AuthEvent.UpdatePreference => UpdatePreferences(session, items.List(0)),
            // There is no real-name check here.
            AuthEvent.GetRealStatus => [false, false, 0],
            AuthEvent.SetRealInfo => [true],
            AuthEvent.GetCount => [CountEach(items.List(0), session.PlayerId)],
            AuthEvent.GenerateName => [$"Player{Random.Shared.Next(1000, 10_000)}"],
            >= AuthEvent.OnLogin => throw new InvalidDataException("a notice is no request"),
            _ => [],
        };
    }

    private object?[] KeepFeedback(string message)
    {
        if (message.Length > LongestFeedback)
            throw Refusal.Invalid("feedback");
        try
        {
            var file = new FileInfo(server.FeedbackFile);
            if (file is { Exists: true, Length: > LargestFeedbackFile })
                SafeFile.Move(file.FullName, file.FullName + ".old");
            File.AppendAllLines(file.FullName, [message.ReplaceLineEndings(" ")]);
            return [];
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Warning($"[Servers] the feedback cannot be written: {error.Message}");
            throw new Refusal("feedback_server_full");
        }
    }

    private object?[] LogIn(GameSession session, Account account, string? token = null)
    {
        if (session.AccountId != account.Id)
        {
            logOut(session);
            // The notice OnLogin would end the other machine's game, so friends and party just move here.
            if (findPlayer(account.Id) is { } former)
            {
                former.Notify(GameChannel.Account, AuthEvent.EventNotice, AuthConnect.ElsewhereNotice);
                logOut(former);
            }
        }
        session.AccountId = account.Id;
        server.Presence.SetOnline(account.Id, true);
        return
        [
            accounts
                .LoginRecord(account, token)
                .Members.ToDictionary(member => member.Key, member => member.Value.Text),
        ];
    }

    private object?[] Set(GameSession session, params (string Key, string Value)[] values)
    {
        var account = AccountOf(session);
        foreach (var (key, value) in values.Where(pair => pair.Value != ""))
            accounts.SetPreference(account, key, value);
        return [];
    }

    private object?[] InviteFriend(GameSession session, string to)
    {
        if (!server.Spent.Take(Limits.FriendRequests, session.PlayerId))
            throw Friendships.TooManyRequests();
        if (!server.Spent.Take(Limits.Disk, session.Address))
            throw Refusal.NoRoomLeft();
        if (server.Friendships.Ask(session.PlayerId, to))
            findPlayer(to)?.Notify(GameChannel.Account, AuthEvent.InvitedFriend, session.PlayerId);
        return [];
    }

    /// <summary>Without a request of the other's, a refusal takes back the player's own, or ends the friendship.</summary>
    private object?[] ConfirmFriend(string player, string other, bool accepts)
    {
        if (server.Friendships.Answer(sender: other, addressee: player, accepts))
            findPlayer(other)?.Notify(GameChannel.Account, AuthEvent.ConfirmedFriend, player, accepts);
        else if (!accepts && !server.Friendships.Withdraw(player, other))
            server.Friendships.End(player, other);
        return [];
    }

    /// <summary>
    /// The id as the account has it, or nobody's. To the database " 7" and "07" are the same as "7", to all others they are not.
    /// </summary>
    private string IdOf(string named) => accounts.Find(named)?.Id ?? "";

    private int[] CountEach(Fields targets, string playerId)
    {
        var friends = server.Friendships.Applicants(playerId).Count;
        return
        [
            .. Enumerable.Range(0, targets.Count).Select(index => targets.Text(index) == FriendCount ? friends : 0),
        ];
    }

    private static object?[] UpdatePreferences(GameSession session, Fields pairs)
    {
        var preferences = PreferencesOf(session);
        for (var index = 0; index + 1 < pairs.Count; index += 2)
        {
            var (key, value) = (pairs.Text(index), pairs.Text(index + 1));
            var isTooMany = preferences.Count >= MostPreferences && !preferences.ContainsKey(key);
            if (isTooMany || key.Length > LongestPreferenceKey || value.Length > LongestPreference)
                throw Refusal.Invalid("preference");
            session.Prefer(key, value);
        }
        return [];
    }

    private static IReadOnlyDictionary<string, string> PreferencesOf(GameSession session) =>
        session.AccountId is null ? throw Refusal.AuthError() : session.Preferences;

    private Account AccountOf(GameSession session) => accounts.Find(session.PlayerId) ?? throw Refusal.AuthError();
}
