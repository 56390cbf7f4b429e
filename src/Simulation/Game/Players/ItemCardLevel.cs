namespace Game;

/// <summary>
/// The highest level of item cards that are dealt at a time of the match: it rises every two minutes. In card mode there
/// is no shop whose level a player could raise.
/// </summary>
public static class ItemCardLevel
{
    public const int Highest = 5;
    private const int Period = 120_000;

    public static int At(int gameTime) => Math.Clamp(gameTime / Period + 1, 1, Highest);

    /// <summary>The milliseconds until the next level; without meaning at the highest one.</summary>
    public static int TimeToNext(int gameTime) => Period - gameTime % Period;
}
