namespace Hexmarch.Backend;

using Kiv;
using Kiv.Ashwyrm;

// Computers on which the game was before it had player codes. They kept one secret and one login token for each server, and the very
// first versions one of each for all servers. Each of these logins is on the list as a player without an id, until a server names its account.
public static partial class KnownPlayers
{
    /// <summary>In place of an address: every server where the player was before they were told apart.</summary>
    public const string OfOld = "of old";

    private const string FormerServers = "knownServers",
        FormerSecret = "guest_secret",
        FormerToken = "userToken",
        FormerOwnerOfMaps = "localMapsAccount",
        HasSearched = "formerLoginsAreListed";

    /// <summary>
    /// Puts the former logins on the list, once. Their own files stay, because the player may go back to the former version until the server is
    /// updated too.
    /// </summary>
    public static void FindFormer()
    {
        if (CacheTools.GetVal(HasSearched, false, player: false))
            return;
        try
        {
            var players = Load();
            // Whoever has begun anew meanwhile goes on with that.
            Save([.. ReadFormer(isInUse: players.Count == 0), .. players]);
            CacheTools.SetVal(HasSearched, true, player: false);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, "the logins of a former version are searched for again at the next start");
        }
    }

    /// <summary>
    /// The former token and secret of this server mostly open the same account, but the secret is that of the first player, and the token
    /// that of the last. Only the server knows whose they are. One that it refuses stays: it may have the wrong data.
    /// </summary>
    public static async Task NameFormer()
    {
        foreach (var former in Load().FindAll(player => IsFormer(player) && IsOfThisServer(player)))
        {
            var reply = await Auth.Token(former.Code);
            if (Api.GetError(reply) != "")
                continue;
            Name(former.Code, reply["result"]);
            // Puts back the cookie of the player who is here.
            await Auth.Token(Auth.SessionToken);
        }
    }

    /// <summary>The server has opened this account with the login. If it is a former one, its player becomes one like any other.</summary>
    public static void Name(string login, Json account)
    {
        var players = Load();
        if (players.Find(player => IsFormer(player) && player.Code == login) is not { } former)
            return;
        var id = account["userId"].Text;
        // Empty when no account has looked at the maps that were drawn offline.
        var owner = CacheTools.GetVal(FormerOwnerOfMaps, "", player: false);
        var isFirst = owner == "" ? former.IsFirst : owner == id;
        var named = players.Find(player => IsHere(player, id));
        if (named is null)
        {
            named = With(account, NewEntry() with { Suffix = former.Suffix });
            if (!Write(named.SecretName, login))
                return;
        }
        players.RemoveAll(player => player.Key == named.Key);
        players.Add(named with { IsFirst = named.IsFirst || isFirst });
        // Other servers of old may know the login too.
        var isDone = former.Server != OfOld && players.Remove(former);
        Save(players.OrderBy(player => player.IsIn));
        if (isDone)
            SecretFile.Delete(former.SecretName);
    }

    /// <summary>A login from before the codes, whose account no server has named yet.</summary>
    private static bool IsFormer(KnownPlayer player) => player is { Server: not "", Id: "" };

    /// <summary>Its account is on the list by itself, or another login of the same server stands for it.</summary>
    private static bool IsKnownMeanwhile(KnownPlayer player, List<KnownPlayer> players) =>
        IsFormer(player)
        && player
            != players.FindLast(other =>
                other.Suffix == player.Suffix && (other.Server == player.Server || IsOfThisServer(other))
            );

    private static IEnumerable<KnownPlayer> ReadFormer(bool isInUse)
    {
        // Without a list of servers the game was at one only.
        var hasServers = Json.TryParse(CacheTools.GetVal(FormerServers, "", player: false), out var servers);
        if (!hasServers)
            servers = Json.Object().With(Address, "");
        foreach (var (server, suffix) in servers.Members)
        {
            var ofServer = hasServers && server != OfOld ? Uri.EscapeDataString(server) : "";
            var secret = SecretFile.Read(FormerSecret + suffix.Text);
            var token = ProtectedStorage.Get(FormerToken + ofServer);
            foreach (var login in new[] { secret, token }.OfType<string>())
            {
                var player = NewEntry() with
                {
                    Server = server,
                    Suffix = suffix.Text,
                    Name = CacheTools.GetVal(
                        CacheKey.PLAYER_NAME,
                        Texts.Translate(KnownPlayer.GuestName),
                        player: false
                    ),
                    Avatar = CacheTools.GetVal(CacheKey.PLAYER_AVATAR, KnownPlayer.GuestAvatar, player: false),
                    IsFirst = login == secret,
                    IsIn = isInUse && login == token,
                };
                SecretFile.Write(player.SecretName, login);
                yield return player;
            }
        }
    }
}
