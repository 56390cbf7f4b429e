namespace Kiv;

using global::Core;
using Game.Defines;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// What the brush and the eraser do to one cell. Each action has an "...Error" method that gives the reason
/// why it would do nothing there, which the cursor shows before the click.
/// </summary>
public static class Brushes
{
    public const string NothingToErase = "EDITOR_NOTHING_TO_ERASE",
        OffTheBoard = "EDITOR_OFF_THE_BOARD";

    /// <summary>How far a kind of ground spreads around the brush.</summary>
    private const int CategoryReach = 2;

    /// <summary>One of the members of a random element; any other element is itself.</summary>
    public static DefineElement? Draw(DefineElement element)
    {
        if (element.GetFeature("randomElement") is null)
            return element;
        var members = (element.GetFeature("elementList") ?? "").Split('|');
        var index = FixedMath.GetIndex(Random.Shared.Next(FixedMath.Rolls), members.Length);
        return GameCoreManager.single.GetElement(((Json)members[index]).Int);
    }

    public static SceneObject? TemplateOf(DefineElement? element) =>
        element is null ? null : EditorElements.Present?.GetElement(element.Id, "");

    /// <summary>1 for the piece that raises the ground, -1 for the one that lowers it.</summary>
    public static int HeightStepOf(DefineElement? element) => element?.Key == "down" ? -1 : 1;

    extension(MapDraft draft)
    {
        public string PaintError(Vector2Int cell) =>
            draft.Terrain.AllowBlock(MathTools.ToVector3(cell)) ? "" : OffTheBoard;

        /// <summary>Makes the cell inland, with a shore around it, and gives its surroundings this kind of ground.</summary>
        public void PaintLand(SceneObject template, Vector2Int cell)
        {
            if (draft.PaintError(cell).Length > 0)
                return;
            var terrain = draft.Terrain;
            var version = terrain.Version;
            var category = template.Get<TerrainMesh>()!.category;
            var isRecoloured = draft.SyncRingCategory(cell, category);
            draft.With(
                template,
                () =>
                {
                    terrain.AutoAddBlock(MathTools.ToVector3(cell));
                    if (draft.BlockAt(cell) is null)
                        terrain.AddSimpleBlock(MathTools.ToVector3(cell));
                }
            );

            var isLarger = terrain.Version != version;
            if (isLarger)
                terrain.RefreshBlock([MathTools.ToVector3(cell)], check: false);
            if (isLarger || isRecoloured)
                draft.MarkChanged();
        }

        /// <summary>True when a block changed.</summary>
        public bool SyncRingCategory(Vector2Int cell, string category)
        {
            if (category.Length == 0)
                return false;
            var isChanged = false;
            foreach (var block in HexCube.DistanceRange(cell, CategoryReach).Select(draft.BlockAt).OfType<BuildBlock>())
            {
                isChanged |= block.SetCategory(category);
                block.item?.SetCategory(category);
            }
            return isChanged;
        }

        /// <param name="step">1 raises, -1 lowers</param>
        public string HeightError(Vector2Int cell, int step) =>
            draft.BlockAt(cell) switch
            {
                null => Sites.NeedsLand,
                var block when block.IsWaterBlock() => "河流不可修改高度",
                var block when block.height + step < 0 => "已是最低高度",
                var block when block.height + step > BuildBlock.Highest => "已达最高高度",
                var block when !block.IsInland() => Sites.NeedsInland,
                _ => "",
            };

        /// <summary>A road on the cell goes: it would no longer meet its neighbours.</summary>
        public void ChangeHeight(Vector2Int cell, int step)
        {
            if (draft.HeightError(cell, step).Length > 0)
                return;
            draft.ClearRoadBlock(cell);
            if (draft.BlockAt(cell) is { type: BuildBlock.Type.Center } ground)
                ground.AddHeight(step);
            draft.RefreshAround(cell);
        }

        public string ScatterError(Vector2Int cell) =>
            draft.BlockAt(cell) switch
            {
                null => Sites.NeedsLand,
                { road: true } => "EDITOR_NOT_ON_ROAD",
                { item: not null } => Sites.Taken,
                { type: not BuildBlock.Type.Center } => Sites.NeedsInland,
                _ => "",
            };

        public void Scatter(DefineElement decoration, Vector2Int cell)
        {
            if (draft.ScatterError(cell).Length > 0 || TemplateOf(Draw(decoration)) is not { } template)
                return;
            draft.AddItem(template, cell);
            draft.MarkChanged();
        }

        /// <param name="layer">the palette whose things are erased</param>
        public string EraseError(string layer, Vector2Int cell) =>
            (layer, draft.BlockAt(cell)) switch
            {
                ("Landforms", not null) => draft.IsBuiltUpAround(cell) ? "EDITOR_LAND_IN_USE" : "",
                ("Roads", { road: true }) => "",
                ("Builds", { item.type: "Build" }) => "",
                ("Elements", { item.type: "Item" or "Area" }) => "",
                ("Decorations", { item.type: "Prop" }) => "",
                _ => NothingToErase,
            };

        public void Erase(string layer, Vector2Int cell)
        {
            if (draft.EraseError(layer, cell).Length > 0)
                return;
            if (layer == "Landforms")
            {
                draft.Terrain.RemoveBlock(MathTools.ToVector3(cell));
                draft.MarkChanged();
            }
            else if (layer == "Roads")
            {
                draft.ClearRoadBlock(cell);
                draft.RefreshAround(cell);
            }
            else if (draft.Walls.IsWall(cell))
            {
                draft.Walls.ClearWallAt(cell);
            }
            else
            {
                draft.TakeUp(cell);
                draft.Elements.RemoveElement(cell);
                draft.MarkChanged();
            }
        }

        /// <summary>Removes the cell's item and leaves its record. A river or a pier below it takes its plain look.</summary>
        public void TakeUp(Vector2Int cell)
        {
            draft.Terrain.RemoveItem(MathTools.ToVector3(cell));
            draft.Terrain.RefreshBlock(MathTools.ToVector3(cell));
        }

        /// <summary>Turns a road or river into ground of the same height and kind.</summary>
        public void ClearRoadBlock(Vector2Int cell)
        {
            if (draft.BlockAt(cell) is not { road: true })
                return;
            draft.Terrain.ClearRoadToEmpty(MathTools.ToVector3(cell));
            draft.Terrain.RefreshBlock([MathTools.ToVector3(cell)], check: false);
        }

        private bool IsBuiltUpAround(Vector2Int cell) =>
            HexCube.DistanceRange(cell, 1).Any(near => draft.BlockAt(near) is { road: true } or { item: not null });

        /// <summary>After a road or a height has changed: slopes may go, and gates with their roads.</summary>
        private void RefreshAround(Vector2Int cell)
        {
            draft.Terrain.RefreshBlock([MathTools.ToVector3(cell)], check: true);
            draft.Walls.ValidateGatesCreate();
            draft.MarkChanged();
        }
    }
}
