namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// Paints a new board stroke by stroke, as the editor does. For scripts that make maps with the <see cref="Palette"/>.
/// </summary>
public sealed class BoardPainter
{
    public BoardPainter(int columns, int rows)
    {
        Board = new SceneObject("board").Add<BuildGridTerrain>();
        Board.hex = true;
        Board.data = Palette.Catalogue;
        Board.SetSize(new(columns, rows));
        Board.SetEmpty(Element("Landforms-grass"));
        Board.Init();
    }

    public BuildGridTerrain Board { get; }

    public BuildBlock At(Vector2Int cell) =>
        Board.GetBlock(cell.X, cell.Y) ?? throw new InvalidOperationException($"the board has no block at {cell}");

    /// <summary>
    /// A stroke. Cells keep their height and kind of ground, and a river keeps its course below a bridge.
    /// </summary>
    public void Lay(string element, IReadOnlyCollection<Vector2Int> cells)
    {
        Board.SetAddAssets(Element(element));
        foreach (var cell in cells)
        {
            var before = Board.GetBlock(cell.X, cell.Y);
            if (before is { key: "river" })
                continue;
            Board.AddSimpleBlock(MathTools.ToVector3(cell));
            if (before is null)
                continue;
            At(cell).SetHeight(before.height);
            At(cell).SetCategory(before.category);
        }
        Board.SetAddAssets(null);
        Refresh(cells);
    }

    public void Put(string element, Vector2Int cell, int yaw = 0)
    {
        Board.SetAddAssets(Element(element));
        Board.AddItem(MathTools.ToVector3(cell));
        At(cell).item?.SetAngle(yaw);
        Board.SetAddAssets(null);
    }

    /// <summary>After cells were changed by hand: slopes, then shapes.</summary>
    public void Refresh(IEnumerable<Vector2Int> cells) =>
        Board.RefreshBlock([.. cells.Select(MathTools.ToVector3)], check: true);

    private static SceneObject Element(string key) =>
        EditorElements.Present!.GetElement(key, "")
        ?? throw new InvalidOperationException($"there is no element \"{key}\"");
}
