namespace Hexmarch;

using System.Security.Cryptography;
using System.Text;

/// <summary>
/// An encrypted file in the data folder for each secret. On Windows the system encrypts it for this user.
/// </summary>
public static class SecretFile
{
    private const int KeyLength = 32;
    private const int TagLength = 16;
    private static readonly Range Nonce = ..12;
    private static readonly Range Tag = 12..28;
    private static readonly Range Cipher = 28..;

    /// <summary>Outside the data folder, so that a copy or backup of that folder holds no key.</summary>
    public static string KeyFile { get; set; } =
        Path.Combine(
            Environment.GetFolderPath(
                Environment.SpecialFolder.ApplicationData,
                Environment.SpecialFolderOption.Create
            ),
            "Hexmarch",
            "key"
        );

    public static void Write(string name, string secret) =>
        SafeFile.Write(FileOf(name), Encrypt(Encoding.UTF8.GetBytes(secret)), onlyForUser: true);

    /// <summary>Null when the secret does not exist or cannot be decrypted.</summary>
    public static string? Read(string name)
    {
        if (!File.Exists(FileOf(name)))
            return null;
        try
        {
            return Encoding.UTF8.GetString(Decrypt(File.ReadAllBytes(FileOf(name))));
        }
        catch (Exception e) when (e is CryptographicException or IOException or ArgumentException)
        {
            PlatformLog.Error($"the secret {name} cannot be read: {e.Message}");
            return null;
        }
    }

    public static void Delete(string name) => File.Delete(FileOf(name));

    private static string FileOf(string name) =>
        Path.Combine(Directory.CreateDirectory(Machine.DataFolder).FullName, name + ".secret");

    private static byte[] Encrypt(byte[] plain)
    {
        if (OperatingSystem.IsWindows())
            return ProtectedData.Protect(plain, null, DataProtectionScope.CurrentUser);
        var file = new byte[Cipher.Start.Value + plain.Length];
        RandomNumberGenerator.Fill(file.AsSpan(Nonce));
        using var aes = new AesGcm(Key(), TagLength);
        aes.Encrypt(file.AsSpan(Nonce), plain, file.AsSpan(Cipher), file.AsSpan(Tag));
        return file;
    }

    private static byte[] Decrypt(byte[] file)
    {
        if (OperatingSystem.IsWindows())
            return ProtectedData.Unprotect(file, null, DataProtectionScope.CurrentUser);
        var plain = new byte[file.AsSpan(Cipher).Length];
        using var aes = new AesGcm(Key(), TagLength);
        aes.Decrypt(file.AsSpan(Nonce), file.AsSpan(Cipher), file.AsSpan(Tag), plain);
        return plain;
    }

    private static byte[] Key()
    {
        if (File.Exists(KeyFile) && File.ReadAllBytes(KeyFile) is { Length: KeyLength } known)
            return known;
        var key = RandomNumberGenerator.GetBytes(KeyLength);
        SafeFile.Write(KeyFile, key, onlyForUser: true);
        return key;
    }
}
