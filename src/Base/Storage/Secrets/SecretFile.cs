namespace Hexmarch;

using System.Security.Cryptography;
using System.Text;

/// <summary>
/// An encrypted file in the data folder for each secret, and a copy of it. On Windows the system encrypts it for this user. The folder
/// may be used on several computers in turn, so each has files of its own.
/// </summary>
public static class SecretFile
{
    private const int KeyLength = 32;
    private const int TagLength = 16;
    private const int MarkLength = 8;
    private static readonly Range Nonce = ..12;
    private static readonly Range Tag = 12..28;
    private static readonly Range Cipher = 28..;

    /// <summary>Where the key was before version 1.5. On macOS, that is the usual data folder.</summary>
    public static string FormerKeyFile { get; set; } =
        Path.Combine(
            Environment.GetFolderPath(
                Environment.SpecialFolder.ApplicationData,
                Environment.SpecialFolderOption.Create
            ),
            "Hexmarch",
            "key"
        );

    /// <summary>Outside the data folder, so that a copy or backup of that folder holds no key.</summary>
    public static string KeyFile { get; set; } =
        OperatingSystem.IsMacOS()
            ? Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.UserProfile), ".config/Hexmarch/key")
            : FormerKeyFile;

    /// <summary>The system's own encryption for this user; null when it has none. Tests set it.</summary>
    public static SystemCipher? System { get; set; } = OperatingSystem.IsWindows() ? SystemCipher.OfWindows : null;

    private static string[] KeyFiles => [KeyFile, KeyFile + SafeFile.Copy];

    public static void Write(string name, string secret)
    {
        var key = Keys().FirstOrDefault() ?? RandomNumberGenerator.GetBytes(KeyLength);
        foreach (var path in KeyFiles.Where(path => !IsKey(path)))
            WriteAside(path, key);
        var file = Encrypt(Encoding.UTF8.GetBytes(secret), key);
        SafeFile.Write(FileOf(name, key), file, onlyForUser: true);
        SafeFile.Write(FileOf(name, key) + SafeFile.Copy, file, onlyForUser: true);
    }

    /// <summary>Null when this computer has no such secret. One that cannot be decrypted is set aside, and its copy is used.</summary>
    public static string? Read(string name)
    {
        foreach (var key in Keys())
        {
            var file = FileOf(name, key);
            if ((TryRead(file, key) ?? TryRead(file + SafeFile.Copy, key)) is { } secret)
                return secret;
        }
        // Of a version that had one file for all computers, and no key on Windows. It may be another's, so it stays as it is.
        return Keys()
            .DefaultIfEmpty([])
            .Select(key => TryRead(FormerFileOf(name), key, isOurs: false))
            .FirstOrDefault(secret => secret is not null);
    }

    public static void Delete(string name)
    {
        foreach (var file in Keys().Select(key => FileOf(name, key)).Append(FormerFileOf(name)))
        {
            SafeFile.Delete(file);
            SafeFile.Delete(file + SafeFile.Copy);
        }
    }

    /// <summary>The key and its copy. They differ when one of them is damaged, and then either may fit.</summary>
    private static IEnumerable<byte[]> Keys()
    {
        TakeFormerKey();
        return KeyFiles.Where(IsKey).Select(SafeFile.Read);
    }

    private static void TakeFormerKey()
    {
        if (!File.Exists(FormerKeyFile) || File.Exists(KeyFile))
            return;
        Directory.CreateDirectory(Path.GetDirectoryName(KeyFile)!);
        SafeFile.Move(FormerKeyFile, KeyFile);
    }

    private static string FormerFileOf(string name) =>
        Path.Combine(Directory.CreateDirectory(Machine.DataFolder).FullName, name + ".secret");

    private static string FileOf(string name, byte[] key) =>
        FormerFileOf($"{name}-{Convert.ToHexStringLower(SHA256.HashData(key))[..MarkLength]}");

    private static string? TryRead(string file, byte[] key, bool isOurs = true)
    {
        if (!File.Exists(file))
            return null;
        try
        {
            return Encoding.UTF8.GetString(Decrypt(SafeFile.Read(file), key));
        }
        catch (IOException error) when (isOurs)
        {
            PlatformLog.Error(error, $"the secret {Path.GetFileName(file)} cannot be read");
        }
        catch (Exception error) when (error is CryptographicException or ArgumentException && isOurs)
        {
            PlatformLog.Error(error, $"a secret is damaged; it is kept as {SafeFile.SetAside(file)}");
        }
        catch (Exception error) when (error is CryptographicException or ArgumentException)
        {
            PlatformLog.Warning($"{Path.GetFileName(file)} belongs to another computer, or is damaged");
        }
        return null;
    }

    private static byte[] Encrypt(byte[] plain, byte[] key)
    {
        if (System is { } system)
            return system.Encrypt(plain);
        var file = new byte[Cipher.Start.Value + plain.Length];
        RandomNumberGenerator.Fill(file.AsSpan(Nonce));
        using var aes = new AesGcm(key, TagLength);
        aes.Encrypt(file.AsSpan(Nonce), plain, file.AsSpan(Cipher), file.AsSpan(Tag));
        return file;
    }

    private static byte[] Decrypt(byte[] file, byte[] key)
    {
        if (System is { } system)
            return system.Decrypt(file);
        var plain = new byte[file.AsSpan(Cipher).Length];
        using var aes = new AesGcm(key, TagLength);
        aes.Decrypt(file.AsSpan(Nonce), file.AsSpan(Cipher), file.AsSpan(Tag), plain);
        return plain;
    }

    private static bool IsKey(string path) => new FileInfo(path) is { Exists: true, Length: KeyLength };

    private static void WriteAside(string path, byte[] key)
    {
        if (File.Exists(path))
            SafeFile.SetAside(path);
        SafeFile.Write(path, key, onlyForUser: true);
    }
}
