namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The sea, which no map holds: it is where no block is. Free cells beside land show a shore that fits, the rest is
/// open water. On the object of a <see cref="BuildTerrain"/> it follows the strokes.
/// </summary>
public class OpenSea : Component
{
    /// <summary>Has a model for each set of sides on which the sea goes on.</summary>
    public BuildBlock? shore;

    private readonly Dictionary<Vector2Int, BuildBlock> _shores = [];
    private HashSet<Vector2Int> _land = [],
        _landBefore = [];
    private int _seen;

    protected override void EachLateFrame()
    {
        if (SceneObject.FindAbove<BuildTerrain>() is not { } terrain || terrain.Version == _seen)
            return;
        _seen = terrain.Version;
        Surround(terrain.blockList.Select(block => MathTools.ToVector2(block.offset)));
    }

    /// <summary>Only the shores beside cells that came or went are looked at: a stroke on a large board must stay quick.</summary>
    public void Surround(IEnumerable<Vector2Int> land)
    {
        if (_land.Count == 0)
            PutOnOwnLayer(SceneObject);
        (_land, _landBefore) = (_landBefore, _land);
        _land.Clear();
        _land.UnionWith(land);
        _landBefore.SymmetricExceptWith(_land);
        foreach (var cell in _landBefore.SelectMany(changed => HexCube.DistanceRange(changed, 1)).Distinct())
            RefreshShore(cell);
    }

    private void RefreshShore(Vector2Int cell)
    {
        if (_land.Contains(cell) || !HexCube.BaseRange(cell).Any(_land.Contains))
        {
            if (_shores.Remove(cell, out var old))
                old.SceneObject.Destroy();
            return;
        }
        if (!_shores.TryGetValue(cell, out var block))
            _shores[cell] = block = Place(cell);
        block.Make(block.CheckHexType(BuildBlock.Range.Of(r => !_land.Contains(HexCube.GetPoint(cell, r)))), -1);
        PutOnOwnLayer(block.SceneObject);
    }

    private void PutOnOwnLayer(SceneObject part)
    {
        foreach (var water in part.FindAll<MeshRenderer>())
            water.SceneObject.Layer = SceneObject.Layer;
    }

    private BuildBlock Place(Vector2Int cell)
    {
        var made = shore!.SceneObject.Clone(SceneObject);
        made.Active = true;
        made.LocalPosition = HexCube.FromOffset(cell).ToPosition();
        return made.Get<BuildBlock>()!;
    }
}
