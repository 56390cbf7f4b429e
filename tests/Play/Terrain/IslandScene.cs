namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Kiv;

/// <summary>A map as its maker sees it: what the editable board builds of the game's own pieces.</summary>
public class IslandScene : TestScene
{
    private IslandMap _map = null!;

    protected override void Build()
    {
        Palette.Use();
        _map = new();
        Templates.Find("Terrain/sea")!.Clone(_map.Terrain.SceneObject);
        SmallMap.Eye(new(0, 9, -9.5f), 45).IsMain = true;
    }

    [Fact]
    public void TheSeaBeginsWhereTheLandEnds()
    {
        Open(1600, 900);
        Vector2Int meadow = new(0, -6);
        Vector2Int river = new(2, -3);
        Vector2Int bay = new(6, -2);
        var seen = Screenshot("built");
        Assert.True(IsGreen(seen.At(PointOf(meadow))), "the meadow is green");
        Assert.True(IsBlue(seen.At(PointOf(river))), "the river is blue");
        Assert.True(IsBlue(seen.At(PointOf(bay))), "the bay is blue");

        _map.Terrain.SetAddAssets(EditorElements.Present!.GetElement("Landforms-grass", ""));
        _map.Terrain.AddBlock(MathTools.ToVector3(bay));
        Frames(2);
        Assert.True(IsGreen(Screenshot("islet").At(PointOf(bay))), "the new islet is green");
    }

    private static System.Numerics.Vector2 PointOf(Vector2Int cell)
    {
        var on = Camera.Main!.ToScreen(HexCube.FromOffset(cell).ToPosition());
        return new(on.X, on.Y);
    }

    private static bool IsGreen(Colour colour) => colour.G > colour.B * 1.4f && colour.G > colour.R;

    private static bool IsBlue(Colour colour) => colour.B > colour.R * 1.3f;
}
