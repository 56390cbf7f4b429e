namespace Hexmarch;

/// <summary>
/// Keeps the few secrets of the player, above all the login token: in the system's key store where there is one, else
/// in a file that only the user can read, encrypted with a key that lies elsewhere.
/// </summary>
public static class ProtectedStorage
{
    /// <summary>
    /// The system's key store, or none. Tests go without it, so that they leave the developer's own alone.
    /// </summary>
    public static KeyStore? System { get; set; } = KeyStore.Find();

    /// <summary>
    /// The secret, or null when none is kept. A file is newer than what the key store may still hold: it was written
    /// while that one did not answer.
    /// </summary>
    public static string? Get(string name) => SecretFile.Read(name) ?? System?.Get(name);

    public static void Set(string name, string value)
    {
        if (System?.Set(name, value) == true)
            SecretFile.Delete(name);
        else
            SecretFile.Write(name, value);
    }

    public static void Remove(string name)
    {
        System?.Remove(name);
        SecretFile.Delete(name);
    }
}
