namespace Kiv;

/// <summary>Key prefixes in the stores and in the key catalogue.</summary>
public static class CachePrefix
{
    /// <summary>Lists fetched from servers; they are removed when the language changes.</summary>
    public const string API = "api";
    public const string REFERER = "referer";
    public const string RELATION = "relation";
}
