namespace Kiv;

using Game.Defines;
using Hexmarch;

/// <summary>Where buildings, elements and decorations may stand.</summary>
public static class Sites
{
    /// <summary>The values of a building's feature "buildType".</summary>
    public const string Port = "port",
        Wharf = "wharf";

    public const string NeedsCoast = "该建筑需放置在海岸指定位置，请检查",
        NeedsRiver = "该建筑需放置在河道指定位置，请检查",
        NeedsLand = "EDITOR_NEEDS_LAND",
        NeedsInland = "EDITOR_NEEDS_INLAND",
        Taken = "EDITOR_CELL_TAKEN";

    /// <summary>Nodes are where roads end: all buildings, and elements that say so.</summary>
    public static bool IsNode(DefineElement element) =>
        element.Type == "Builds" || element.GetFeature("space") == "node";

    /// <summary>The element's direction is set by the water next to it.</summary>
    public static bool FacesWater(DefineElement element) => element.GetFeature("buildType") is Port or Wharf;

    extension(MapDraft draft)
    {
        /// <summary>Why the element cannot stand on the cell; empty when it can.</summary>
        public string PlacementError(DefineElement element, Vector2Int cell)
        {
            if (draft.BlockAt(cell) is not { } block)
                return NeedsLand;
            if (block.item is not null)
                return Taken;
            return (element.Type, element.GetFeature("buildType"), element.GetFeature("space")) switch
            {
                ("Builds", Port, _) => draft.PortError(block, cell),
                ("Builds", Wharf, _) => IsFreeBerth(block) ? draft.NodeError(cell) : NeedsRiver,
                ("Builds", _, _) when block.key == TerrainKeys.River => "EDITOR_NOT_IN_RIVER",
                (not "Builds", _, "river" or "sea") => "",
                _ when !block.IsInland() => NeedsInland,
                _ when IsNode(element) => draft.NodeError(cell),
                ("Decorations", _, _) when block.road => "EDITOR_NOT_ON_ROAD",
                _ => "",
            };
        }

        /// <summary>A node needs land all around it, and no other node within two cells.</summary>
        public bool CheckNode(Vector2Int cell) => draft.NodeError(cell).Length == 0;

        /// <summary>No node stands within two cells.</summary>
        public bool CheckItem(Vector2Int cell) =>
            !HexCube.DistanceRange(cell, 2).Any(near => near != cell && draft.ItemAt(near) is { node: true });

        /// <summary>
        /// The cell from which a road has to come to a shipyard or a wharf: it leads straight to the water. Null for
        /// anything else.
        /// </summary>
        public Vector2Int? LandingOf(Vector2Int cell)
        {
            var building = draft.ItemAt(cell) is { } item ? GameCoreManager.single.GetElement(item.elementId) : null;
            var sides = Enumerable.Range(0, MapWalls.WallDirs.Length);
            int[] water = building?.GetFeature("buildType") switch
            {
                Port => [.. sides.Where(side => Beside(side) is null)],
                Wharf => [.. sides.Where(side => Beside(side)?.key == TerrainKeys.River)],
                _ => [],
            };
            // The two arms of a river's bend have one side between them.
            return water switch
            {
                [var sea] => Cell(sea + 3),
                [var first, var second] when second - first == 2 => Cell(first + 4),
                [var first, var second] when second - first == 4 => Cell(second + 4),
                _ => null,
            };

            BuildBlock? Beside(int side) => draft.BlockAt(Cell(side));
            Vector2Int Cell(int side) => HexCube.GetPoint(cell, MapWalls.WallDirs[side % 6]);
        }

        public bool IsMapEdge(Vector2Int cell)
        {
            var column = cell.X + draft.Terrain.x / 2;
            var row = cell.Y + draft.Terrain.y / 2;
            return column < 1 || column >= draft.Terrain.x - 1 || row < 1 || row >= draft.Terrain.y - 1;
        }

        /// <summary>The sea beside a new shipyard becomes land, but for the side to which it looks.</summary>
        public void OpenHarbour(DefineElement element, Vector2Int cell)
        {
            if (element.GetFeature("buildType") == Port && draft.SeaSideOf(cell) is { } side)
                draft.FillUp(draft.BanksOf([cell], HexCube.GetPoint(cell, side)), cell);
        }

        /// <summary>How a piece that faces the water stands on the cell, see <see cref="BuildItem.SetDirection"/>.</summary>
        public HexDirectionRow DirectionAt(DefineElement element, Vector2Int cell) =>
            element.GetFeature("buildType") == Port && draft.SeaSideOf(cell) is { } side
                ? BuildBlock.DirectionOfCove(side)
                : draft.BlockAt(cell)!.GetDirection();

        private bool CanOpenHarbour(BuildBlock block, Vector2Int cell) =>
            block.basic
            && draft.SeaSideOf(cell) is { } side
            && draft.CanFillUp(draft.BanksOf([cell], HexCube.GetPoint(cell, side)), [cell]);

        private string NodeError(Vector2Int cell)
        {
            if (MapWalls.Around(cell).Any(near => draft.BlockAt(near) is null))
                return NeedsInland;
            return draft.CheckItem(cell) ? "" : "EDITOR_TOO_CLOSE";
        }

        private string PortError(BuildBlock block, Vector2Int cell)
        {
            if (draft.IsMapEdge(cell) || !(block.IsPier() || draft.CanOpenHarbour(block, cell)))
                return NeedsCoast;
            return draft.CheckItem(cell) ? "" : "EDITOR_TOO_CLOSE";
        }
    }

    private static bool IsFreeBerth(BuildBlock block) =>
        block.IsBerth() && block is not { isLink: true, link.allowItem: false };
}
