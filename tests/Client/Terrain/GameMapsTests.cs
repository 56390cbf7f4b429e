namespace Hexmarch.Tests;

using Game.Defines;
using Kiv;
using MessagePack;

/// <summary>The maps that come with the game.</summary>
public class GameMapsTests
{
    public static TheoryData<string> Files =>
        [.. new[] { "match", "official", "single" }.SelectMany(folder => Directory.EnumerateFiles(Path.Combine(Machine.ContentFolder, folder))).Select(file => Path.GetRelativePath(Machine.ContentFolder, file))];

    /// <summary>Every seat has its base, every building can be reached from it, and nobody is nearer to the others than they to him.</summary>
    [Theory]
    [MemberData(nameof(Files))]
    public void EverySideCanReachEverything(string file)
    {
        ContentFiles.Use();
        if (GameCoreManager.single.GetElementList().Count == 0) GameCoreManager.single.OnInit();
        var map = SavedMap.Read(File.ReadAllBytes(Path.Combine(Machine.ContentFolder, file)));
        var data = Json.Parse(MessagePackSerializer.Deserialize<string>(PackedBytes.Unpack(map["data"])));
        var things = MessagePackSerializer.Deserialize<string[]>(PackedBytes.Unpack(map["info"])).Select(text => Json.Parse(text)).ToList();
        var roads = new global::Core.RoadModule();
        roads.SetRoad([.. TerrainEntry.Read(map["r"])]);

        var buildings = things.ToDictionary(thing => MathTools.ToVector2(thing["offset"].Text), thing => GameCoreManager.single.GetBuild(GameCoreManager.single.GetElement(thing["id"].Int)!.DataId)!);
        var seats = things.Where(thing => buildings[MathTools.ToVector2(thing["offset"].Text)].ParentKey == "base")
            .ToDictionary(thing => thing["detail"]["identity"].Int, thing => MathTools.ToVector2(thing["offset"].Text));
        Assert.Equal(data["playerList"].Select(seat => seat["identity"].Int).Order(), seats.Keys.Order());
        Assert.True(seats.Count > 1, "nobody to fight");
        Assert.Equal(buildings.Keys.ToHashSet(), TerrainEntry.Read(map["a1"]).Select(area => new Vector2Int(area[0], area[1])).ToHashSet());
        foreach (var (side, seat) in seats)
            foreach (var cell in buildings.Keys) Assert.True(roads.FindPath(seat, cell).Length > 0, $"side {side} finds no way to {cell}");

        if (file.StartsWith("single", StringComparison.Ordinal)) return;
        var distances = seats.Values.Select(seat => string.Join(' ', buildings.Keys.Select(cell => roads.GetRoad(roads.FindPath(seat, cell)).Length).Order())).Distinct();
        Assert.Single(distances);
    }
}
