namespace Hexmarch;

using System.Runtime.Versioning;
using System.Security.Cryptography;

/// <summary>Encryption by the system, with a key that belongs to its user.</summary>
public sealed record SystemCipher(Func<byte[], byte[]> Encrypt, Func<byte[], byte[]> Decrypt)
{
    [SupportedOSPlatform("windows")]
    public static SystemCipher OfWindows { get; } =
        new(
            plain => ProtectedData.Protect(plain, null, DataProtectionScope.CurrentUser),
            file => ProtectedData.Unprotect(file, null, DataProtectionScope.CurrentUser)
        );
}
