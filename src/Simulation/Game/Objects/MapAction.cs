namespace Game.Basics;

/// <summary>What a map wants its buildings and areas to do by themselves. Map files hold the numbers.</summary>
public static class MapAction
{
    /// <summary>The area goes round on its roads.</summary>
    public const int Patrol = 4;

    /// <summary>The building sends its troops against any enemy, or as a rebels' camp against its neighbours.</summary>
    public const int AttackAnybody = 5,
        AttackNeighbours = 6;

    /// <summary>Troops set out along the paths that the map has drawn.</summary>
    public const int SendAlongWay = 7;
}
