namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;
using MessagePack;

/// <summary>
/// The one writer of map files, and their reader for editing. Maps come from other players: all of a file is decoded
/// and checked before the draft is touched, and whatever is wrong with it throws an <see cref="InvalidDataException"/>.
/// </summary>
public static class MapFile
{
    private const string Info = "info",
        Walls = "cwall",
        Data = "data",
        Events = "events";

    /// <summary>The bytes of a file, of an entry, and of an unpacked entry. A full board needs a tenth of it.</summary>
    private const int Largest = 4 << 20;
    private const int MostEntries = 32,
        MostRoads = 20_000;

    /// <summary>The places in the board's records of blocks and items.</summary>
    private const int ElementAt = 4,
        TypeAt = 6;

    /// <summary>The entries of a draft, in the order in which a file holds them.</summary>
    /// <param name="data">the map's rules and seats; a map without them holds its board and elements only</param>
    public static SavedMap Write(MapDraft draft, Json? data)
    {
        var map = draft.Terrain.GetData();
        map[Info] = WriteTexts(draft.Elements.Records.Select(element => element.Value));
        if (data is null)
            return map;
        map[Walls] = draft.Walls.SerializeWalls();
        map[Data] = PackedBytes.Write(data.ToString());
        if (draft.Events.All.Count > 0)
            map[Events] = WriteTexts(draft.Events.All);
        return map;
    }

    /// <summary>Replaces the file as a whole: after a failure or a crash the old one is still there.</summary>
    public static void Save(MapDraft draft, Json? data, string path) => Manager.SaveToZip(path, Write(draft, data));

    /// <summary>A file that cannot be opened throws what the file system throws.</summary>
    public static SavedMap Read(string path)
    {
        using var file = File.OpenRead(path);
        Require(file.Length <= Largest, "the file is too large");
        var entries = new SavedMap();
        var count = 0;
        Manager.LoadZipStream(
            file,
            entry =>
            {
                Require(++count <= MostEntries && entry.Length <= Largest, "the file holds too much");
                entries[entry.Name] = SavedMap.Read(entry);
            }
        );
        return entries;
    }

    /// <summary>Puts a map in the place of what the draft holds.</summary>
    /// <returns>the map's rules and seats; missing when it has none</returns>
    public static Json Load(MapDraft draft, SavedMap entries)
    {
        foreach (var entry in entries.Values)
            PackedBytes.Unpack(entry, Largest);
        CheckBoard(draft.Terrain, entries);
        var roads = TerrainEntry.Read(TerrainEntry.Of(entries, "r"));
        Require(roads.Count <= MostRoads, "there are too many roads");
        var elements = Array.ConvertAll(
            ReadObjects(TerrainEntry.Of(entries, Info)),
            record => (CellOf(record), record)
        );
        var walls = entries.TryGetValue(Walls, out var packed) ? TerrainEntry.Read(packed).FirstOrDefault([]) : [];
        var events = entries.TryGetValue(Events, out packed) ? ReadObjects(packed) : [];
        var data = entries.TryGetValue(Data, out packed) ? ParseObject(Decode<string?>(packed)) : Json.Missing;

        draft.Clear();
        draft.MarkSaved();
        draft.Terrain.SetData(entries);
        draft.Roads.Refresh([.. roads]);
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

    private static Vector2Int CellOf(Json record) =>
        MapPaths.ParseCell(record["offset"].Text) is { } cell && TerrainEntry.IsCell(cell.X, cell.Y)
            ? cell
            : throw new InvalidDataException("the map is damaged: an element has no cell");

    private static byte[] WriteTexts(IEnumerable<Json> records) =>
        PackedBytes.Write(records.Select(record => record.ToString()).ToArray());

    private static Json[] ReadObjects(byte[] entry) => Array.ConvertAll(Decode<string?[]?>(entry) ?? [], ParseObject);

    private static Json ParseObject(string? text) =>
        Json.TryParse(text ?? "", out var record) && record.IsObject
            ? record
            : throw new InvalidDataException("the map is damaged: a record is no JSON object");

    private static T Decode<T>(byte[] entry)
    {
        try
        {
            return PackedBytes.Read<T>(entry);
        }
        catch (MessagePackSerializationException error)
        {
            throw new InvalidDataException("the map is damaged: an entry cannot be decoded", error);
        }
    }

    private static void Require(bool holds, string otherwise)
    {
        if (!holds)
            throw new InvalidDataException($"the map is damaged: {otherwise}");
    }
}
