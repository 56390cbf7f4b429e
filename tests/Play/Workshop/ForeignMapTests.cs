namespace Hexmarch.Tests;

using System.Diagnostics;
using Game.Managers;
using Game.Spaces;
using Hexmarch.Engine;
using Kiv;
using static Editing;

/// <summary>Whatever another player has published, the battle's scene starts a match on it or refuses it with a sentence.</summary>
public sealed class ForeignMapTests
{
    private const string Refusal = "地图载入失败";

    /// <summary>What one visit of the scene may allocate.</summary>
    private const long MostBytes = 256 << 20;

    [Fact]
    public void MutatedArchivesEachStartAMatchOrAreRefused() => PlayMutations(count: 30);

    [LongFact]
    public void TwoThousandMutatedArchivesEachStartAMatchOrAreRefused() => PlayMutations(count: 2000);

    private static void PlayMutations(int count)
    {
        using var game = Open();
        var original = MakeMap(game);
        var file = Game.Global.CustomMapWithId("7001", "1");
        var random = new Random(38);
        var started = 0;
        var slowest = TimeSpan.Zero;
        var largest = 0L;
        Errors.Allow("the match could not be loaded");
        Errors.Allow("left out");
        Errors.Allow("has the same centre");

        for (var round = 0; round < count; round++)
        {
            var mutated = MapMutations.Mutate(original, random);
            SafeFile.Write(file, mutated);
            GameSingleManager.single.SelectCustomMap(RecordOf(mutated, original));
            var allocated = GC.GetTotalAllocatedBytes();
            var watch = Stopwatch.StartNew();
            started += TryPlay(game) ? 1 : 0;
            slowest = TimeSpan.FromTicks(Math.Max(slowest.Ticks, watch.Elapsed.Ticks));
            largest = Math.Max(largest, GC.GetTotalAllocatedBytes() - allocated);
            Errors.ExpectNone();
        }

        TestContext.Current.TestOutputHelper?.WriteLine($"{started} started, slowest {slowest}, most bytes {largest}");
        Assert.InRange(started, count / 5, count * 4 / 5);
        Assert.InRange(largest, 1, MostBytes);
    }

    /// <summary>Two capitals, a house, a bridge, a gate, a hazard and an event at the first second.</summary>
    private static SavedMap MakeMap(GameDriver game)
    {
        game.PaintIsland();
        game.Take("ROADS", "river");
        game.Stroke((-3, -4), (-3, 4));
        game.PlaceCapitals();
        game.Place("house", 6, -3);
        game.DrawRoad((-6, -3), (6, 3));
        game.Stroke((6, 3), (6, -3));
        game.Take("DECORATIONS", "wall");
        game.Stroke((0, -3), (0, 3));
        game.Click("EDITOR_LAYER_ELEMENTS");
        game.Place("flamesThing", 6, 0);
        game.ClickCell(-6, -3);
        game.Click("EVENT_LIST_OF_BUILDING");
        game.Click("EVENT_ADD");
        game.Click("EVENT_TYPE_ATTR_CHANGE");
        game.Click("BTN_CONFIRM");
        game.Click("close-btn");
        game.Click("检查");
        game.ExpectToast("检查通过，自动保存");
        return MapArchive.Read(StoredFile);
    }

    /// <summary>The author sends the rules with the map's record, so they are as foreign as the file.</summary>
    private static Json RecordOf(byte[] file, SavedMap original)
    {
        byte[] rules;
        try
        {
            rules = TerrainEntry.Of(MapArchive.Read(file), "data");
        }
        catch (InvalidDataException)
        {
            rules = original["data"];
        }
        return Json.Object()
            .With("id", 7)
            .With("map_no", "7001")
            .With("type", "battle")
            .With("classes", "stage")
            .With("version_time", 1)
            .With("data", Json.Parse(PackedBytes.Read<string>(rules)));
    }

    private static bool TryPlay(GameDriver game)
    {
        var before = Scenes.Find<CoreGameSpace>();
        game.Common.ReadyJump();
        if (game.Scene == "Single")
            game.Page.Trigger(SystemEvent.ReplaceScene);
        else
            game.Page.Trigger(SystemEvent.JumpScene, "Single");
        game.PlayUntil(
            () => Scenes.Find<CoreGameSpace>() is { } space && space != before && !History.wait,
            "the battle's scene"
        );
        game.PlayUntil(() => Game.Global.gameTime > 1500 || game.IsOver || game.Shows(Refusal), "a match or a refusal");
        return !game.Shows(Refusal);
    }
}
