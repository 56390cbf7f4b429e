namespace Hexmarch.Backend;

using System.Security.Cryptography;
using Kiv;
using Kiv.Ashwyrm;

/// <summary>
/// The players of this computer, at all servers. A server hears only the codes of those whom it knows, or whom the player takes there.
/// </summary>
public static partial class KnownPlayers
{
    private const string StoreKey = "players";
    private const int KeyLength = 8;

    /// <summary>Of the present server, as "HOST:PORT".</summary>
    public static string Address =>
        Uri.TryCreate(Ashwyrm.settings.Api, UriKind.Absolute, out var api) ? api.Authority : "";

    /// <summary>Those of the present server first, and whoever was here last.</summary>
    public static IReadOnlyList<KnownPlayer> Listed
    {
        get
        {
            var players = Load();
            return
            [
                .. players
                    .Where(player => player.IsListed && !IsKnownMeanwhile(player, players))
                    .Reverse()
                    .OrderBy(player => !IsOfThisServer(player)),
            ];
        }
    }

    /// <summary>Whose account is in use now; null for a player without one.</summary>
    public static KnownPlayer? Current => Auth.IsLogin() ? Load().Find(player => IsHere(player, Auth.UserId)) : null;

    /// <summary>Who has not logged out at the present server.</summary>
    public static KnownPlayer? LoggedIn => Load().FindLast(player => player.IsIn && IsOfThisServer(player));

    /// <summary>Somebody has a name or maps here without an account.</summary>
    private static bool IsPlayedOffline =>
        CacheTools.GetVal(CacheKey.PLAYER_NAME, "", player: false) != ""
        || CacheTools.GetVal(CacheKey.MAPS, "", player: false) is not ("" or "[]");

    /// <summary>
    /// The code for a new account. It is saved before the server hears it, and stays the same until an answer has come. Empty when it
    /// cannot be saved: nobody would find the account again.
    /// </summary>
    public static string CodeForNewPlayer()
    {
        var players = Load();
        if (players.Find(IsNew) is { Code: { Length: > 0 } waiting })
            return waiting;
        var player = NewEntry() with { IsListed = false };
        var code = PlayerCode.New();
        if (!Write(player.SecretName, code))
            return "";
        Replace(players, null, player);
        return code;
    }

    /// <summary>
    /// All whose codes may open the account of the same person at the same server, the latest first. Another account may be the one that the
    /// server had before it got the wrong data.
    /// </summary>
    public static IReadOnlyList<KnownPlayer> LoginsOf(KnownPlayer player) =>
        [
            .. Load()
                .Where(known => known.IsListed && (known.Server, known.Suffix) == (player.Server, player.Suffix))
                .Where(known => known.Name == player.Name || IsFormer(known))
                .Reverse(),
        ];

    /// <summary>Writes down whose account has just been opened, and the code that opens it again.</summary>
    /// <param name="record">The server's answer. The code leaves it, since pages and other players see the rest.</param>
    /// <param name="presented">The code with which it was opened; empty for another kind of login.</param>
    public static void Keep(Json record, string presented = "")
    {
        var code = record["code"].TextOrEmpty();
        record.Remove("code");
        var id = record["userId"].Text;
        var players = Load();
        // A new player, or one whose server has moved.
        var opened = players.FindLast(player =>
            presented != "" && player.Code == presented && (IsNew(player) || player.Id == id)
        );
        var known = players.FindLast(player => IsHere(player, id)) ?? opened ?? NewEntry();
        // Whoever brings a code may be a friend of the one who has played offline.
        var mayBeFirst = !IsPlayedOffline || (opened is not null && IsNew(opened));
        var kept = With(record, known) with
        {
            IsListed = true,
            IsFirst =
                known.IsFirst || (mayBeFirst && !players.Exists(player => player.IsFirst && IsOfThisServer(player))),
        };
        // A server of before the codes names none. It knows the player again by the login token.
        if (code == "" && (presented != "" || known.Code == ""))
            code = record["token"].Text;
        if (code != "" && code != known.Code)
            Write(kept.SecretName, code);
        Replace(players, known, kept);
    }

    /// <summary>The next start logs this player of the present server in again; null for nobody.</summary>
    public static void LogIn(string? id) =>
        Save(
            Load()
                .Select(player => IsOfThisServer(player) ? player with { IsIn = player.Id == id } : player)
                .OrderBy(player => IsOfThisServer(player) && player.IsIn)
        );

    /// <summary>Shows the player by these from now on.</summary>
    public static void Describe(string name, string avatar)
    {
        if (Current is { } known)
            Replace(Load(), known, known with { Name = name, Avatar = avatar });
    }

    /// <summary>
    /// The present player, whose account is new, goes on with what the same person has on this computer from another account. That one is
    /// still there when another network has a server at the same address.
    /// </summary>
    public static void TakeOver(KnownPlayer former)
    {
        if (Current is not { } player)
            return;
        var heir = player with { Suffix = former.Suffix, IsFirst = former.IsFirst };
        // No server has said which account a former login opens.
        if ((IsFormer(former) ? PlayerCache.FindLast(former.Suffix) : former.Store) is { } store)
            PlayerCache.Copy(store, heir.Store);
        Replace(Load(), player, heir);
    }

    /// <summary>False when it cannot be saved.</summary>
    public static bool ChangeCode(string code) => Current is { } known && Write(known.SecretName, code);

    /// <summary>This computer forgets the code.</summary>
    public static void TakeOff(KnownPlayer player)
    {
        Replace(Load(), player, player with { IsListed = false, IsIn = false });
        SecretFile.Delete(player.SecretName);
    }

    private static KnownPlayer NewEntry()
    {
        var key = RandomNumberGenerator.GetHexString(KeyLength, lowercase: true);
        return new(key, Server: "", Id: "", Suffix: $"-{key}", Name: "", Avatar: "");
    }

    /// <summary>The player as the present server has just described the account.</summary>
    private static KnownPlayer With(Json account, KnownPlayer player) =>
        player with
        {
            Server = Address,
            Id = account["userId"].Text,
            Name = account["nickName"].Text,
            Avatar = account["avatar"].Text,
        };

    /// <summary>No server has answered for this one yet.</summary>
    private static bool IsNew(KnownPlayer player) => player is { Server: "", Id: "" };

    private static bool IsOfThisServer(KnownPlayer player) => player.Server == Address;

    private static bool IsHere(KnownPlayer player, string id) => IsOfThisServer(player) && player.Id == id;

    private static bool Write(string name, string code)
    {
        try
        {
            SecretFile.Write(name, code);
            return true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // A new player gets no account then. Others have typed the code, or go on with the one from before.
            PlatformLog.Error(error, "a player code could not be saved");
            CacheTools.SaveFailed();
            return false;
        }
    }

    /// <summary>Whoever is changed was here last.</summary>
    private static void Replace(List<KnownPlayer> players, KnownPlayer? known, KnownPlayer changed) =>
        Save(players.Where(player => player.Key != known?.Key).Append(changed));

    private static List<KnownPlayer> Load() =>
        Json.TryParse(CacheTools.GetVal(StoreKey, "", player: false), out var list) && list.IsList
            ? [.. list.Select(KnownPlayer.Read)]
            : [];

    private static void Save(IEnumerable<KnownPlayer> players) =>
        CacheTools.SetVal(StoreKey, Json.List(players.Select(player => player.Write())).ToString(), player: false);
}
