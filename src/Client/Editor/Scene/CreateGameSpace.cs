namespace Game.Spaces;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>The world side of the editor's scene: its services, its camera and its board.</summary>
public class CreateGameSpace : BaseGameSpace
{
    public Camera Camera = null!;
    public FreeCamera FreeCamera = null!;
    public BuildGridTerrain BuildTerrain = null!;

    /// <summary>The board in cells, and how many more the camera may look at.</summary>
    public Vector2Int size,
        offset;

    /// <summary>The inactive parent of the elements' templates, and the canvas of the plates.</summary>
    public SceneObject body = null!,
        OverlayBody = null!;

    /// <summary>Runs round the board.</summary>
    public Ribbon border = null!;

    private bool init;

    /// <summary>Makes the empty board.</summary>
    public MapDraft Render()
    {
        var extent = Cells.Centre(size + offset);
        FreeCamera.SetSize(new Vector2(extent.X, extent.Z));
        FreeCamera.Refresh();
        var corner = Cells.Centre(size) / 2;
        border.SetPoints(corner, corner with { X = -corner.X }, -corner, corner with { Z = -corner.Z });

        BuildTerrain.data = Palette.Catalogue;
        BuildTerrain.SetSize(size);
        BuildTerrain.SetEmpty(CreateService.single.GetElement("grass", ""));
        BuildTerrain.Init();
        var draft = new MapDraft(BuildTerrain);
        TerrainHeight.Provider = draft.CellY;
        return draft;
    }

    protected override void OnInit()
    {
        init = true;
        RegisterPlugin(new CreatePlugin());
        CreateService.single.body = body;
        OverlayService.single.SetCanvasAndCamera(OverlayBody, Camera);
    }

    protected override void OnLateUpdate()
    {
        if (init)
            FreeCamera.OnUpdate();
    }

    protected override void WhenDestroyed()
    {
        if (TerrainHeight.Provider?.Target is MapDraft draft && draft.Terrain == BuildTerrain)
            TerrainHeight.Provider = null;
        base.WhenDestroyed();
    }
}
