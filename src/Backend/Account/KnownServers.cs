namespace Hexmarch.Backend;

using System.Security.Cryptography;
using System.Text;
using Kiv;
using Kiv.Ashwyrm;

/// <summary>
/// Anybody can run a server, and each gives its players ids from the same number on. So what belongs to an account, its token,
/// the guest's secret and the player's store, has a name that ends with the suffix of its server. The first server's is empty.
/// </summary>
public static class KnownServers
{
    private const string Key = "knownServers";
    private const int SuffixLength = 8;

    private static string Address =>
        Uri.TryCreate(Ashwyrm.settings.Api, UriKind.Absolute, out var api) ? api.Authority : "";

    /// <summary>Of the present server. It stays the same when that server gets another address.</summary>
    public static string Suffix => SuffixIn(Load());

    /// <summary>The other servers of this device, the last one first; none when it has been at this one before.</summary>
    public static IReadOnlyList<string> PossiblyThisOne()
    {
        var known = Load();
        return known.Has(Address) ? [] : [.. known.Keys.Reverse()];
    }

    /// <summary>Belongs before everything that tells the server a token or a secret.</summary>
    public static string Remember()
    {
        var known = Load();
        var suffix = SuffixIn(known);
        Save(known, Address, suffix);
        return suffix;
    }

    /// <summary>The server that was at another address is the present one.</summary>
    public static void Move(string from)
    {
        var known = Load();
        var suffix = known[from].Text;
        known.Remove(from);
        Save(known, Address, suffix);
    }

    private static string SuffixIn(Json known)
    {
        if (known[Address] is { Exists: true } suffix)
            return suffix.Text;
        if (known.Count == 0)
            return "";
        // A server that has moved away keeps the one of its first address.
        var made = Address;
        do made = $"-{Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(made)))[..SuffixLength]}";
        while (known.Members.Any(server => server.Value.Text == made));
        return made;
    }

    private static Json Load() =>
        Json.TryParse(CacheTools.GetVal(Key, "{}", player: false), out var known) && known.IsObject
            ? known
            : Json.Object();

    private static void Save(Json known, string address, string suffix)
    {
        if (address.Length == 0 || known.Keys.LastOrDefault() == address)
            return;
        known.Remove(address);
        CacheTools.SetVal(Key, known.With(address, suffix).ToString(), player: false);
    }
}
