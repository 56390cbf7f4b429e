namespace Kiv;

// Names of values in the stores and in the registry of keys.

public static class CachePrefix
{
    /// <summary>Lists fetched from servers; they go when the language changes.</summary>
    public const string API = "api";
    public const string REFERER = "referer";
    public const string RELATION = "relation";
}
