namespace Game.Spaces;

using System.Numerics;
using Game.Defines;
using Hexmarch;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>What the scenes share in which a board is edited: the camera's gestures, and from pixels to cells and back.</summary>
public abstract class BoardUISpace : GameUISpace, GameUiSpace
{
    public FreeCamera freeCamera = null!;
    public BuildGridTerrain Terrain = null!;

    /// <summary>Magnifies what a finger hides, on phones.</summary>
    public SmallCamera? SmallCamera;

    private float _brushHeight;

    public override void OnConnect() => Page.Send(CoreSystemMessage.GameConnect);

    public override void OnReconnect() => Page.Send(CoreSystemMessage.GameReconnect);

    public override void ScreenMove(float x, float y)
    {
        if (ScreenHandle.HoldsMap)
            freeCamera.Drag(PointerPosition, new(x, y));
        // WASD must not pan while the player types in a text field.
        else if (!InputField.IsAnyFocused)
            freeCamera.Step(x, y);
    }

    public override void ScreenBoundary(float x, float y) => freeCamera.Step(x, y);

    public override void ScreenSize(float size) => freeCamera.ChangeSize(size);

    public override void ScreenRound(float angle) => freeCamera.ChangeRound(angle);

    /// <summary>The ground at a pixel. A hill hides what lies behind it.</summary>
    public Vector3 GetRealPoint(Vector2 pixel)
    {
        var ray = freeCamera.Camera.ToRay(pixel);
        for (var level = BuildBlock.Highest; level > 0; level--)
        {
            if (ray.MeetsGround(level * Terrain.heightStep) is { } point && HeightAt(GetPoint(point)) >= level)
                return point;
        }
        return EngineTools.RayToPlane(ray.Origin, ray.Direction, Vector3.UnitY, Vector3.Zero);
    }

    public Vector2Int GetPoint(Vector2 pixel) => GetPoint(GetRealPoint(pixel));

    public Vector2Int GetPoint(Vector3 ground) =>
        Terrain.hex
            ? HexCube.FromPosition(ground).ToOffset()
            : new(
                (int)MathF.Round(ground.X, MidpointRounding.AwayFromZero),
                (int)MathF.Round(ground.Z, MidpointRounding.AwayFromZero)
            );

    /// <summary>The middle of a cell, on top of its block.</summary>
    public Vector3 FormatPosition(Vector2Int cell) =>
        Terrain.FormatPosition(MathTools.ToVector3(cell)) with
        {
            Y = HeightAt(cell) * Terrain.heightStep,
        };

    protected void BeginBrush() => _brushHeight = GetRealPoint(PointerPosition).Y;

    /// <summary>
    /// A brush stays on the level at which it began. Otherwise ground that rises would move under the resting pointer,
    /// and the next cell would rise as well.
    /// </summary>
    protected Vector2Int? BrushCell(Vector2 pixel) =>
        freeCamera.Camera.ToRay(pixel).MeetsGround(_brushHeight) is { } ground ? GetPoint(ground) : null;

    protected void LookAtLand(MapDraft draft)
    {
        // From this height the land fills the room between the palette and the details.
        const float HeightPerDepth = 1.8f,
            DepthPerWidth = 0.8f;
        var (middle, extent) = draft.LandBounds();
        var height = HeightPerDepth * Math.Max(extent.Z, DepthPerWidth * extent.X);
        freeCamera.SetHeight(Math.Max(height, freeCamera.SceneObject.Position.Y));
        freeCamera.SetPosition(middle);

        // The palette covers the left quarter of the window.
        const float MiddleBesidePalette = 0.56f;
        var window = freeCamera.Camera.PixelSize;
        if (GroundAt(MiddleBesidePalette) is { } beside && GroundAt(0.5f) is { } centre)
            freeCamera.SetPosition(middle + centre - beside);

        Vector3? GroundAt(float part) => freeCamera.Camera.ToRay(new(part * window.X, window.Y / 2)).MeetsGround(0);
    }

    /// <summary>
    /// Each bay and each bend of a river where the piece fits shows a translucent preview. A shipyard fits anywhere on the
    /// coast, and pictures all along it would hide the map.
    /// </summary>
    protected void ShowBerths(TipElement tips, MapDraft draft, DefineElement element)
    {
        if (!Sites.FacesWater(element))
            return;
        tips.StartShow(element.Key);
        foreach (var block in Terrain.blockList)
        {
            var cell = MathTools.ToVector2(block.offset);
            var isPlainCoast = block.basic && !block.IsCove();
            if (!isPlainCoast && draft.PlacementError(element, cell).Length == 0)
                tips.ShowItem(Brushes.TemplateOf(element)!, FormatPosition(cell), draft.DirectionAt(element, cell));
        }
    }

    private int HeightAt(Vector2Int cell) => Terrain.GetBlock(cell.X, cell.Y)?.height ?? 0;
}
