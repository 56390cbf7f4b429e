namespace Hexmarch.Tests;

using System.Diagnostics;
using Kiv;

public sealed class MapFileTests : WithDraft
{
    private const string VictimVariable = "HEXMARCH_SAVING_VICTIM";

    private static Json Rules => Json.Object().With("statusShow", true);

    [Theory]
    [MemberData(nameof(GameMapsTests.Files), MemberType = typeof(GameMapsTests))]
    public void EachOfOurMapsOpensPassesTheChecksAndIsSavedAsItWas(string file)
    {
        var draft = EmptyDraft(121);
        var original = MapArchive.Read(Path.Combine(Machine.ContentFolder, file));
        var data = MapFile.Load(draft, original);

        Assert.False(draft.HasChanges);
        Assert.Null(new MapChecks(draft, "battle", data).Check());
        var saved = MapFile.Write(draft, data);
        foreach (var entry in (string[])["b", "i", "info", "cwall", "data"])
            Assert.True(saved[entry].AsSpan().SequenceEqual(original[entry]), $"entry {entry} differs");
        Assert.Equal(RoadEnds(original), RoadEnds(saved));

        static List<(Vector2Int, Vector2Int)> RoadEnds(SavedMap map) =>
            TerrainEntry.Read(map["r"]).ConvertAll(MapFile.EndsOf);
    }

    [Fact]
    public void AMapComesBackWithEverythingInTheOrderOfTheFormat()
    {
        BuildSmallMap();
        var saved = MapFile.Write(Draft, Rules);
        Assert.Equal(["b", "i", "r", "a", "a1", "a2", "a3", "v", "info", "cwall", "data", "events"], saved.Keys);

        var copy = EmptyDraft();
        var rules = MapFile.Load(copy, SavedMap.Read(saved.ToFile()));
        Assert.Equal(saved.ToFile(), MapFile.Write(copy, rules).ToFile());

        copy.Events.RemoveEvent(0);
        Assert.DoesNotContain("events", MapFile.Write(copy, rules).Keys);
        Assert.Equal("info", MapFile.Write(copy, data: null).Keys.Last());
    }

    [Fact]
    public void WallsAreTriplesOfColumnRowAndFlags()
    {
        var map = MapFile.Write(Draft, Rules);
        Assert.Equal([0x90], map["cwall"]);

        // A flipped gate, a wall in the sea, and a triple that is cut off.
        map["cwall"] = TerrainEntry.Write([
            [2, -1, 3, 14, 14, 0, 5],
        ]);
        MapFile.Load(Draft, map);

        Assert.Equal([0x91, 0x93, 0x02, 0xFF, 0x03], MapFile.Write(Draft, Rules)["cwall"]);
        Assert.True(At(2, -1).item is BuildWall { node: true });
        Assert.Equal(Element("straightGate").Id, Draft.Elements.GetElementInfo(new(2, -1))!["id"].Int);
    }

    [Fact]
    public void RecordsWithoutAnItemItemsWithoutARecordAndBrokenPathsAreDropped()
    {
        Place("house", 0, 0);
        var altar = Place("jt", 0, 4).With("allPositions", Json.List(["0,4|0,0", "nowhere"]));
        var map = MapFile.Write(Draft, Rules);
        var records = GameMaps.Things(map);
        records[0]["offset"] = "3,3";
        var outsideTheLand = records[0].Copy().With("offset", "13,13");
        var replaced = records[1].Copy().With("detail", Json.Object());
        map["info"] = PackedBytes.Write(
            Array.ConvertAll([replaced, .. records, outsideTheLand, Json.Object()], record => record.ToString())
        );

        MapFile.Load(Draft, map);

        Assert.Null(At(0, 0).item);
        var (cell, kept) = Assert.Single(Draft.Elements.Records);
        Assert.Equal(new(0, 4), cell);
        Assert.Equal([altar["allPositions"][0].Text, ""], MapElements.PathsOf(kept));
        Assert.True(Draft.HasChanges);
    }

    [Fact]
    public void TwoThousandMutatedArchivesEachLoadOrAreRefusedWithinBounds()
    {
        const long MostBytes = 48 << 20;
        using var folder = new DataFolder();
        var file = folder.At("map");
        BuildSmallMap();
        var original = MapFile.Write(Draft, Rules);
        var random = new Random(38);
        var draft = EmptyDraft();
        var loaded = 0;
        var slowest = TimeSpan.Zero;
        var largest = 0L;

        for (var round = 0; round < 2000; round++)
        {
            File.WriteAllBytes(file, MapMutations.Mutate(original, random));
            var allocated = GC.GetAllocatedBytesForCurrentThread();
            var watch = Stopwatch.StartNew();
            if (TryLoad(draft, file))
            {
                loaded++;
                // What was let in can be checked and saved again.
                new MapChecks(draft, "battle", Rules).Check();
                MapFile.Write(draft, Rules);
            }
            slowest = TimeSpan.FromTicks(Math.Max(slowest.Ticks, watch.Elapsed.Ticks));
            largest = Math.Max(largest, GC.GetAllocatedBytesForCurrentThread() - allocated);
            Engine.Stage.Step(0);
        }

        TestContext.Current.TestOutputHelper?.WriteLine($"{loaded} loaded, slowest {slowest}, most bytes {largest}");
        Assert.InRange(loaded, 200, 1800);
        Assert.InRange(largest, 1, MostBytes);
    }

    [Theory]
    [InlineData("an entry that claims to be huge")]
    [InlineData("an entry that really is")]
    [InlineData("a block beyond the board")]
    [InlineData("a building as a block")]
    [InlineData("an event that is no object")]
    [InlineData("lists within lists")]
    [InlineData("objects within objects")]
    [InlineData("a flood of events")]
    [InlineData("a flood of buildings")]
    [InlineData("a territory beyond the board")]
    public void AHostileMapIsRefusedAndLeavesTheDraftAlone(string trick)
    {
        using var folder = new DataFolder();
        BuildSmallMap();
        var before = MapFile.Write(Draft, Rules);
        var map = new SavedMap(before);
        var blocks = TerrainEntry.Read(map["b"]);
        if (trick == "a block beyond the board")
            blocks[0][0] = 500;
        if (trick == "a building as a block")
            blocks[0][4] = Element("camp").Id;
        map["b"] = TerrainEntry.Write(blocks);
        if (trick == "an entry that claims to be huge")
            map["info"] = [0xC9, 0, 0, 0, 6, 0x63, 0xD2, 0x7F, 0xFF, 0xFF, 0xFF, 0];
        if (trick == "an entry that really is")
            map["data"] = PackedBytes.Write(new string(' ', 20 << 20) + "{}");
        if (trick == "an event that is no object")
            map["events"] = PackedBytes.Write<string[]>(["[1]"]);
        if (trick == "lists within lists")
            map["r"] = PackedBytes.Pack([.. Enumerable.Repeat((byte)0x91, 1 << 20), 0]);
        if (trick == "objects within objects")
            map["data"] = PackedBytes.Write(string.Concat(Enumerable.Repeat("{\"a\":", 200_000)));
        if (trick == "a flood of events")
            map["events"] = PackedBytes.Write(Enumerable.Repeat("{}", 100_000).ToArray());
        if (trick == "a flood of buildings")
            map["info"] = PackedBytes.Write(Enumerable.Repeat("{\"offset\":\"0,0\"}", 3000).ToArray());
        if (trick == "a territory beyond the board")
        {
            map["a1"] = PackedBytes.Write<int[][]>([
                [0, 0, 2000, 2000],
            ]);
        }

        File.WriteAllBytes(folder.At("map"), map.ToFile());

        Assert.False(TryLoad(Draft, folder.At("map")));
        Assert.Equal(before.ToFile(), MapFile.Write(Draft, Rules).ToFile());
    }

    [LongFact]
    public void AnEditorThatIsKilledWhileItSavesLeavesAWholeMap()
    {
        using var folder = new DataFolder();
        var file = folder.At("map");
        var interrupted = 0;
        for (var round = 0; round < 20; round++)
        {
            var start = new ProcessStartInfo(Environment.ProcessPath!, $"-noColor -method *{nameof(SaveUntilKilled)}")
            {
                RedirectStandardOutput = true,
                Environment = { [VictimVariable] = file, ["TMPDIR"] = folder.Path },
            };
            using var editor = Process.Start(start)!;
            while (editor.StandardOutput.ReadLine() is not (null or "saved")) { }
            SpinWait.SpinUntil(() => File.Exists(file + ".new"), TimeSpan.FromSeconds(10));
            editor.Kill();
            editor.WaitForExit();

            interrupted += File.Exists(file + ".new") ? 1 : 0;
            var data = MapFile.Load(Draft, MapArchive.Read(file));
            Assert.Null(new MapChecks(Draft, "battle", data).Check());
        }
        Assert.True(interrupted > 0, "no kill fell into a save");
    }

    [Fact]
    public void SaveUntilKilled()
    {
        var file = Environment.GetEnvironmentVariable(VictimVariable);
        Assert.SkipWhen(file is null, "runs as the editor that is killed");
        BuildSmallMap();
        using var console = new StreamWriter(Console.OpenStandardOutput()) { AutoFlush = true };
        // A save that changes nothing does not touch the disk.
        for (var version = 0; ; version++)
        {
            MapFile.Save(Draft, Rules.With("version", version), file);
            console.WriteLine("saved");
        }
    }

    private static bool TryLoad(MapDraft draft, string file)
    {
        try
        {
            MapFile.Load(draft, MapArchive.Read(file));
            return true;
        }
        catch (InvalidDataException refusal)
        {
            Assert.NotEmpty(refusal.Message);
            return false;
        }
    }
}
