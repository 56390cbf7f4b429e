/*
 * Reads the maps that come with the game and checks that they can be played: that their roads
 * connect, that the seats are equal where players meet, and that a match on them starts and runs.
 * Each test calls Read, which unpacks the saved entries into a Map with buildings, seats,
 * territories and roads. Read also sets up the content and the shared GameCoreManager, which RowOf
 * and the match itself rely on, so it has to come first.
 */
namespace Hexmarch.Tests;

using global::Core;
using Game;
using Game.Defines;
using global::Core.Defines;
using Kiv;

/// <summary>The maps that come with the game.</summary>
public class GameMapsTests
{
    /// <summary>
    /// One case for each file, so a map added to one of the folders is tested without a change
    /// here.
    /// </summary>
    public static TheoryData<string> Files => [.. GameMaps.Files];

    /// <summary>Every seat has its base, and every building can be reached from it, by land or by water.</summary>
    [Theory]
    [MemberData(nameof(Files))]
    public void EverySideCanReachEverything(string file)
    {
        var map = Read(file);
        // Both sides are sorted, as their order in the file does not matter. An identity listed
        // twice among the players fails too, because the keys of Seats are unique.
        Assert.Equal(map.Data["playerList"].Select(seat => seat["identity"].Int).Order(), map.Seats.Keys.Order());
        // A map with a single seat is allowed only if some building belongs to the rebels from the
        // start.
        Assert.True(
            map.Seats.Count > 1
                || map.Buildings.Values.Any(detail => detail["defaultIdentity"].Int == (int)Identity.Rebel),
            "nobody to fight"
        );
        Assert.Equal(map.Buildings.Keys.ToHashSet(), map.Territories);
        foreach (var (side, seat) in map.Seats)
        {
            // The buildings include the seats, so even the way from a seat to itself must not come
            // back empty.
            foreach (var cell in map.Buildings.Keys)
                Assert.True(map.Roads.FindPath(seat, cell).Length > 0, $"side {side} finds no way to {cell}");
        }

        // Troops meet on the way: who goes there comes the same way as who comes back.
        foreach (var (cells, kind) in map.Roads.GetAllRoads())
            Assert.Equal(cells.Reverse(), map.Roads.GetRoad(cells[^1], cells[0], kind));

        // Waves know their ways.
        foreach (
            var way in map
                .Buildings.Values.SelectMany(detail => detail["allPositions"])
                .Select(way => SerializeByte.String2Vector(way.Text.Split('|')))
        )
        {
            // Each way is a text of cells parted by '|'. A null among its roads would be a stretch
            // that the wave could not walk.
            Assert.DoesNotContain(null, map.Roads.GetRoads(way));
        }
    }

    /// <summary>Where players meet, nobody is nearer to anything than the others are.</summary>
    [Theory]
    [InlineData("match/101")]
    [InlineData("match/102")]
    [InlineData("match/103")]
    [InlineData("match/301")]
    [InlineData("match/302")]
    [InlineData("match/303")]
    [InlineData("match/104")]
    [InlineData("match/403")]
    [InlineData("official/$12")]
    public void NobodyHasTheBetterSeat(string file)
    {
        var map = Read(file);
        // Each seat becomes one text with its road lengths to all buildings. Sorting them leaves
        // out which building is how far, so seats that mirror each other agree: lengths 3, 1, 2
        // and 2, 3, 1 both read "1 2 3".
        var distances = map.Seats.Values.Select(seat =>
            string.Join(
                ' ',
                map.Buildings.Keys.Select(cell => map.Roads.GetRoad(map.Roads.FindPath(seat, cell)).Length).Order()
            )
        );
        // One text left means that all seats have the same distances. The check after it does not
        // sort, since there the order of the neighbours is what counts.
        Assert.Single(distances.Distinct());
        // Among equals, computer players take the first neighbour.
        Assert.Single(
            map.Seats.Values.Select(seat =>
                    string.Join(' ', map.Roads.GetRoads(seat).Values.Select(road => road.Length))
                )
                .Distinct()
        );
    }

    /// <summary>Everything on the map is known to the rules, and what moves by itself does.</summary>
    [Theory]
    [MemberData(nameof(Files))]
    public void AMatchOnItBegins(string file)
    {
        var map = Read(file);
        // Captured before the core is set up, so that errors from Init and from loading are among
        // the lines checked at the end.
        using var log = PlatformLog.Capture();
        var core = new PlayGameCore();
        core.Init();
        core.SetUserId("me");
        core.StartRender(false, null, null);
        map.Roads.ExportRoads().ToList().ForEach(road => core.GameModule.RoadModule.SetRoad([road]));

        // The first player becomes the user, with the same id that SetUserId was given. The result
        // of With is not used: the entry in map.Data is changed itself, which is why this stands
        // before SetData.
        map.Data["playerList"][0]
            .With("isUser", true)
            .With("user", Json.Object().With("id", "me").With("characterId", 1));
        var description = new LocalMap
        {
            Module = GameCoreManager.single.DefineModule!,
            x = map.Size.X,
            y = map.Size.Y,
        };
        description.SetData(Json.Object().With("id", 1).With("data", map.Data));
        core.SetMap(description);
        core.RenderLocal([.. map.Info]);
        core.Ready();
        var logic = core.GameModule.GameLogicModule;
        var marching = new HashSet<int>();
        // Ninety steps of one second each, which gives the waves time to set out.
        for (var second = 0; second < 90; second++)
        {
            core.OnUpdate(1);
            core.Update(1);
            // Collected in every step, because a unit seen early may be gone when the loop ends.
            marching.UnionWith(logic.UnitList.Select(unit => unit.GetIdentity()));
        }

        Assert.Equal(map.Buildings.Count, logic.BuildList.Count);
        Assert.DoesNotContain(log.Lines, line => line.Level == Severity.Error);
        // Only buildings with ways of their own send troops. Those that name an owner must have
        // had a unit of that owner on the march at some time.
        var sources = map.Buildings.Values.Where(detail => detail["allPositions"].Count > 0);
        foreach (var source in sources.Where(detail => detail["defaultIdentity"].Exists))
            Assert.Contains(source["defaultIdentity"].Int, marching);
    }

    /// <summary>
    /// What the tests ask of a map. Buildings are found by their cell, Seats by the identity of the
    /// player and give the cell of the base.
    /// </summary>
    private sealed record Map(
        string[] Info,
        Vector2Int Size,
        Json Data,
        Dictionary<Vector2Int, Json> Buildings,
        Dictionary<int, Vector2Int> Seats,
        HashSet<Vector2Int> Territories,
        RoadModule Roads
    );

    private static Map Read(string file)
    {
        ContentFiles.Use();
        GameCoreManager.single.OnInit();
        var map = GameMaps.Read(file);
        var roads = new RoadModule();
        roads.SetRoad([.. TerrainEntry.Read(map["r"])]);

        var things = GameMaps.Things(map);
        var blocks = TerrainEntry.Read(map["b"]);
        // A thing is a building if RowOf finds its definition. Two buildings on one cell would
        // make ToDictionary throw, so such a map fails here.
        var buildings = things
            .Where(thing => RowOf(thing) is not null)
            .ToDictionary(thing => MathTools.ToVector2(thing["offset"].Text), thing => thing["detail"]);
        // A base without a positive identity is no seat. Two bases for the same identity throw, as
        // above.
        var seats = things
            .Where(thing => RowOf(thing) is { ParentKey: "base" } && thing["detail"]["identity"].Int > 0)
            .ToDictionary(thing => thing["detail"]["identity"].Int, thing => MathTools.ToVector2(thing["offset"].Text));
        // The size is twice the farthest block from the middle on each axis: with x from -8 to 7
        // it is 16. A map without blocks throws in Max.
        return new(
            PackedBytes.Read<string[]>(map["info"]),
            new(blocks.Max(block => Math.Abs(block[0])) * 2, blocks.Max(block => Math.Abs(block[1])) * 2),
            Json.Parse(PackedBytes.Read<string>(map["data"])),
            buildings,
            seats,
            [.. TerrainEntry.Read(map["a1"]).Select(area => new Vector2Int(area[0], area[1]))],
            roads
        );
    }

    /// <summary>
    /// Null for an id that is unknown as well as for one that is not a building.
    /// </summary>
    private static BuildDefine? RowOf(Json thing) =>
        GameCoreManager.single.GetElement(thing["id"].Int) is { DataType: DefineType.BuildByte } row
            ? GameCoreManager.single.GetBuild(row.DataId)
            : null;
}
