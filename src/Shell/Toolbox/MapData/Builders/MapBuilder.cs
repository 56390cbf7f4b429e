/*
 * Collects a map's description and sends it to the map API. The instance methods fill three
 * stores: the path, the definition and the named positions. PathData, InitData and the
 * SelectPosition without arguments turn these into the payloads that CreateMap and UpdateMap take.
 * The request methods are static and hold no builder state, so the caller passes the payloads on.
 * Reading a payload does not empty the builder.
 */
namespace Kiv.MapData;

using System.Collections;
using Core;
using Hexmarch;
using Hexmarch.Backend;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>
/// Describes a shared map, and talks to the manager service's map API. Requests are routines that the caller starts;
/// they call back only after a success.
/// </summary>
public sealed class MapBuilder
{
    /// <summary>
    /// Both counts go out with every create and update; the builder has no setting for them.
    /// </summary>
    private const int People = 100;
    private const int ComputerPlayers = 10;

    private readonly MapPath _path = new();
    private readonly MapDefine _define = new();
    private readonly List<MapPosition> _positions = [];

    public static MapBuilder Get() => new();

    public MapBuilder Mode(MapMode mode)
    {
        _path.Mode = mode;
        return this;
    }

    public MapBuilder Size(int width, int height)
    {
        _path.Size = new(width, height);
        return this;
    }

    public MapBuilder Block(int width, int height)
    {
        _path.Block = new(width, height);
        return this;
    }

    public MapBuilder Center(Vector2Int center)
    {
        _path.Center = center;
        return this;
    }

    public MapBuilder SetDataNode(IEnumerable<DataNode> list)
    {
        // Copies the list and replaces the earlier one, whereas AddDefineNode adds to what is
        // there.
        _path.DataNodes = [.. list];
        return this;
    }

    public MapBuilder SetBoundary(IReadOnlyList<Vector2Int> boundary)
    {
        // Keeps the caller's list itself, so a change made to it before PathData is called shows
        // in the payload.
        _path.Boundary = boundary;
        return this;
    }

    public MapBuilder AddDefineNode(DefineNodeData data)
    {
        _define.Nodes.Add(data);
        return this;
    }

    /// <summary>Adds a named position.</summary>
    public MapBuilder SelectPosition(string name, Vector2Int position)
    {
        // The cell is stored twice, as text in front of the name and as coordinates behind it.
        _positions.Add(new(SerializeByte.Vector2String(position), name, position));
        return this;
    }

    public byte[] PathData() => Positional.Packed(_path);

    public Json InitData() => _define.Object();

    public byte[] SelectPosition() => Wire.Encode(Positional.Array(_positions));

    /// <summary>Calls back with the id of the new map.</summary>
    public static IEnumerator CreateMap(string userId, byte[] pathData, Json defineData, Action<int> result)
    {
        // Each map is created under this fixed name, and UpdateMap sends no name.
        var body = Json.Object().With("userId", userId).With("name", "test");
        return Post("/create", Describe(body, pathData, defineData), result);
    }

    public static IEnumerator UpdateMap(
        string userId,
        int mapId,
        byte[] pathData,
        Json defineData,
        byte[] selectPosition,
        Action<int> result
    )
    {
        var body = Json.Object().With("userId", userId).With("mapId", mapId);
        // The result of this chain is dropped and body is posted, so the code relies on With
        // changing the object it is called on.
        Describe(body, pathData, defineData).With("selectPosition", Convert.ToBase64String(selectPosition));
        return Post("/update", body, result);
    }

    /// <summary>Places roadblocks of one kind.</summary>
    public static IEnumerator PointMap(string mapNo, string t, IEnumerable<Vector2Int> positions, Action<int> result)
    {
        var points = positions.Select(cell =>
            Json.Object().With("position", SerializeByte.Vector2String(cell)).With("key", t)
        );
        // The four bounds are sent as 0; the cells themselves travel in the list.
        var body = Json.Object()
            .With("type", "roadblock")
            .With("minX", 0)
            .With("minY", 0)
            .With("maxX", 0)
            .With("maxY", 0)
            .With("list", Json.List(points));
        return Post($"/points/{UrlPath.Segment(mapNo)}", body, result);
    }

    /// <summary>Asks for the cells of a path.</summary>
    public static IEnumerator PathMap(string mapNo, Vector2Int start, Vector2Int end, Action<Vector2Int[]> result)
    {
        var query = Json.Object().With("start", CellText(start)).With("end", CellText(end));
        // The answer is decoded before the callback, so result receives cells and not text.
        return Manager.Get(Url($"/path/{UrlPath.Segment(mapNo)}"), query, answer => result(ReadPath(answer.Text)));

        static string CellText(Vector2Int cell) => Convert.ToBase64String(Positional.Cell(cell));
    }

    /// <summary>
    /// Undoes three layers: base64 text to bytes, bytes to an array of items, each item to a cell.
    /// Text that is not base64 throws, and result is then not called.
    /// </summary>
    private static Vector2Int[] ReadPath(string text) =>
        new Items(Wire.Require<object?[]>(Convert.FromBase64String(text))).Each(NodeItems.Cell);

    /// <summary>
    /// Shared by create and update so that both send the same fields. The definition goes in as
    /// JSON text inside a string field, the binary path as base64.
    /// </summary>
    private static Json Describe(Json body, byte[] pathData, Json defineData) =>
        body.With("people", People)
            .With("aiNumber", ComputerPlayers)
            .With("path", Convert.ToBase64String(pathData))
            .With("define", defineData.ToString());

    private static IEnumerator Post(string path, Json body, Action<int> result) =>
        Manager.Post(Url(path), body, answer => result(answer.Int));

    private static string Url(string path) => Manager.Url(Manager.settings.mapApi + path);
}
