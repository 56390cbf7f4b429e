namespace Hexmarch.Tests;

using Game.Defines;
using Kiv;

/// <summary>A map as its maker sees it: what the editable board builds of the game's own pieces.</summary>
public class IslandScene : TestScene
{
    private IslandMap _map = null!;

    protected override void Build()
    {
        ContentFiles.Use();
        if (GameCoreManager.single.GetElementList().Count == 0) GameCoreManager.single.OnInit();
        Resources.AddFolder(Machine.ContentFolder);
        EditorElements.Present = new Palette();
        _map = new();
        Templates.Find("Terrain/sea")!.Clone(_map.Terrain.SceneObject);
        SmallMap.Eye(new(0, 9, -9.5f), 45).IsMain = true;
    }

    [Fact]
    public void TheIslandLooksAsItWasBuilt()
    {
        Open(1600, 900);
        Run(0.3f);
        Screenshot("built");
        var eye = Camera.Main!.SceneObject;
        eye.LocalPosition = new(5.5f, 3.2f, -3.5f);
        Run(0.1f);
        Screenshot("coast");
    }
}
