namespace Game.Basics;

/// <summary>The automatic behaviours that a map gives its buildings and areas. Map files store the numbers.</summary>
public static class MapAction
{
    /// <summary>The area patrols along roads.</summary>
    public const int Patrol = 4;

    /// <summary>The building dispatches troops against any enemy, or against its neighbours (rebel camps).</summary>
    public const int AttackAnybody = 5,
        AttackNeighbours = 6;

    /// <summary>Troops are dispatched along the map's fixed routes.</summary>
    public const int SendAlongWay = 7;
}
