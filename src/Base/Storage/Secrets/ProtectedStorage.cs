namespace Hexmarch;

/// <summary>
/// Stores the player's secrets, mainly the login token: in the system's key store if there is one, else in an encrypted
/// file that only the user can read. The file's key is stored in another folder.
/// </summary>
public static class ProtectedStorage
{
    /// <summary>
    /// The system's key store, or null. Tests set it to null so that they do not touch the developer's own.
    /// </summary>
    public static KeyStore? System { get; set; } = KeyStore.Find();

    /// <summary>
    /// The secret, or null when none is stored. A file takes precedence: it was written while the key store was
    /// unavailable, so it is newer.
    /// </summary>
    public static string? Get(string name) => SecretFile.Read(name) ?? System?.Get(name);

    public static void Set(string name, string value)
    {
        try
        {
            if (System?.Set(name, value) == true)
                SecretFile.Delete(name);
            else
                SecretFile.Write(name, value);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // The player is asked to log in again at the next start, but can play now.
            PlatformLog.Error(error, $"the secret {name} could not be saved");
        }
    }

    public static void Remove(string name)
    {
        System?.Remove(name);
        SecretFile.Delete(name);
    }
}
