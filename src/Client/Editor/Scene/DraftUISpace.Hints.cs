namespace Game.Spaces;

using Hexmarch;
using Kiv;

// The cell under the pointer shows what a click will do there, or why it will do nothing. The hints use the same
// checks as the tools.
public abstract partial class DraftUISpace
{
    private void ShowHint()
    {
        var isOnMap = _isDragging || (SystemInput.rUI == RUITypte.All && !ScreenHandle.drag);
        var cell = PointerCell;
        if (isOnMap && HintAt(cell) is { } hint)
            cursor.Show(FormatPosition(cell), Project.Debug ? hint with { Cell = cell } : hint);
        else
            cursor.Hide();
    }

    protected virtual CellHint? HintAt(Vector2Int cell) =>
        _handle switch
        {
            Handle.Select => SelectHint(cell),
            Handle.Clear => Hint("EDITOR_DO_ERASE", Draft.EraseError(_type.ToString(), cell)),
            Handle.Link when _element is not null => LinkHint(cell),
            Handle.Brush when _element is not null => BrushHint(cell),
            _ => null,
        };

    private CellHint? SelectHint(Vector2Int cell)
    {
        if (DragElement.IsShow())
        {
            var goesBack = _select && _dragError.Length > 0;
            return Hint("EDITOR_DO_PLACE", _dragError) with { Warning = goesBack ? "EDITOR_DROP_RETURNS" : "" };
        }
        return (Draft.Elements.GetElementInfo(cell) is not null, CanBeMoved(cell)) switch
        {
            (true, true) => new("EDITOR_DO_SELECT_OR_MOVE"),
            (true, false) => new("EDITOR_DO_SELECT"),
            (false, true) => new("EDITOR_DO_MOVE"),
            _ => null,
        };
    }

    private CellHint LinkHint(Vector2Int cell) =>
        _isDragging
            ? Hint(cell == _dragStart ? "EDITOR_DO_STROKE" : "EDITOR_DO_BUILD", _dragError)
            : Hint("EDITOR_DO_STROKE", _strokes.StartError(_element!.Key, cell));

    private CellHint? BrushHint(Vector2Int cell) =>
        _type switch
        {
            Type.Landforms => Hint("EDITOR_DO_PAINT", Draft.PaintError(cell)) with { IsWide = true },
            Type.Terrains => Hint(
                HeightStep > 0 ? "EDITOR_DO_RAISE" : "EDITOR_DO_LOWER",
                Draft.HeightError(cell, HeightStep)
            ),
            Type.Decorations => Hint("EDITOR_DO_SCATTER", Draft.ScatterError(cell)),
            _ => null,
        };

    private CellHint Hint(string action, string error) =>
        error.Length == 0 ? new(action, _elementName) : new(error) { IsRefused = true };
}
