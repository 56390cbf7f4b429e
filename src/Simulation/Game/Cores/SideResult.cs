namespace Game;

/// <summary>How a match has ended for one side. Settlements carry the number.</summary>
public enum SideResult
{
    /// <summary>The side still fought when the match was broken off.</summary>
    Undecided,
    Won,
    Lost,
}
