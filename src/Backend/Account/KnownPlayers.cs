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

    /// <summary>Writes down whose account has just been opened, and the code that opens it again.</summary>
    /// <param name="record">The server's answer. The code leaves it, since pages and other players see the rest.</param>
    /// <param name="presented">With what it was opened.</param>
    public static void Keep(Json record, string presented = "")
    {
        var code = record["code"].TextOrEmpty();
        record.Remove("code");
        var id = record["userId"].Text;
        var players = Load();
        var opened = presented == "" ? null : players.FindLast(player => player.Code == presented);
        var known = players.FindLast(player => IsHere(player, id));
        // The server has moved, or has not yet said whose code that is.
        if (known is null && opened is not null && (opened.Id == id || opened.Id == ""))
            known = opened.Server == OfOld ? NewEntry() with { Suffix = opened.Suffix } : opened;
        known ??= NewEntry();
        var isFirst = known.IsFirst || opened is { Id: "", IsFirst: true } || IsFormerOwnerOfMaps(id);
        // Whoever brings a code may be a friend of the one who has played offline.
        var mayBeFirst = (opened is not null && IsNew(opened)) || !IsPlayedOffline;
        var kept = known with
        {
            Server = Address,
            Id = id,
            Name = record["nickName"].Text,
            Avatar = record["avatar"].Text,
            IsListed = true,
            IsFirst = isFirst || (mayBeFirst && !players.Exists(player => player.IsFirst && IsOfThisServer(player))),
        };
        // A server of before the codes names none. It knows the player again by the login token.
        var isFormerServer = code == "" && presented != "";
        if (PlayerCode.IsCode(code) ? code != known.Code : known.Code == "" || isFormerServer)
            Write(kept.SecretName, code == "" ? record["token"].Text : code);
        if (opened is { Id: "", Server: not OfOld })
            players.Remove(opened);
        // A server has one first player.
        if (kept.IsFirst && !known.IsFirst)
            players = players.ConvertAll(player => IsOfThisServer(player) ? player with { IsFirst = false } : player);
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
        PlayerCache.Copy(former.Store, heir.Store);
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
            : LoadFormer();

    private static void Save(IEnumerable<KnownPlayer> players) =>
        CacheTools.SetVal(StoreKey, Json.List(players.Select(player => player.Write())).ToString(), player: false);
}
