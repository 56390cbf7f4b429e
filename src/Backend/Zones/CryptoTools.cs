namespace Kiv;

using System.Buffers.Text;
using System.Security.Cryptography;
using System.Text;
using Hexmarch;

/// <summary>
/// DES-CBC for the server lists in object storage. The first 8 characters of the key string are the key, the last 8 the
/// initialisation vector. It only obscures the lists: do not use it for secrets.
/// </summary>
public static class CryptoTools
{
    private const int BlockSize = 8;

    /// <summary>On failure it writes one line to the log and returns its input.</summary>
    public static byte[] EncryptDES(byte[] encryptString, string encryptKey) =>
        Transform(encryptString, encryptKey, (des, vector) => des.EncryptCbc(encryptString, vector));

    /// <summary>On failure, as with a wrong key, it writes one line to the log and returns its input.</summary>
    public static byte[] DecryptDES(byte[] decryptString, string decryptKey) =>
        Transform(decryptString, decryptKey, (des, vector) => des.DecryptCbc(decryptString, vector));

    public static string Base64UrlEncodeNoPadding(byte[] buffer) => Base64Url.EncodeToString(buffer);

    private static byte[] Transform(byte[] input, string key, Func<DES, byte[], byte[]> transform)
    {
        try
        {
            using var des = DES.Create();
            des.Key = Encoding.ASCII.GetBytes(key[..BlockSize]);
            return transform(des, Encoding.ASCII.GetBytes(key[^BlockSize..]));
        }
        catch (Exception error) when (error is CryptographicException or ArgumentException)
        {
            PlatformLog.Error($"DES failed: {error.Message}");
            return input;
        }
    }
}
