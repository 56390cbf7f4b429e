namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The one writer of map files, and what puts a <see cref="MapArchive"/> on a draft. All of a map is decoded and
/// checked before the draft is touched, and whatever is wrong with it throws an <see cref="InvalidDataException"/>.
/// </summary>
public static class MapFile
{
    /// <summary>In the data of a castle: the cell of the building that a raid has to destroy.</summary>
    public const string Keep = "keyBuild";

    private const string Roads = "r",
        Info = "info",
        Walls = "cwall",
        Data = "data",
        Events = "events";

    /// <summary>The places in the board's records of blocks and items.</summary>
    private const int ElementAt = 4,
        TypeAt = 6;

    /// <summary>The entries of a draft, in the order in which a file holds them.</summary>
    /// <param name="data">the map's rules and seats; a map without them holds its board and elements only</param>
    public static SavedMap Write(MapDraft draft, Json? data)
    {
        var map = draft.Terrain.GetData();
        map[Roads] = InLoadedOrder(draft, map[Roads]);
        map[Info] = WriteTexts(draft.Elements.Records.Select(element => element.Value));
        if (data is null)
            return map;
        map[Walls] = draft.Walls.SerializeWalls();
        map[Data] = PackedBytes.Write(data.ToString());
        if (draft.Events.All.Count > 0)
            map[Events] = WriteTexts(draft.Events.All);
        return map;
    }

    /// <summary>
    /// Replaces the file as a whole: after a failure or a crash the old one is still there. A map that could not be read
    /// again is not written.
    /// </summary>
    public static void Save(MapDraft draft, Json? data, string path) => Save(Write(draft, data), path);

    public static void Save(SavedMap map, string path) => Manager.SaveToZip(path, MapArchive.Check(map));

    /// <summary>Puts a map in the place of what the draft holds.</summary>
    /// <returns>the map's rules and seats; missing when it has none</returns>
    public static Json Load(MapDraft draft, SavedMap entries)
    {
        MapArchive.Check(entries);
        CheckBoard(draft.Terrain, entries);
        var roads = TerrainEntry.Read(TerrainEntry.Of(entries, Roads));
        var elements = Array.ConvertAll(
            ReadObjects(TerrainEntry.Of(entries, Info)),
            record => (MathTools.ToVector2(record["offset"].Text), record)
        );
        var walls = entries.TryGetValue(Walls, out var packed) ? TerrainEntry.Read(packed).FirstOrDefault([]) : [];
        var events = entries.TryGetValue(Events, out packed) ? ReadObjects(packed) : [];
        var data = entries.TryGetValue(Data, out packed) ? Json.Parse(PackedBytes.Read<string>(packed)) : Json.Missing;

        draft.Clear();
        draft.MarkSaved();
        draft.Terrain.SetData(entries);
        draft.Roads.Refresh([.. roads]);
        foreach (var road in roads)
            draft.RoadOrder.TryAdd(EndsOf(road), draft.RoadOrder.Count);
        draft.Elements.LoadElementInfo(elements);
        draft.Walls.RestoreWalls(walls);
        draft.Events.LoadEventData(events);
        return data;
    }

    /// <summary>What lies outside the board would be lost with the next save, so such a map is refused.</summary>
    private static void CheckBoard(BuildGridTerrain terrain, SavedMap entries)
    {
        TerrainEntry.VersionOf(entries);
        var blocks = ReadPieces<BuildBlock>(terrain, TerrainEntry.Of(entries, "b"), TypeAt + 1);
        Require(blocks.TrueForAll(block => IsHexType((BuildBlock.Type)block[TypeAt])), "a block has no shape");
        ReadPieces<BuildItem>(terrain, TerrainEntry.Of(entries, "i"), ElementAt + 1);

        static bool IsHexType(BuildBlock.Type type) =>
            type is BuildBlock.Type.None or BuildBlock.Type.All or BuildBlock.Type.Center
            || BlockFamily.Of(type, out _) is not null;
    }

    private static List<int[]> ReadPieces<T>(BuildGridTerrain terrain, byte[] entry, int shortest)
        where T : Component
    {
        var pieces = TerrainEntry.Read(entry, shortest);
        var taken = new HashSet<Vector3Int>();
        foreach (var piece in pieces)
        {
            var cell = new Vector3Int(piece[0], 0, piece[1]);
            Require(TerrainEntry.IsCell(cell.X, cell.Z) && terrain.AllowBlock(cell), "a piece lies outside the board");
            Require(taken.Add(cell), "two pieces share a cell");
        }
        foreach (var id in pieces.Select(piece => piece[ElementAt]).Distinct())
        {
            // The board deals with unknown elements itself.
            var template = EditorElements.Present?.GetElement(id, "");
            Require(template is null || template.Get<T>() is not null, "a piece is of the wrong kind");
        }
        return pieces;
    }

    private static byte[] WriteTexts(IEnumerable<Json> records) =>
        PackedBytes.Write(records.Select(record => record.ToString()).ToArray());

    private static Json[] ReadObjects(byte[] entry) =>
        Array.ConvertAll(PackedBytes.Read<string[]>(entry), text => Json.Parse(text));

    /// <summary>
    /// Among equal neighbours the rules take the one whose road comes first, so the order is part of a map's balance. New
    /// roads come last.
    /// </summary>
    private static byte[] InLoadedOrder(MapDraft draft, byte[] entry)
    {
        var roads = TerrainEntry.Read(entry);
        return TerrainEntry.Write([
            .. roads.OrderBy(road => draft.RoadOrder.GetValueOrDefault(EndsOf(road), int.MaxValue)),
        ]);
    }

    /// <summary>A road's record holds its cells and then its kind.</summary>
    public static (Vector2Int From, Vector2Int To) EndsOf(int[] road) =>
        road is [var x, var y, .., var lastX, var lastY, _] ? (new(x, y), new(lastX, lastY)) : default;

    private static void Require(bool holds, string otherwise)
    {
        if (!holds)
            throw new InvalidDataException($"the map is damaged: {otherwise}");
    }
}
