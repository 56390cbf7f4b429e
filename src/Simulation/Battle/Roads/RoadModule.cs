namespace Core;

using Hexmarch;

/// <summary>The roads of a map as a graph: what the rule engine asks of it. Not built yet.</summary>
public sealed class RoadModule : ModuleBase
{
    public override string Key => "Road";
    public override int Priority => 10;

    public void AddRoad(Vector2Int[] path, int roadType) => throw new NotImplementedException();
    public int[][] ExportRoads() => throw new NotImplementedException();
    public bool HasRoad(Vector2Int cell) => throw new NotImplementedException();

    /// <summary>The roads that leave a cell, by where they end.</summary>
    public OrderedDictionary<Vector2Int, Vector2Int[]> GetRoads(Vector2Int start) => throw new NotImplementedException();
    /// <summary>The road from each cell to the next one; none where there is none.</summary>
    public Vector2Int[]?[] GetRoads(Vector2Int[] cells) => throw new NotImplementedException();
    public Vector2Int[]? GetRoad(Vector2Int start, Vector2Int end) => throw new NotImplementedException();
    public Vector2Int[]? GetRoad(Vector2Int start, Vector2Int end, int roadType) => throw new NotImplementedException();
    /// <summary>-1 when no road of these kinds leads there.</summary>
    public int GetRoadType(Vector2Int start, Vector2Int end, int[] roadTypes) => throw new NotImplementedException();

    /// <summary>The places where roads meet on the shortest way; empty when there is none.</summary>
    public Vector2Int[] FindPath(Vector2Int a, Vector2Int b) => throw new NotImplementedException();
    public Vector2Int[] FindPath(Vector2Int a, Vector2Int b, int roadType) => throw new NotImplementedException();
}
