namespace Hexmarch.Servers;

using System.Security.Cryptography;
using System.Text;

/// <summary>Hashes and compares tokens and passwords.</summary>
internal static class Secrets
{
    private const int SaltLength = 16;
    private const int HashLength = 32;
    private const int Iterations = 210_000;

    /// <summary>
    /// The text of the file, which gets a new secret if it is missing or empty: a full disk may have left it so. Other users of the computer cannot
    /// read it.
    /// </summary>
    public static string Keep(string file)
    {
        if (File.Exists(file) && Read(file) is { Length: > 0 } known)
            return known;
        SafeFile.Write(file, Encoding.ASCII.GetBytes(RandomNumberGenerator.GetHexString(32)), onlyForUser: true);
        return Read(file);
    }

    /// <summary>Editors end a file with a new line.</summary>
    public static string Read(string file) => File.ReadAllText(file).Trim();

    /// <summary>For secrets that are random, and that have to be looked up.</summary>
    public static string Hash(string secret) =>
        Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(secret)));

    /// <summary>Takes the same time wherever the two differ.</summary>
    public static bool AreEqual(string given, string expected) =>
        CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(given), Encoding.UTF8.GetBytes(expected));

    public static string HashPassword(string password) =>
        HashPassword(password, RandomNumberGenerator.GetBytes(SaltLength));

    public static bool IsPassword(string password, string stored) =>
        AreEqual(HashPassword(password, Convert.FromHexString(stored.Split(':')[0])), stored);

    private static string HashPassword(string password, byte[] salt)
    {
        var hash = Rfc2898DeriveBytes.Pbkdf2(password, salt, Iterations, HashAlgorithmName.SHA512, HashLength);
        return $"{Convert.ToHexString(salt)}:{Convert.ToHexString(hash)}";
    }
}
