namespace Hexmarch;

using System.Globalization;
using MessagePack;

/// <summary>
/// What a map may hold. Anybody may write one, and a few kilobytes can describe more than a computer can draw or a match can
/// think through. The limits lie far above our own maps and what fits on the editor's board.
/// </summary>
public static partial class MapArchive
{
    private const int MaxCells = (2 * FarthestCell + 1) * (2 * FarthestCell + 1);
    private const int MaxEvents = 1000;

    /// <summary>Sides that are players, or computers in their place.</summary>
    public const int MaxSeats = 8;

    /// <summary>
    /// Our largest map has 42. A battle takes some milliseconds for each, and 60 KB. Roads end at elements, and each search
    /// for a way sorts the ends that it has reached: with 4,000 of them, a step of a match takes up to a second.
    /// </summary>
    private const int MaxElements = 1000;

    /// <summary>Our largest map has 138 with 4,300 cells; a hundred buildings that all reach each other have 9,900.</summary>
    private const int MaxRoads = 10_000,
        MaxRoadCells = 500_000;

    /// <summary>The battle draws ways as lines, which take 5 KB for each cell.</summary>
    private const int MaxWayCells = 50_000;

    /// <summary>
    /// In all records together; ours have 276. A few hundred bytes can hold two million, and take seconds to read.
    /// </summary>
    private const int MaxValues = 50_000;

    /// <summary>Where a damaged stop of a route lies.</summary>
    private static readonly Vector2Int Nowhere = new(int.MinValue, int.MinValue);

    /// <summary>
    /// Throws an <see cref="InvalidDataException"/> for rules that no editor writes. The record of a published map repeats
    /// those of its file, and its author sends both.
    /// </summary>
    public static void CheckRules(Json rules) =>
        Require(rules["playerList"].Count <= MaxSeats, "it has too many sides");

    private static void CheckEntry(string name, MessagePackReader reader, ref int valuesLeft)
    {
        switch (name)
        {
            case "b" or "i":
                CheckRows(reader, MaxCells, MaxCells * 16, coordinates: 2);
                break;
            case "r":
                CheckRows(reader, MaxRoads, MaxRoadCells * 2, coordinates: int.MaxValue);
                break;
            case "a" or "a1" or "a2" or "a3":
                CheckRows(reader, MaxCells, MaxCells * 8, coordinates: int.MaxValue);
                break;
            case "cwall":
                CheckRows(reader, maxRows: 1, MaxCells * 3, coordinates: 0);
                break;
            case "v":
                reader.ReadInt32();
                break;
            case "events":
                ReadObjects(reader, MaxEvents, ref valuesLeft);
                break;
            case "data":
                CheckRules(ReadObject(ref reader, ref valuesLeft));
                break;
            // Only in the editor's unsaved work.
            case "record":
                ReadObject(ref reader, ref valuesLeft);
                break;
        }
    }

    /// <param name="maxNumbers">in all rows together</param>
    /// <param name="coordinates">How many numbers at the start of a row are cell coordinates.</param>
    private static void CheckRows(MessagePackReader reader, int maxRows, int maxNumbers, int coordinates)
    {
        for (var left = ReadCount(ref reader, maxRows); left > 0; left--)
        {
            var length = ReadCount(ref reader, maxNumbers);
            maxNumbers -= length;
            for (var i = 0; i < length; i++)
            {
                var isOnBoard = reader.ReadInt32() is >= -FarthestCell and <= FarthestCell;
                Require(isOnBoard || i >= coordinates, "a cell lies outside the board");
            }
        }
    }

    private static Json[] ReadObjects(MessagePackReader reader, int max, ref int valuesLeft)
    {
        var records = new Json[ReadCount(ref reader, max)];
        for (var i = 0; i < records.Length; i++)
            records[i] = ReadObject(ref reader, ref valuesLeft);
        return records;
    }

    private static Json ReadObject(ref MessagePackReader reader, ref int valuesLeft)
    {
        var text = reader.ReadString() ?? "";
        valuesLeft -= Json.CountValues(text);
        Require(valuesLeft >= 0, "its records hold too many values");
        var isObject = Json.TryParse(text, out var record) && record.IsObject;
        Require(isObject, "a record is no JSON object");
        return record;
    }

    private static int ReadCount(ref MessagePackReader reader, int max)
    {
        var count = reader.ReadArrayHeader();
        Require(count <= max, "an entry holds too much");
        return count;
    }

    /// <summary>Checks the roads together, and the fixed routes of waves and patrols, which may go to and fro on them.</summary>
    private static void CheckWays(int[][] roads, Json[] elements)
    {
        var lengths = new Dictionary<(Vector2Int From, Vector2Int To), int>();
        foreach (var road in roads.Where(road => road.Length > 3))
        {
            var cells = road.Length / 2;
            var ends = (new Vector2Int(road[0], road[1]), new Vector2Int(road[2 * cells - 2], road[2 * cells - 1]));
            lengths[ends] = Math.Max(cells, lengths.GetValueOrDefault(ends));
        }

        var places = lengths.Keys.SelectMany(ends => new[] { ends.From, ends.To }).Distinct();
        Require(places.Count() <= MaxElements, "its roads end at too many places");
        // The shortest way between two places leaves none of them twice.
        var longestWay = lengths.GroupBy(road => road.Key.From, road => road.Value).Sum(leaving => leaving.Max());
        Require(longestWay <= MaxWayCells, "its roads are too long");

        var left = MaxWayCells;
        foreach (var stops in elements.SelectMany(RoutesOf))
        {
            for (var i = 1; i < stops.Length && left >= 0; i++)
                left -= lengths.GetValueOrDefault((stops[i - 1], stops[i]), 1);
            Require(left >= 0, "its routes are too long");
        }
    }

    private static IEnumerable<Vector2Int[]> RoutesOf(Json element)
    {
        var detail = element["detail"];
        return detail["allPositions"]
            .Append(detail["positions"])
            .Select(route => Array.ConvertAll(route.Text.Split('|', count: MaxWayCells + 2), ReadStop));
    }

    /// <summary>
    /// A match leaves out an element with a damaged route. Here an exception for each would take seconds: a small file can hold
    /// many thousands.
    /// </summary>
    private static Vector2Int ReadStop(string text) =>
        text.Split(',') is [var x, var y, ..]
        && int.TryParse(x, CultureInfo.InvariantCulture, out var column)
        && int.TryParse(y, CultureInfo.InvariantCulture, out var row)
            ? new(column, row)
            : Nowhere;
}
