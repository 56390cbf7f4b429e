namespace Kiv.Halvex.Logic;

using Kiv.Halvex.Network;

/// <summary>What the server knows of a player's real name and age.</summary>
/// <param name="NeedRefresh">This is stale.</param>
/// <param name="Duration">How long the player may play.</param>
public readonly record struct RealInfo(bool NeedRefresh, bool NeedReal, bool IsUnderAge, bool IsMoreTime, int Duration);

public sealed partial class AuthConnect
{
    private static readonly Lock CacheLock = new();
    private static readonly Dictionary<string, object?> Preferences = [];
    private static RealInfo _realInfo = new(
        NeedRefresh: false,
        NeedReal: true,
        IsUnderAge: true,
        IsMoreTime: true,
        Duration: 0
    );

    public static RealInfo realInfo
    {
        get
        {
            lock (CacheLock)
                return _realInfo;
        }
        set
        {
            lock (CacheLock)
                _realInfo = value;
        }
    }

    public static void Change(string nickName, string avatar, Action<bool, string?> callback) =>
        AskToChange(AuthEvent.ChangeNickName, [nickName, avatar], callback);

    public static void ChangeCountry(string country, Action<bool, string?> callback) =>
        AskToChange(AuthEvent.Country, [country], callback);

    public static void InviteFriend(string openId) => Listener.Emit(AuthEvent.InviteFriend, [openId]);

    public static void ConfirmFriend(string openId, bool ok) => Listener.Emit(AuthEvent.ConfirmFriend, [openId, ok]);

    public static void Stat(string e) => Listener.Emit(AuthEvent.Stat, [e]);

    public static void Feedback(string message) => Listener.Emit(AuthEvent.Feedback, [message]);

    public static void OauthList(Action<string[]> callback) =>
        Listener.Ask(AuthEvent.OauthList, [], reply => callback(Array.ConvertAll(reply.Array(0), Items.TextOf)));

    /// <summary>Answers from the cache when that holds anything.</summary>
    public static void GetPreference(Action<Dictionary<string, object?>> callback)
    {
        if (CachePreferences([]) is { Count: > 0 } cached)
        {
            callback(cached);
            return;
        }
        Listener.Ask(
            AuthEvent.GetPreference,
            [],
            reply =>
            {
                var pairs = reply.Array(0).Chunk(2).Select(pair => new Items(pair));
                callback(
                    CachePreferences([
                        .. pairs.Select(pair => KeyValuePair.Create(pair.Text(0), (object?)pair.Text(1))),
                    ])
                );
            }
        );
    }

    /// <summary>Leaves the cache as it is.</summary>
    public static void UpdatePreference(string key, object? value) => SendPreferences([new(key, value)]);

    public static void UpdatePreference(IReadOnlyDictionary<string, object?> map)
    {
        CachePreferences([.. map]);
        SendPreferences(map);
    }

    /// <summary>
    /// Asks the server only when the cached status is stale. After an error the callback gets the cached one.
    /// </summary>
    public static void GetRealStatus(Action<RealInfo> callback)
    {
        if (realInfo.NeedRefresh)
            Listener.Ask(AuthEvent.GetRealStatus, [], Store, _ => callback(realInfo));
        else
            callback(realInfo);

        void Store(Items reply)
        {
            lock (CacheLock)
            {
                if (reply.Count >= 3)
                {
                    _realInfo = _realInfo with
                    {
                        NeedRefresh = false,
                        NeedReal = reply.Flag(0),
                        IsUnderAge = reply.Flag(1),
                        Duration = reply.Int(2),
                    };
                }
            }
            callback(realInfo);
        }
    }

    public static void SetRealInfo(string idCard, string realName, Action<bool> callback)
    {
        ExpireRealStatus();
        Listener.Ask(
            AuthEvent.SetRealInfo,
            [idCard, realName],
            reply => callback(reply.Count > 0 && reply.Flag(0)),
            _ => callback(false)
        );
    }

    public static void GetCount(string[] targets, bool autoRead, Action<int[]?> callback) =>
        Listener.Ask(
            AuthEvent.GetCount,
            [targets, autoRead],
            reply => callback(reply.Count > 0 ? reply.Nested(0).Ints() : null),
            _ => callback(null)
        );

    public static void GenerateName(string language, Action<string?> callback) =>
        Listener.Ask(
            AuthEvent.GenerateName,
            [language],
            reply => callback(reply.Count > 0 ? reply.Text(0) : null),
            _ => callback(null)
        );

    private static void AskToChange(AuthEvent what, object?[] arguments, Action<bool, string?> callback) =>
        Listener.Ask(what, arguments, _ => callback(true, null), error => callback(false, error));

    private static void SendPreferences(IEnumerable<KeyValuePair<string, object?>> pairs)
    {
        var texts = pairs.SelectMany(pair => new[] { pair.Key, Items.TextOf(pair.Value) });
        Listener.Emit(AuthEvent.UpdatePreference, [texts.ToArray()]);
    }

    /// <summary>Returns a copy of the whole cache.</summary>
    private static Dictionary<string, object?> CachePreferences(KeyValuePair<string, object?>[] pairs)
    {
        lock (CacheLock)
        {
            foreach (var (key, value) in pairs)
                Preferences[key] = value;
            return new(Preferences);
        }
    }

    private static void ExpireRealStatus()
    {
        lock (CacheLock)
            _realInfo = _realInfo with { NeedRefresh = true };
    }

    private static void ClearCaches()
    {
        lock (CacheLock)
        {
            Preferences.Clear();
            _realInfo = _realInfo with { NeedRefresh = false, NeedReal = false, IsUnderAge = false };
        }
    }
}
