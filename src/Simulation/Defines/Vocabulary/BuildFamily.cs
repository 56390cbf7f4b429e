namespace Core.Defines;

/// <summary>
/// The families of buildings that the rules know: a building's <c>ParentKey</c>, the column "family" of build.md.
/// </summary>
public static class BuildFamily
{
    public const string Base = "base";
    public const string Train = "train";
    public const string Tower = "tower";
    public const string TeamBase = "bigBase";
    public const string TeamTower = "bigTower";
    public const string Gate = "gate";
    public const string Machine = "machine";
    public const string Wharf = "wharf";
    public const string Rebel = "rebel";
    public const string Altar = "jt";

    /// <summary>A building that a skill has changed into another one for a while.</summary>
    public const string Custom = "custom";
}
