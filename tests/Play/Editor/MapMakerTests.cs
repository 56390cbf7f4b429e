namespace Hexmarch.Tests;

using System.Numerics;
using Game.Spaces;
using Hexmarch.Engine;
using Kiv;
using static GameDriver;

/// <summary>The map maker opens the game's first map. From then on its maps lie in the test's folder.</summary>
public sealed class MapMakerTests
{
    private static MakeUISpace Maker => Scenes.Find<MakeUISpace>()!;
    private static MapDraft Draft => Maker.Draft;

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void AMissingNumberIsAnEmptyBoardThatIsPaintedSavedAndLoaded(string language)
    {
        using var game = Open(language);
        // The caption at the pointer stays in the window.
        game.MoveTo(new(1, 1));
        game.Run(0.1f);
        game.Screenshot("map-maker-official");
        game.RunUntil(() => game.Toasts.Count == 0, "the end of the toasts", seconds: 6);
        game.Click("MAKER_NEXT");
        game.Expect(Local("MAKER_MAP", 2));
        Assert.Empty(game.Toasts);
        Assert.Empty(Draft.Terrain.blockList);
        Assert.Empty(Draft.Elements.Records);

        for (var row = -4; row <= 4; row += 2)
            game.Drag(Pixel(-6, row), Pixel(6, row));
        game.Click("EDITOR_LAYER_ROADS");
        game.Click(Editing.NameOf("river"));
        game.Drag(Pixel(0, -3), Pixel(0, 3));
        game.Click(Editing.NameOf("road"));
        game.Drag(Pixel(-4, -2), Pixel(4, 2));
        Assert.Contains(Draft.Terrain.blockList, block => block is { key: "river", isLink: true });

        game.Click("EDITOR_LAYER_BUILDINGS");
        var camp = game.PlaceOf(Editing.NameOf("camp"), 0);
        game.MoveTo(camp);
        game.MoveTo(Pixel(-4, 2));
        Assert.False(Maker.DragElement.IsShow(), "passing over the palette began a drag");
        game.Drag(camp, Pixel(-4, -2));
        game.Drag(camp, Pixel(-3, -2));
        game.Drag(camp, Pixel(4, -2));
        game.Drag(Pixel(4, -2), Pixel(4, 2));
        game.Drag(camp, Pixel(-4, 3));
        game.Drag(Pixel(-4, 3), Pixel(10, 0));
        Assert.Equal(["-4,-2", "4,2", "-4,3"], Cells());
        game.Click("EDITOR_TOOL_CLEAR");
        game.Click(Pixel(-4, 3));
        Assert.Equal(["-4,-2", "4,2"], Cells());
        game.Click("EDITOR_LAYER_HEIGHT");
        game.Click(Pixel(4, -3));
        Assert.Equal(1, Draft.BlockAt(new(4, -3))!.height);

        game.Click("一键美化");
        game.Run(3);
        Assert.Contains(Draft.Terrain.blockList, block => block.item?.type == "Prop");
        game.Screenshot("map-maker");
        game.Click("MAKER_NEXT");
        game.Settle();
        game.Press(Key.Escape);
        game.Settle();
        game.Click("EDITOR_SAVE");
        game.ExpectToast("已保存");
        Assert.DoesNotContain("data", MapArchive.Read(FileOf(2)).Keys);

        var blocks = Draft.Terrain.blockList.Count;
        game.Click("MAKER_NEXT");
        game.Click("MAKER_PREVIOUS");
        game.ExpectToast("已加载");
        Assert.Equal(blocks, Draft.Terrain.blockList.Count);
        Assert.Equal(["-4,-2", "4,2"], Cells());
    }

    [Fact]
    public void AMapKeepsItsSidesAndRulesAndFailuresAreTold()
    {
        using var game = Open(English);
        game.Click("EDITOR_SAVE");
        var before = MapArchive.Read(Game.Global.OfficialMapWithId("1"));
        var after = MapArchive.Read(FileOf(1));
        Assert.Equal(PackedBytes.Read<string>(before["data"]), PackedBytes.Read<string>(after["data"]));
        Assert.Equal(PackedBytes.Read<string[]>(before["info"]), PackedBytes.Read<string[]>(after["info"]));

        File.WriteAllText(FileOf(2), "no archive");
        game.Click("MAKER_NEXT");
        game.ExpectToast("地图载入失败");
        Errors.Expect("the map 2 cannot be read");

        Directory.CreateDirectory(FileOf(3));
        game.Click("MAKER_NEXT");
        game.Drag(Pixel(0, 0), Pixel(3, 0));
        game.Click("EDITOR_SAVE");
        game.ExpectToast("保存失败");
        Errors.Expect("the map 3 cannot be written");
        game.Expect("EDITOR_UNSAVED");
    }

    [Fact]
    public void AMapThatIsOnlyTestedKeepsItsFile()
    {
        using var game = Open(English);
        var file = FileOf(2);
        File.Copy(Game.Global.OfficialMapWithId("2"), file);
        var before = File.ReadAllBytes(file);
        game.Click("MAKER_NEXT");
        game.ExpectToast("已加载");
        game.Click("EDITOR_TEST");
        game.WaitForScene("Single");
        Assert.Equal(before, File.ReadAllBytes(file));
    }

    private static GameDriver Open(string language)
    {
        var game = InScene("Make", language);
        Maker.mapFolder = Directory.CreateDirectory(game.Folder.At("maps")).FullName;
        return game;
    }

    private static string FileOf(int number) => Path.Combine(Maker.mapFolder, $"${number}");

    private static Vector2 Pixel(int x, int y) => Editing.Pixel(Maker, x, y);

    private static IEnumerable<string> Cells() => Draft.Elements.Records.Select(record => record.Value["offset"].Text);
}
