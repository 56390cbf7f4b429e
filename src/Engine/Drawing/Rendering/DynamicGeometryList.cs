namespace Hexmarch.Engine.Rendering;

/// <summary>All geometry that is rebuilt in every frame, sorted by render state.</summary>
internal static class DynamicGeometryList
{
    private static bool _isSorted;
    private static int _materialChanges;

    /// <summary>In drawing order; entries with equal render state are adjacent.</summary>
    public static List<IDynamicGeometry> All { get; } = [];

    public static void Add(IDynamicGeometry one)
    {
        All.Add(one);
        _isSorted = false;
    }

    public static void Remove(IDynamicGeometry one) => All.Remove(one);

    /// <summary>Once a frame, before anything is drawn.</summary>
    public static void Refresh()
    {
        if (_isSorted && _materialChanges == Material.Changes)
            return;
        _isSorted = true;
        _materialChanges = Material.Changes;
        var sorted = All.GroupBy(one => RenderState.Of(one.Material))
            .OrderBy(group => group.Key.Order)
            .SelectMany(group => group)
            .ToList();
        All.Clear();
        All.AddRange(sorted);
    }
}
