namespace Kiv;

using Game.Defines;
using Hexmarch;

/// <summary>
/// Rivers and harbours open to the sea on one side. What else is sea around them becomes land: their banks.
/// </summary>
public static class Shores
{
    private const int Sides = 6;

    extension(MapDraft draft)
    {
        public bool IsSea(Vector2Int cell) => draft.BlockAt(cell) is null;

        /// <summary>
        /// The side on which a harbour on this cell would see the sea, with land behind it and most sea ahead. Null off the
        /// coast.
        /// </summary>
        public HexDirectionRow? SeaSideOf(Vector2Int cell)
        {
            var open = Enumerable.Range(0, Sides).Where(side => IsOpen(side) && !IsOpen(side + 3)).ToList();
            return open.Count == 0 ? null : MapWalls.WallDirs[open.MaxBy(side => Count(side + 1) + Count(side + 5))];

            int Count(int side) => IsOpen(side) ? 1 : 0;
            bool IsOpen(int side) => draft.IsSea(HexCube.GetPoint(cell, MapWalls.WallDirs[side % Sides]));
        }

        /// <summary>The banks of cells that keep some sea ahead.</summary>
        public List<Vector2Int> BanksOf(IEnumerable<Vector2Int> cells, params Vector2Int[] ahead) =>
            [.. cells.SelectMany(MapWalls.Around).Distinct().Where(cell => draft.IsSea(cell)).Except(ahead)];

        /// <summary>On the board, and closing no other harbour or river.</summary>
        public bool CanFillUp(List<Vector2Int> banks, IReadOnlyCollection<Vector2Int> owners) =>
            banks.TrueForAll(bank =>
                draft.PaintError(bank).Length == 0
                && !MapWalls
                    .Around(bank)
                    .Except(owners)
                    .Any(near => draft.BlockAt(near) is { } block && LooksOut(block))
            );

        /// <summary>Turns sea into ground like that of a cell.</summary>
        public void FillUp(List<Vector2Int> banks, Vector2Int like)
        {
            if (banks.Count == 0)
                return;
            var grass = Brushes.TemplateOf(GameCoreManager.single.GetElement("Landforms-grass"))!;
            var category = draft.BlockAt(like)!.category;
            draft.With(grass, () => banks.ForEach(bank => draft.Terrain.AddSimpleBlock(MathTools.ToVector3(bank))));
            banks.ForEach(bank => draft.BlockAt(bank)?.SetCategory(category));
            draft.Terrain.RefreshBlock([.. banks.Append(like).Select(MathTools.ToVector3)], check: true);
        }
    }

    private static bool LooksOut(BuildBlock block) =>
        block.isSpecial
        || (
            block.item is { } item
            && GameCoreManager.single.GetElement(item.elementId) is { } element
            && Sites.FacesWater(element)
        );
}
