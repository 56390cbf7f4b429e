namespace Kiv;

using System.Numerics;

/// <summary>
/// What the panels around a map leave free for the land in the overview, as parts of the screen from its lower left corner.
/// </summary>
public sealed record HudLayout(Vector2 LandStart, Vector2 LandEnd)
{
    public static readonly HudLayout Battle = new(new(0.225f, 0.2f), new(0.97f, 0.89f));
    public static readonly HudLayout Replay = new(new(0.175f, 0.13f), new(0.74f, 0.9f));
}
