namespace Kiv;

using System.Numerics;
using Game;
using Game.Scripts.Panel;
using Hexmarch.Engine;

/// <summary>
/// The parts of the template "Battle/view", which every scene that shows a match includes, and the steps that all of these
/// scenes take with them.
/// </summary>
public class BattleView : Component
{
    /// <summary>Layers 0 to 4 are the near view; 3 is also in the table view, with 6 to 8; 6 and 10 are the minimap.</summary>
    public const uint NearLayers = 31,
        TableLayers = 456;
    public const int MapLayer = 6,
        MiniMapOnlyLayer = 10;

    /// <summary>World units of sea that the minimaps show around the land.</summary>
    private const float ShoreMargin = 1.5f;

    public Camera Camera = null!;
    public FreeCamera FreeCamera = null!;
    public ScreenHandle ScreenHandle = null!;
    public GridTerrain GridTerrain = null!;

    /// <summary>The parents of the elements, of the territories and of the plates.</summary>
    public SceneObject container = null!,
        AreaBody = null!,
        OverlayBody = null!;

    /// <summary>The minimap in the corner, and the large one on which machines are chosen.</summary>
    public MiniMap MiniMap = null!,
        MachineMap = null!;
    public SmallCamera SmallCamera = null!;
    public DragSelectNode dragSelectNode = null!;
    public DragSelect dragSelect = null!;
    public Drag2DSelect drag2DSelect = null!;
    public SkillShow skillShow = null!;

    public HudLayout Hud = HudLayout.Battle;

    /// <summary>The camera's pitch at the nearest and at the farthest zoom, in the near view and in the table view.</summary>
    public int defaultCameraMinAngle = 50,
        defaultCameraMaxAngle = 60,
        tableCameraMinAngle = 78,
        tableCameraMaxAngle = 78;

    private readonly TablePlates _tablePlates = new();
    private float? _usualMaxZoom;

    public bool IsTable { get; private set; }

    /// <summary>Gives the services their scene objects. Call it once <see cref="GameCorePlugin"/> has started them.</summary>
    public void BindServices()
    {
        ObjectService.single.SetContainer(container);
        AreaService.single.SetBody(AreaBody);
        OverlayService.single.SetCanvasAndCamera(OverlayBody, Camera);
        MiniMapService.single.SetMap(MiniMap);
        EngineService.single.RegisterSkillPlans();
    }

    /// <summary>Fits the camera's bounds and the minimaps to a map of so many cells, and opens its fog if it has any.</summary>
    public void FitMap(int x, int y)
    {
        var extent = Cells.Centre(new(x, y));
        FreeCamera.SetSize(new Vector2(extent.X, extent.Z));
        FreeCamera.Refresh();
        RefreshFog();
        LetCameraSeeAll();

        var (low, high) = GridTerrain.LandBounds;
        var shown = low == high ? MathTools.ToVector2(extent) : high - low + new Vector2(2 * ShoreMargin);
        MiniMap.Centre = MachineMap.Centre = (low + high) / 2;
        MiniMapService.single.InitSize(shown.X, shown.Y);
        MachineMap.OnInit(shown.X, shown.Y);
    }

    /// <summary>
    /// Where a battle's camera looks first: inland of the capital, as far as that stays in sight. A large minimap would cover it
    /// there, so then it is the capital itself.
    /// </summary>
    public Vector3 OpeningPoint(Vector3 capital)
    {
        // Where the capital may stand, as a part of the way from the middle of the screen to its edge.
        const float FarthestFromMiddle = 0.55f;
        if (MiniMap.scale > 1)
            return capital;
        var seen = FreeCamera.GetSeenCorners(FreeCamera.normal);
        var home = MathTools.ToVector2(capital);
        var inland = PointOfAll(seen);
        return MathTools.ToVector3(
            Vector2.Clamp(inland, home - seen.Ahead * FarthestFromMiddle, home - seen.Behind * FarthestFromMiddle)
        );
    }

    /// <summary>Whether a building at this place can be seen and clicked beside the HUD.</summary>
    public bool IsClearOfHud(Vector3 place)
    {
        const float Edge = 0.03f;
        var pixel = MathTools.ToUIVector2(Camera.ToScreen(place));
        var part = pixel / SystemInput.screenSize;
        var isOnScreen = part == Vector2.Clamp(part, new(Edge), new(1 - Edge));
        return isOnScreen && !Overlays.PointerOverUi(pixel);
    }

    /// <summary>Shows the whole land at once, in the part of the screen that the HUD leaves free.</summary>
    /// <param name="zoom">where the table view begins: small land is no nearer</param>
    public void ShowOverview(float zoom)
    {
        LetCameraSeeAll();
        zoom = Math.Max(zoom, ZoomThatShowsAll());
        FreeCamera.TurnBack();
        var seen = FreeCamera.GetSeenCorners(zoom, tableCameraMaxAngle);
        FreeCamera.ToPosition(MathTools.ToVector3(PointOfAll(seen)), zoom);
    }

    /// <summary>Switches between the near view and the table view: flat territories seen from above, without fog and shadows.</summary>
    public void ShowTable(bool isTable)
    {
        if (isTable == IsTable)
            return;
        IsTable = Global.MapShow = dragSelectNode.table = isTable;
        LetCameraSeeAll();
        Camera.Sees = isTable ? TableLayers : NearLayers;
        Camera.SeesShadows = !isTable;
        Camera.SceneObject.Get<DepthOfField>()?.IsEnabled = !isTable;
        FreeCamera.minAngle = isTable ? tableCameraMinAngle : defaultCameraMinAngle;
        FreeCamera.maxAngle = isTable ? tableCameraMaxAngle : defaultCameraMaxAngle;
        FreeCamera.Refresh();
        RefreshFog();
    }

    public void RefreshFog()
    {
        if (IsTable || Global.ViewShow)
            FreeCamera.CloseFogWar();
        else
            FreeCamera.OpenFogWar();
    }

    protected override void EachLateFrame()
    {
        if (IsTable)
            _tablePlates.Arrange();
        RoadService.single.FitLines(IsTable ? FreeCamera.process : 0);
    }

    /// <summary>The wheel leads as far out as the overview, also on the largest land.</summary>
    private void LetCameraSeeAll() => FreeCamera.max = Math.Max(_usualMaxZoom ??= FreeCamera.max, ZoomThatShowsAll());

    /// <summary>
    /// Where to look to have the land in the middle of the screen, and only as far beside it as the panels at the edges demand.
    /// </summary>
    /// <param name="seen">the corners of what the camera would see, from the point that it looks at</param>
    private Vector2 PointOfAll((Vector2 Behind, Vector2 Ahead) seen)
    {
        var (low, high) = GridTerrain.LandBounds;
        var half = LandAtZoomZero() / HeightThatShowsAll() / 2;
        var middle = Vector2.Clamp(new(0.5f), Hud.LandStart + half, Hud.LandEnd - half);
        return (low + high) / 2 - Vector2.Lerp(seen.Behind, seen.Ahead, middle);
    }

    private float ZoomThatShowsAll() => FreeCamera.ZoomOfHeight(FreeCamera.HeightOfZoom(0) * HeightThatShowsAll());

    /// <summary>In camera heights of zoom 0: what is seen grows with the height.</summary>
    private float HeightThatShowsAll()
    {
        var needed = LandAtZoomZero() / (Hud.LandEnd - Hud.LandStart);
        return Math.Max(needed.X, needed.Y);
    }

    /// <summary>The size of the land with its shore, as parts of the screen.</summary>
    private Vector2 LandAtZoomZero()
    {
        var (low, high) = GridTerrain.LandBounds;
        var (behind, ahead) = FreeCamera.GetSeenCorners(zoom: 0, tableCameraMaxAngle);
        return (high - low + new Vector2(2 * ShoreMargin)) / (ahead - behind);
    }

    protected override void WhenDestroyed()
    {
        Global.MapShow = false;
        SystemInput.level = 0;
    }
}
