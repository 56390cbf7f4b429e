namespace Hexmarch.Backend;

using System.Security.Cryptography;
using System.Text;
using Kiv;
using Kiv.Ashwyrm;

/// <summary>
/// Anybody can run a server, and each gives its players ids from the same number on. So each has a login token, a guest's secret
/// and player stores of its own. The names of the latter two end with the suffix of their server.
/// </summary>
public static class KnownServers
{
    /// <summary>
    /// In place of an address: all servers where the player was before they were told apart. They share the secret and the stores
    /// without a suffix.
    /// </summary>
    public const string OfOld = "of old";

    private const string Key = "knownServers",
        TokenKey = "userToken";
    private const int SuffixLength = 8;

    /// <summary>Of the present server. It stays the same when that server gets another address.</summary>
    public static string Suffix => SuffixIn(Load());

    /// <summary>The present server's login token, kept in protected storage; empty when there is none.</summary>
    public static string Token
    {
        get => ProtectedStorage.Get(TokenName(Address)) ?? "";
        set
        {
            if (value == "")
            {
                ProtectedStorage.Remove(TokenName(Address));
                return;
            }
            Remember();
            ProtectedStorage.Set(TokenName(Address), value);
        }
    }

    private static string Address =>
        Uri.TryCreate(Ashwyrm.settings.Api, UriKind.Absolute, out var api) ? api.Authority : "";

    /// <summary>
    /// The other servers of this device, those <see cref="OfOld"/> and then the last one first. When it has been at this one
    /// before, only those of old, after a logout: a wrong answer would cost the player an account.
    /// </summary>
    public static IReadOnlyList<string> PossiblyThisOne()
    {
        var known = Load();
        if (known.Has(Address))
            return known.Has(OfOld) && Token == "" ? [OfOld] : [];
        return [.. known.Keys.Reverse().OrderBy(address => address != OfOld)];
    }

    /// <summary>Belongs before everything that tells the server a token or a secret.</summary>
    public static string Remember()
    {
        var known = Load();
        var suffix = SuffixIn(known);
        Save(known, Address, suffix);
        return suffix;
    }

    /// <summary>The server that was at another address, or one <see cref="OfOld"/>, is the present one.</summary>
    public static void Recognise(string former)
    {
        var known = Load();
        var suffix = known[former].Text;
        var token = ProtectedStorage.Get(TokenName(former));
        ProtectedStorage.Remove(TokenName(former));
        if (former != OfOld)
            known.Remove(former);
        Save(known, Address, suffix);
        Token = token ?? "";
    }

    /// <summary>The present server is none of those <see cref="OfOld"/>, whatever the player has said before.</summary>
    public static void TellFromOld()
    {
        var known = Load();
        if (known[Address] is not { Exists: true, Text: "" })
            return;
        known.Remove(Address);
        Save(known, Address, SuffixIn(known));
    }

    private static string TokenName(string address) =>
        address == OfOld ? TokenKey : TokenKey + Uri.EscapeDataString(address);

    private static string SuffixIn(Json known)
    {
        if (known[Address] is { Exists: true } suffix)
            return suffix.Text;
        // A server that has moved away keeps the one of its first address.
        var made = Address;
        do made = $"-{Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(made)))[..SuffixLength]}";
        while (known.Members.Any(server => server.Value.Text == made));
        return made;
    }

    private static Json Load()
    {
        if (Json.TryParse(CacheTools.GetVal(Key, "", player: false), out var known) && known.IsObject)
            return known;
        var isOld = SecretFile.Read(GuestSecret.Key) is not null || ProtectedStorage.Get(TokenName(OfOld)) is not null;
        return isOld ? Json.Object().With(OfOld, "") : Json.Object();
    }

    private static void Save(Json known, string address, string suffix)
    {
        var isSaved = known.Keys.LastOrDefault() == address && known[address].Text == suffix;
        if (address.Length == 0 || isSaved)
            return;
        known.Remove(address);
        CacheTools.SetVal(Key, known.With(address, suffix).ToString(), player: false);
    }
}
