namespace Hexmarch.Backend;

using Kiv;
using Kiv.Ashwyrm;

// Computers on which the game was before it had player codes. They kept one secret and one login token for each server, and the very
// first versions one of each for all servers.
public static partial class KnownPlayers
{
    /// <summary>In place of an address: every server where the player was before they were told apart.</summary>
    public const string OfOld = "of old";

    private const string FormerServers = "knownServers",
        FormerSecret = "guest_secret",
        FormerToken = "userToken",
        FormerOwnerOfMaps = "localMapsAccount";

    /// <summary>
    /// The former token and secret of this server mostly open the same account, but the secret is that of the first player, and the token
    /// that of the last. Only the server knows whose they are.
    /// </summary>
    public static async Task FindFormer()
    {
        foreach (var former in Load().FindAll(player => IsFormer(player) && IsOfThisServer(player)))
        {
            var reply = await Auth.Token(former.Code, code: "");
            if (Api.GetError(reply) == "")
                Keep(reply["result"], former.Code);
            else
                Forget(former, Api.GetError(reply));
            LogIn(Auth.UserId);
        }
    }

    /// <summary>A former login that the server refuses is worth nothing. True when there is another one to try.</summary>
    public static bool Forget(KnownPlayer player, string error)
    {
        if (!IsFormer(player) || error is not ("AUTH_ERROR" or "CODE_ERROR"))
            return false;
        var players = Load();
        players.Remove(player);
        Save(players);
        return players.Exists(other => IsFormer(other) && other.Server == player.Server);
    }

    /// <summary>A login from before the codes, whose account no server has named yet.</summary>
    private static bool IsFormer(KnownPlayer player) => player is { Server: not "", Id: "" };

    /// <summary>Its account is on the list by itself, or another login of the same server stands for it.</summary>
    private static bool IsKnownMeanwhile(KnownPlayer player, List<KnownPlayer> players) =>
        IsFormer(player)
        && players
            .Skip(players.IndexOf(player) + 1)
            .Any(other => other.Suffix == player.Suffix && (other.Server == player.Server || IsOfThisServer(other)));

    private static bool IsFormerOwnerOfMaps(string id) => CacheTools.GetVal(FormerOwnerOfMaps, "", player: false) == id;

    private static List<KnownPlayer> LoadFormer()
    {
        var players = new List<KnownPlayer>();
        var text = CacheTools.GetVal(FormerServers, "", player: false);
        var servers = Json.TryParse(text, out var known) && known.IsObject ? known : Json.Object().With(OfOld, "");
        foreach (var (server, suffix) in servers.Members)
        {
            Add(SecretFile.Read(FormerSecret + suffix.Text), isFirst: true);
            var token = server == OfOld ? FormerToken : FormerToken + Uri.EscapeDataString(server);
            Add(ProtectedStorage.Get(token), isFirst: false);

            void Add(string? secret, bool isFirst)
            {
                if (string.IsNullOrEmpty(secret))
                    return;
                // Without a list of servers the game was at one only.
                var player = NewEntry() with
                {
                    Server = text == "" ? Address : server,
                    Suffix = suffix.Text,
                    Name = CacheTools.GetVal(CacheKey.PLAYER_NAME, "", player: false),
                    Avatar = CacheTools.GetVal(CacheKey.PLAYER_AVATAR, "", player: false),
                    IsFirst = isFirst,
                    IsIn = !isFirst,
                };
                SecretFile.Write(player.SecretName, secret);
                players.Add(player);
            }
        }
        Save(players);
        return players;
    }
}
