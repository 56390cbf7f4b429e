namespace Game.Spaces;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// The landscape behind the menu's commander: a saved map with columns of troops that patrol its roads.
/// </summary>
public sealed class StageCountry : Component
{
    private const float Spacing = 0.3f;

    /// <summary>A file below the content folder.</summary>
    public string map = "";

    /// <summary>The models of the troops; each road takes the next one.</summary>
    public List<string> troops = [];
    public int columnLength = 5;
    public float buildingScale = 1;
    public float troopScale = 1.3f;

    /// <summary>How many people stroll about, and where.</summary>
    public int people = 12;
    public List<Vector3> villages = [];

    protected override void WhenStarted()
    {
        var saved = SavedMap.Read(File.ReadAllBytes(Path.Combine(Machine.ContentFolder, map)));
        var model = new MapModel(saved, SceneObject, buildingScale);

        // A road is listed for each direction: one of the two is enough. An odd length ends in a kind of water way.
        var roads = TerrainEntry
            .Read(saved["r"])
            .Where(road => road.Length % 2 == 0 || road[^1] == 0)
            .Select(road =>
                road.Chunk(2).Where(pair => pair.Length == 2).Select(pair => new Vector2Int(pair[0], pair[1])).ToArray()
            )
            .DistinctBy(cells => (cells[0].X + cells[^1].X, cells[0].Y + cells[^1].Y));
        foreach (var (number, cells) in roads.Index())
        {
            var side = Math.Max(model.SideAt(cells[0]), model.SideAt(cells[^1]));
            SendColumn(troops[number % troops.Count], side, ThereAndBack(model, cells), start: number * 2.3f);
        }

        model.OpenToWalkers(villages, reach: 3);
        Stroller.Settle(SceneObject, villages, people, troopScale);
    }

    private void SendColumn(string troop, int side, List<Vector3> way, float start)
    {
        for (var index = 0; index < columnLength; index++)
        {
            var figure = Templates.Find($"models/troops/{troop}")!.Clone(SceneObject);
            figure.LocalScale = new(troopScale);
            var walker = figure.Add<StageWalker>();
            walker.side = side;
            walker.way = way;
            walker.start = start + index * Spacing;
        }
    }

    /// <summary>Over the edges between the cells, as the road's pieces run.</summary>
    private static List<Vector3> ThereAndBack(MapModel model, Vector2Int[] cells)
    {
        var places = cells.Select(model.PlaceOf).ToList();
        List<Vector3> there = [places[0], .. places.Zip(places.Skip(1), (from, to) => (from + to) / 2), places[^1]];
        return [.. there, .. there[1..^1].AsEnumerable().Reverse()];
    }
}
