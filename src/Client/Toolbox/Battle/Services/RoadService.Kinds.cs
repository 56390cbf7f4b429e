namespace Kiv;

using Hexmarch;

// Questions about the roads of one kind, by its name or its number.
public sealed partial class RoadService
{
    public Vector2Int[]? GetRoad(Vector2Int a, Vector2Int b, string name) => GetRoad(a, b, [name]);

    public Vector2Int[]? GetRoad(Vector2Int a, Vector2Int b, int type) => GetRoad(a, b, [type]);

    public string GetRoadType(Vector2Int a, Vector2Int b, string name) => GetRoadType(a, b, [name]);

    public string GetRoadType(Vector2Int a, Vector2Int b, int type) => GetRoadType(a, b, [type]);
}
