namespace Hexmarch.Tests;

public class MapArchiveTests
{
    /// <summary>
    /// A file of a few kilobytes may describe more than a computer can draw or a match can think through.
    /// </summary>
    /// <param name="allowed">more than the editor's board has room for, or than anybody would draw</param>
    [Theory]
    [InlineData("stops of a wave's route", 4_000, 6_000)]
    [InlineData("stops of a patrol's route", 4_000, 6_000)]
    [InlineData("routes", 1_000, 20_000)]
    [InlineData("stops without a road", 40_000, 60_000)]
    [InlineData("damaged stops", 40_000, 60_000)]
    [InlineData("values of a building", 45_000, 55_000)]
    [InlineData("values of a building and of the rules", 20_000, 30_000)]
    [InlineData("roads from one place", 900, 1_100)]
    [InlineData("roads in a row", 900, 1_100)]
    [InlineData("cells of a road", 40_000, 60_000)]
    [InlineData("cells of a territory", 100_000, 140_000)]
    [InlineData("sides", 8, 9)]
    [InlineData("entries of a megabyte", 3, 5)]
    public void AMapHoldsNoMoreThanAGameCanPlay(string what, int allowed, int excessive)
    {
        MapArchive.Read(MapWith(what, allowed).ToFile());
        Assert.Throws<InvalidDataException>(() => MapArchive.Read(MapWith(what, excessive).ToFile()));
    }

    /// <summary>Two buildings, the road between them, and so many of something else.</summary>
    private static SavedMap MapWith(string what, int count)
    {
        const string there = "0,0|10,0";
        int[] Road(Func<int, int> column) => [.. Enumerable.Range(0, 11).SelectMany(i => new[] { column(i), 0 }), 0];
        var board = Enumerable.Range(0, 128 * 128).Select(i => (X: i / 128 - 64, Y: i % 128 - 64)).ToList();
        var roads = new List<int[]> { Road(i => i), Road(i => 10 - i) };
        var territory = new int[2];
        var detail = Json.Object();
        var rules = Json.Object();
        var sides = 2;
        var entries = 0;
        switch (what)
        {
            case "stops of a wave's route":
                detail["allPositions"] = Json.List([Repeated(there, count / 2)]);
                break;
            case "stops of a patrol's route":
                detail["positions"] = Repeated(there, count / 2);
                break;
            case "routes":
                detail["allPositions"] = Json.List(Enumerable.Repeat((Json)there, count));
                break;
            case "stops without a road":
                detail["positions"] = Repeated("5,5|6,6", count / 2);
                break;
            case "damaged stops":
                detail["positions"] = Repeated("a|5", count / 2);
                break;
            case "values of a building":
                detail["notes"] = Json.List(Enumerable.Repeat((Json)0, count));
                break;
            case "values of a building and of the rules":
                detail["notes"] = rules["notes"] = Json.List(Enumerable.Repeat((Json)0, count));
                break;
            case "roads from one place":
                roads.AddRange(board.Take(count).Select(cell => new[] { 0, 0, cell.X, cell.Y, 0 }));
                break;
            case "roads in a row":
                roads.AddRange(
                    board.Take(count).Zip(board.Skip(1), (from, to) => new[] { from.X, from.Y, to.X, to.Y, 0 })
                );
                break;
            case "cells of a road":
                roads.Add([.. new int[2 * count], 5, 5, 0]);
                break;
            case "cells of a territory":
                territory = new int[count];
                break;
            case "sides":
                sides = count;
                break;
            case "entries of a megabyte":
                entries = count;
                break;
        }

        string[] elements =
        [
            $$"""{"id":106,"offset":"0,0","detail":{{detail}}}""",
            """{"id":106,"offset":"10,0","detail":{}}""",
        ];
        return new(
            Enumerable.Range(0, entries).Select(i => KeyValuePair.Create($"{i}", PackedBytes.Pack(new byte[1 << 20])))
        )
        {
            ["r"] = PackedBytes.Write(roads.ToArray()),
            ["a1"] = PackedBytes.Write(new[] { territory }),
            ["info"] = PackedBytes.Write(elements),
            ["data"] = PackedBytes.Write(
                rules.With("playerList", Json.List(Enumerable.Repeat(Json.Object(), sides))).ToString()
            ),
        };
    }

    private static string Repeated(string route, int times) => string.Join('|', Enumerable.Repeat(route, times));
}
