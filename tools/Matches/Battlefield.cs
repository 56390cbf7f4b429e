namespace Hexmarch.Matches;

using Game.Defines;

/// <summary>Where a match takes place: what stands there, and the roads with their kinds.</summary>
public sealed record Battlefield(string Name, Vector2Int Size, object?[] Elements, IReadOnlyList<(Vector2Int[] Cells, int Kind)> Roads)
{
    public BaseMap Describe(int seats, int seed)
    {
        var map = new LocalMap { x = Size.X, y = Size.Y, Module = GameCoreManager.single.DefineModule };
        var data = Json.Object().With("playerList", Json.List(Enumerable.Range(1, seats).Select(identity => Json.Object().With("identity", identity)))).With("openItem", true);
        map.SetData(Json.Object().With("id", seed).With("name", Name).With("type", "fight").With("data", data));
        return map;
    }
}
