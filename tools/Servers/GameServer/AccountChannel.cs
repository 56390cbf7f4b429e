namespace Hexmarch.Servers;

using System.Security.Cryptography;

/// <summary>
/// The root namespace: logins with the backend's accounts and tokens, preferences, friends' requests, and feedback.
/// </summary>
public sealed class AccountChannel(
    Accounts accounts,
    Func<string, GameSession?> findPlayer,
    Action<GameSession> logOut,
    string feedbackFile
) : IChannelService
{
    private const int MostPreferences = 256;

    private readonly Dictionary<string, Dictionary<string, string>> _preferences = [];
    private readonly HashSet<(string From, string To)> _friendRequests = [];

    private enum Request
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
    }

    private enum Notice
    {
        LoggedInElsewhere = 124,
        InvitedFriend = 126,
        ConfirmedFriend,
    }

    public object?[] Receive(GameSession session, Fields request)
    {
        var items = request.From(1);
        return request.Kind<Request>(0) switch
        {
            Request.Version => ["1.1"],
            Request.Auth => LogIn(
                session,
                accounts.FindByToken(TokenKind.Login, items.Text(0)) ?? throw Refusal.AuthError(),
                items.Text(0)
            ),
            Request.Login => LogIn(session, accounts.SignInPassword(items.Text(0), items.Text(1))),
            // The request names no device, so each guest is a new one.
            Request.Guest => LogIn(session, accounts.SignInGuest(RandomNumberGenerator.GetHexString(32))),
            Request.Oauth => LogIn(session, accounts.SignInOauth(items.Text(0), items.Text(1))),
            Request.AppOauth => LogIn(session, accounts.SignInApp(items.Text(0), items.Text(1), items.Text(2))),
            Request.AppOfflineOauth => LogIn(
                session,
                accounts.SignInOffline(
                    items.Text(0),
                    Json.TryParse(items.Text(1), out var record) ? record : Json.Object()
                )
            ),
            Request.ChangeNickName => Set(session, ("nickName", items.Text(0)), ("avatar", items.Text(1))),
            Request.Country => Set(session, ("country", items.Text(0))),
            Request.InviteFriend => InviteFriend(session.PlayerId, items.Text(0)),
            Request.ConfirmFriend => ConfirmFriend(session.PlayerId, items.Text(0), items.Flag(1)),
            Request.Feedback => KeepFeedback(items.Text(0)),
            Request.OauthList => [new[] { AccountOf(session).Platform }],
            Request.GetPreference =>
            [
                PreferencesOf(session).SelectMany(pair => new[] { pair.Key, pair.Value }).ToList(),
            ],
            Request.UpdatePreference => UpdatePreferences(PreferencesOf(session), items.List(0)),
            // Nobody needs a real name here, and nothing is counted.
            Request.GetRealStatus => [false, false, 0],
            Request.SetRealInfo => [true],
            Request.GetCount => [new int[items.List(0).Count]],
            Request.GenerateName => [$"Player{Random.Shared.Next(1000, 10_000)}"],
            _ => [],
        };
    }

    private object?[] KeepFeedback(string message)
    {
        File.AppendAllLines(feedbackFile, [message.ReplaceLineEndings(" ")]);
        return [];
    }

    private object?[] LogIn(GameSession session, Account account, string? token = null)
    {
        if (session.AccountId != account.Id)
        {
            logOut(session);
            if (findPlayer(account.Id) is { } elsewhere)
            {
                elsewhere.Notify(GameChannel.Account, Notice.LoggedInElsewhere);
                logOut(elsewhere);
            }
        }
        session.AccountId = account.Id;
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

    private object?[] InviteFriend(string from, string to)
    {
        if (findPlayer(to) is not { } invited)
            return [];
        _friendRequests.Add((from, to));
        invited.Notify(GameChannel.Account, Notice.InvitedFriend, from);
        return [];
    }

    private object?[] ConfirmFriend(string invited, string inviter, bool accepts)
    {
        if (_friendRequests.Remove((inviter, invited)))
            findPlayer(inviter)?.Notify(GameChannel.Account, Notice.ConfirmedFriend, invited, accepts);
        return [];
    }

    private static object?[] UpdatePreferences(Dictionary<string, string> preferences, Fields pairs)
    {
        for (var index = 0; index + 1 < pairs.Count; index += 2)
        {
            if (preferences.Count >= MostPreferences && !preferences.ContainsKey(pairs.Text(index)))
                throw Refusal.Invalid("preference");
            preferences[pairs.Text(index)] = pairs.Text(index + 1);
        }
        return [];
    }

    private Dictionary<string, string> PreferencesOf(GameSession session)
    {
        _preferences.TryAdd(session.PlayerId, []);
        return _preferences[session.PlayerId];
    }

    private Account AccountOf(GameSession session) => accounts.Find(session.PlayerId) ?? throw Refusal.AuthError();
}
