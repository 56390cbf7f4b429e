/*
 * Checks XYMap, a grid addressed by index or from its centre.
 */
namespace Hexmarch.Tests;

using global::Core.Utils;

public class XYMapTests
{
    [Fact]
    public void CellsAreAddressedByIndexOrFromTheCentre()
    {
        var map = new XYMap<string?>(10, 7);
        map.Set(new Vector2Int(-5, -3), "corner", center: true);
        map.Set(5, 3, "middle");
        Assert.Equal(("corner", "middle"), (map.Get(0, 0), map.Get(default, center: true)));
        // The centre of a 10 by 7 map is index (5, 3), so centred x runs from -5 to 4 and 5 is
        // outside.
        Assert.False(map.In(5, 0, center: true));
        Assert.False(map.Has(new Vector2Int(5, 0), center: true));
        Assert.Null(map.Get(-1, 99));
        Assert.Equal((10, 5), (map.GetX(4.5f), map.GetX(-0.5f)));

        var seen = new List<Vector2Int>();
        map.ForEach((cell, _) => seen.Add(cell), center: true);
        Assert.Equal([new(-5, -3), new(0, 0)], seen);
        map.Set(5, 3, null);
        Assert.False(map.Has(5, 3));
        map.Clear();
        Assert.False(map.Has(0, 0));
    }

    [Fact]
    public void ValueCellsExistOnceTheirColumnIsAllocated()
    {
        var map = new XYMap<bool>(4, 4);
        Assert.False(map.Has(1, 2));
        // Reading (1, 0) allocates column 1, which is why (1, 2) exists afterwards while column 2
        // still does not.
        Assert.False(map.Get(1, 0));
        Assert.True(map.Has(1, 2) && !map.Has(2, 2));
    }
}
