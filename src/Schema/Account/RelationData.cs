namespace project.core.define;

/// <summary>The types of relation data that the account layer knows.</summary>
public static class RelationData
{
    /// <summary>The whole record of the signed-in player.</summary>
    public const string INFO = "info";
    public const string PROP = "prop";
    public const string USER = "user";
    public const string SCIENCES = "science";
    public const string TOTAL = "total";
    public const string CUSTOM = "custom";
}
