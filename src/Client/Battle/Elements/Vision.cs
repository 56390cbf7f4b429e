namespace Game.Elements;

using Hexmarch;
using Kiv;

/// <summary>What one element adds to the local side's vision. It remembers that, and so takes back exactly the same.</summary>
internal sealed class Vision
{
    private (Vector2Int Cell, int Range)? _given;

    public void Set(bool sees, Vector2Int cell, int range)
    {
        (Vector2Int, int)? wanted = sees ? (cell, range) : null;
        if (wanted == _given)
            return;
        // Adding first keeps the cells that stay seen away from zero.
        if (sees)
            BigGameService.single.UpdateView(cell, range, add: true);
        if (_given is { } given)
            BigGameService.single.UpdateView(given.Cell, given.Range, add: false);
        _given = wanted;
    }

    public void Clear() => Set(sees: false, default, 0);
}
