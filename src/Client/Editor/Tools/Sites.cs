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

        public bool IsMapEdge(Vector2Int cell)
        {
            var column = cell.X + draft.Terrain.x / 2;
            var row = cell.Y + draft.Terrain.y / 2;
            return column < 1 || column >= draft.Terrain.x - 1 || row < 1 || row >= draft.Terrain.y - 1;
        }

        private string NodeError(Vector2Int cell)
        {
            if (MapWalls.Around(cell).Any(near => draft.BlockAt(near) is null))
                return NeedsInland;
            return draft.CheckItem(cell) ? "" : "EDITOR_TOO_CLOSE";
        }

        private string PortError(BuildBlock block, Vector2Int cell)
        {
            if (!(block.IsCove() || block.IsPier()) || draft.IsMapEdge(cell))
                return NeedsCoast;
            return draft.CheckItem(cell) ? "" : "EDITOR_TOO_CLOSE";
        }
    }

    private static bool IsFreeBerth(BuildBlock block) =>
        block.IsBerth() && block is not { isLink: true, link.allowItem: false };
}
