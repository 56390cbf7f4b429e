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
    private int _seen;

    protected override void EachLateFrame()
    {
        if (SceneObject.FindAbove<BuildTerrain>() is not { } terrain || terrain.Version == _seen)
            return;
        _seen = terrain.Version;
        Surround([.. terrain.blockList.Select(block => MathTools.ToVector2(block.offset))]);
    }

    public void Surround(HashSet<Vector2Int> land)
    {
        var beach = land.SelectMany(cell => HexCube.BaseRange(cell)).Where(cell => !land.Contains(cell)).ToHashSet();
        foreach (var (cell, old) in _shores)
        {
            if (!beach.Contains(cell))
                old.SceneObject.Destroy();
        }

        foreach (var cell in _shores.Keys.Except(beach).ToList())
            _shores.Remove(cell);

        foreach (var cell in beach)
        {
            if (!_shores.TryGetValue(cell, out var block))
                _shores[cell] = block = Place(cell);
            block.Make(block.CheckHexType(BuildBlock.Range.Of(r => !land.Contains(HexCube.GetPoint(cell, r)))), -1);
        }
        foreach (var water in SceneObject.FindAll<MeshRenderer>())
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
