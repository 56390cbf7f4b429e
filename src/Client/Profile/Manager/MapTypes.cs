namespace Game.Managers;

/// <summary>The kinds of map that a player chooses, as the profile and replays store them.</summary>
public static class MapTypes
{
    /// <summary>A lesson.</summary>
    public const string Single = "single";

    /// <summary>A map of the campaign.</summary>
    public const string Challenge = "challenge";
    public const string Endless = "endless";

    /// <summary>A map of the player's own.</summary>
    public const string Local = "local";
    public const string Castle = "castle";

    /// <summary>A map of the workshop.</summary>
    public const string Custom = "custom";
    public const string Room = "room";

    /// <summary>These are also the modes of a match.</summary>
    public const string Match = "match",
        Ranked = "ranked";
}
