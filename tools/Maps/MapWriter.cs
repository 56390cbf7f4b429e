namespace Hexmarch.Maps;

using System.Buffers;
using Game.Defines;
using Kiv;
using MessagePack;

/// <summary>Builds a chart on the editable board as a player would, stroke by stroke, and saves it.</summary>
public sealed class MapWriter
{
    private readonly BuildGridTerrain _board;
    private readonly Chart _chart;

    public MapWriter(Chart chart)
    {
        _chart = chart;
        _board = new SceneObject("board").Add<BuildGridTerrain>();
        (_board.hex, _board.data) = (true, Palette.Catalogue);
        var farthest = chart.Heights.Keys.Aggregate((a, b) => new(Math.Max(Math.Abs(a.X), Math.Abs(b.X)), Math.Max(Math.Abs(a.Y), Math.Abs(b.Y))));
        // Ships need water all around.
        _board.SetSize(new(farthest.X * 2 + 7, farthest.Y * 2 + 7));
        _board.SetEmpty(Element("Landforms-grass"));
        _board.Init();
    }

    /// <summary>The entries of the map's file. Throws an <see cref="InvalidOperationException"/> when it is not the map of the chart.</summary>
    public SavedMap Write(Json data)
    {
        Vector2Int[] land = [.. _chart.Heights.Keys];
        Lay("Landforms-grass", land);
        foreach (var (cell, height) in _chart.Heights) At(cell).SetHeight(height);
        foreach (var (cell, ground) in _chart.Grounds) At(cell).SetCategory(ground);
        Lay("Roads-river", _chart.Rivers);
        Lay("Roads-road", _chart.Roads);
        foreach (var site in _chart.Sites.Values) Put($"Builds-{site.Kind}", site.Cell, site.Yaw);
        foreach (var (cell, (kind, yaw)) in _chart.Growth) Put($"Decorations-{kind}", cell, yaw);

        var map = _board.GetData();
        CheckRoads(map["r"]);
        map["info"] = Texts([.. _chart.Sites.Values.Select(Record)]);
        map["cwall"] = Texts([]);
        map["data"] = PackedBytes.Pack(MessagePackSerializer.Serialize(data.ToString()));
        return map;
    }

    /// <summary>A stroke. Cells keep their height and kind of ground, and a river keeps its course below a bridge.</summary>
    private void Lay(string element, IReadOnlyCollection<Vector2Int> cells)
    {
        _board.SetAddAssets(Element(element));
        foreach (var cell in cells)
        {
            var before = _board.GetBlock(cell.X, cell.Y);
            if (before is { key: "river" }) continue;
            _board.AddSimpleBlock(MathTools.ToVector3(cell));
            if (before is null) continue;
            At(cell).SetHeight(before.height);
            At(cell).SetCategory(before.category);
        }
        _board.SetAddAssets(null);
        _board.RefreshBlock([.. cells.Select(MathTools.ToVector3)], check: true);
    }

    private void Put(string element, Vector2Int cell, int yaw = 0)
    {
        _board.SetAddAssets(Element(element));
        _board.AddItem(MathTools.ToVector3(cell));
        if (yaw != 0) At(cell).item!.SetAngle(yaw);
        _board.SetAddAssets(null);
    }

    private BuildBlock At(Vector2Int cell) => _board.GetBlock(cell.X, cell.Y) ?? throw new InvalidOperationException($"the board lost its block at {cell}");

    private static SceneObject Element(string key) =>
        EditorElements.Present!.GetElement(key, "") ?? throw new InvalidOperationException($"there is no element \"{key}\"");

    /// <summary>What stands in the cell, as the match reads it.</summary>
    private static string Record(Site site)
    {
        var detail = Json.Object().With("identity", site.Side).With("health", site.Troops);
        if (site is { Side: > 0, Kind: "camp" }) detail.With("player", Json.Object().With("group", 0));
        return Json.Object().With("id", GameCoreManager.single.GetElement($"Builds-{site.Kind}")!.Id).With("offset", MathTools.ToString(site.Cell)).With("detail", detail).ToString();
    }

    private static byte[] Texts(string[] texts) => PackedBytes.Pack(MessagePackSerializer.Serialize(texts));

    /// <summary>The board joins roads by itself: it must have come to the same ones as the chart.</summary>
    private void CheckRoads(byte[] saved)
    {
        var found = TerrainEntry.Read(saved).Where(road => road[^1] == 0).Select(road => (new Vector2Int(road[0], road[1]), new Vector2Int(road[^3], road[^2]))).ToHashSet();
        var drawn = _chart.Journeys().ToHashSet();
        if (found.SetEquals(drawn)) return;
        throw new InvalidOperationException($"missing roads: {string.Join(", ", drawn.Except(found))}; roads that nobody drew: {string.Join(", ", found.Except(drawn))}");
    }
}
