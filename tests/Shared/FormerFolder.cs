namespace Hexmarch.Tests;

using System.Security.Cryptography;
using System.Text;
using Kiv;

/// <summary>
/// What the game's version 1.3 itself has written on Linux and on Windows, in "FormerFolders". On each, Ada had begun at a server and was logged
/// in. She had chosen a name and a picture, begun a map, won gold, and changed a battle setting.
/// </summary>
public static class FormerFolder
{
    public const string Suffix = "-36d6daed";

    /// <summary>With the 250 for the tasks of her last day, 31 December 2026, which she had not claimed: any other day pays for them.</summary>
    public const int Gold = 11483;

    private const string Server = "127.0.0.1:49100",
        Secret = "guest_secret",
        Token = "userToken",
        Key = "key";

    /// <summary>What Windows had encrypted there, in the order of the files.</summary>
    private static readonly string[] OfWindows =
    [
        "4fed18173b3a7837431a349f175cf5c9",
        "1ca511a2a6cca7fa25c6f9b034363fb540e20ad732a31042",
    ];

    private static string Files => Path.Combine(Places.Root, "tests", "Shared", "FormerFolders");

    /// <summary>Ada's accounts, as that version's servers had them. Servers without them are others, or have the wrong data.</summary>
    public static FormattableString Accounts =>
        System.Runtime.CompilerServices.FormattableStringFactory.Create(
            File.ReadAllText(Path.Combine(Files, "accounts.sql")).Replace("{", "{{").Replace("}", "}}")
        );

    /// <summary>Fills the data folder, loads its store, and gives the id of the account.</summary>
    /// <param name="system">"linux", "windows" or "macos", which has the files of Linux in other places.</param>
    /// <param name="server">Where the server is now.</param>
    /// <param name="isLoggedIn">A logout had taken only the login token away.</param>
    public static string Use(string system, string server, bool isLoggedIn = true)
    {
        Assert.Equal(Server.Length, server.Length);
        var folder = Path.Combine(Files, system == "windows" ? system : "linux");
        foreach (var file in Directory.GetFiles(folder))
        {
            var name = Path.GetFileName(file).Replace(Uri.EscapeDataString(Server), Uri.EscapeDataString(server));
            // macOS has the token in the keychain, and the key in the usual data folder, also for a game that uses another.
            if (name.StartsWith(Token, StringComparison.Ordinal) && (system == "macos" || !isLoggedIn))
                continue;
            var target = Path.Combine(Machine.DataFolder, name);
            if (name == Key)
                target = system == "linux" ? SecretFile.KeyFile : SecretFile.FormerKeyFile;
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            File.WriteAllBytes(target, Replace(File.ReadAllBytes(file), server));
        }
        if (system == "windows" && !OperatingSystem.IsWindows())
            SecretFile.System = LikeWindows(folder);
        CacheTools.LoadData();
        return CacheTools.GetVal("localMapsAccount", "", player: false);
    }

    /// <summary>Makes it a folder of the first versions, which did not tell servers apart.</summary>
    public static void Age()
    {
        foreach (var file in Directory.GetFiles(Machine.DataFolder))
        {
            var name = Path.GetFileName(file).Replace(Suffix, "");
            if (name.StartsWith(Token, StringComparison.Ordinal))
                name = $"{Token}.secret";
            File.Move(file, Path.Combine(Machine.DataFolder, name), overwrite: true);
        }
        CacheTools.RemoveKey("knownServers");
    }

    private static byte[] Replace(byte[] bytes, string server) =>
        Encoding.Latin1.GetBytes(Encoding.Latin1.GetString(bytes).Replace(Server, server));

    /// <summary>Opens what Windows had encrypted, and turns the rest around.</summary>
    private static SystemCipher LikeWindows(string folder)
    {
        var known = Directory
            .GetFiles(folder, "*.secret")
            .Order(StringComparer.Ordinal)
            .Select(File.ReadAllBytes)
            .ToList();
        return new(
            plain => [0, .. plain.Reverse()],
            file =>
                known.FindIndex(file.SequenceEqual) is >= 0 and var index ? Encoding.UTF8.GetBytes(OfWindows[index])
                : file is [0, .. var rest] ? [.. rest.Reverse()]
                : throw new CryptographicException("it is another user's")
        );
    }
}
