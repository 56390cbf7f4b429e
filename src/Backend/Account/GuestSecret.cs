namespace Hexmarch.Backend;

using System.Security.Cryptography;

/// <summary>
/// What a guest logs in with: random, and made at the first login at a server. The device's id only names the guest,
/// and every other player of a room may know it.
/// </summary>
public static class GuestSecret
{
    /// <summary>Its name in protected storage, and in the body of a login.</summary>
    public const string Key = "guest_secret";

    private const int Length = 32;

    /// <summary>
    /// Empty when a new one cannot be saved: nobody would find its account again. It is always in a file, because a
    /// system's key store that is locked for a moment would make the guest a new player.
    /// </summary>
    public static string Get()
    {
        var name = Key + KnownServers.Remember();
        if (SecretFile.Read(name) is { Length: > 0 } known)
            return known;
        try
        {
            var secret = RandomNumberGenerator.GetHexString(Length, lowercase: true);
            SecretFile.Write(name, secret);
            return secret;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, "the guest's secret could not be saved");
            return "";
        }
    }
}
