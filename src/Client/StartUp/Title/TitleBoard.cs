namespace Hexmarch.Title;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// The 3D background of the title screen: a hexagonal island with a castle, three towns, troops and ships.
/// </summary>
public sealed class TitleBoard : Component
{
    private const int Shore = 6;
    private const int TownDistance = 4;
    private const float Step = 0.475f;

    /// <summary>
    /// For each road from the castle: its heading, the building at its end, the owner and the troop type.
    /// </summary>
    private static readonly (int Heading, string Town, string Player, string Troop)[] Roads =
    [
        (60, "mansion", "Player2", "knight"),
        (180, "fort", "Player3", "footman"),
        (300, "bigTower", "Player4", "archer"),
    ];

    /// <summary>Where people stroll about: two meadows and two beaches.</summary>
    private static readonly (int Heading, int Distance)[] Villages = [(240, 3), (240, 5), (120, 6), (0, 6)];
    private const int People = 10;

    private readonly SeededRandom _random = new(11);

    /// <summary>Knows where people can stroll, and what they go round.</summary>
    private TerrainBase _land = null!;

    protected override void WhenCreated()
    {
        _land = SceneObject.Add<TerrainBase>();
        Put("sea/horizon", new(0, -0.02f, 0));
        foreach (var cell in HexCube.DistanceRange(default, Shore + 1))
            BuildCell(cell);
        Put("buildings/bigBase", default, owner: "Player1");
        foreach (var (heading, town, player, troop) in Roads)
        {
            var end = PlaceOf(Along(heading, TownDistance));
            Put($"buildings/{town}", end, heading + 180, player);
            for (var i = 0; i < 6; i++)
            {
                Put($"troops/{troop}", default, owner: i % 2 == 0 ? player : "Player1")
                    .Add<Wanderer>()
                    .March(Vector3.Zero, end, i / 6f);
            }
        }
        for (var i = 0; i < 5; i++)
        {
            Put(i == 0 ? "troops/warship" : "troops/boat", default, owner: $"Player{i % 4 + 1}")
                .Add<Wanderer>()
                .Circle(7.1f + i % 3 * 0.9f, -0.1f, i * 0.2f, seconds: 150);
        }

        Put("troops/airship", default, owner: "Player5").Add<Wanderer>().Circle(4.6f, 2.4f, 0.6f, seconds: -90);

        _ = _land.UpdateNavMesh();
        List<Vector3> homes = [.. Villages.Select(village => PlaceOf(Along(village.Heading, village.Distance)))];
        Stroller.Settle(SceneObject, homes, People, size: 1);
    }

    private void BuildCell(Vector2Int cell)
    {
        var place = PlaceOf(cell);
        var distance = HexCube.Distance(cell, default);
        if (distance > Shore)
        {
            BuildSurf(cell, place);
            return;
        }
        if (distance == Shore)
        {
            _land.AddNavMesh(Footprint.OfCell(place));
            Put("ground/sand", place);
            return;
        }
        if (!IsRoad(cell))
        {
            BuildLand(cell, place);
            return;
        }
        var piece = distance switch
        {
            0 => "betweenThree",
            TownDistance => "one",
            _ => "betweenCenter",
        };
        Put($"roads/{piece}", place, distance == 0 ? 0 : Array.Find(Roads, road => LiesOn(road.Heading, cell)).Heading);
    }

    /// <summary>Between the roads lie mountains, woods and fields.</summary>
    private void BuildLand(Vector2Int cell, Vector3 place)
    {
        var nearRoad = Around(cell).Any(IsRoad);
        var side = ((int)MathF.Round(MathF.Atan2(place.X, place.Z) * Vectors.ToDegrees / 120) * 120 + 360) % 360;
        if (side == 0 && !nearRoad)
        {
            Put("ground/rock", place);
            // The highest peaks stand in the middle.
            if (Around(cell).All(other => HexCube.Distance(other, default) < Shore && !Around(other).Any(IsRoad)))
            {
                place.Y += Step;
                Put("ground/rock", place);
            }
            Put(_random.Next(0, 6) == 0 ? "nature/hill" : "nature/mountain", place, _random.Next(0, 6) * 60);
            return;
        }
        _land.AddNavMesh(Footprint.OfCell(place));
        Put(side == 240 && !nearRoad ? "ground/meadow" : "ground/grass", place);
        var growth = (side, nearRoad, _random.Next(0, 10)) switch
        {
            (120, false, var random) => random < 5 ? "forest" : "pines",
            (240, false, var random) => random switch
            {
                < 3 => "haystack",
                < 6 => "flowers",
                6 => "tree",
                7 => "well",
                _ => "",
            },
            (_, _, var random) => random switch
            {
                < 2 => "bush",
                2 => "tree",
                3 => "stone",
                4 => "flowers",
                _ => "",
            },
        };
        if (growth == "")
            return;
        foreach (var obstacle in Footprint.Of(Put($"nature/{growth}", place, _random.Next(0, 6) * 60)))
            _land.AddNavMesh(obstacle);
    }

    /// <summary>Places the surf model that fits the one or two adjacent land cells.</summary>
    private void BuildSurf(Vector2Int cell, Vector3 place)
    {
        int[] land =
        [
            .. Enumerable
                .Range(0, 6)
                .Select(side => side * 60)
                .Where(heading => HexCube.Distance(Neighbour(cell, heading), default) <= Shore),
        ];
        var turn = land is [0, 300] ? 300 : land[0];
        Put(land.Length == 1 ? "sea/one" : "sea/two", place, turn);
    }

    private static Vector3 PlaceOf(Vector2Int cell) => HexCube.FromOffset(cell).ToPosition();

    private static IEnumerable<Vector2Int> Around(Vector2Int cell) => HexCube.DistanceRing(cell, 1);

    private static bool IsRoad(Vector2Int cell) => Array.Exists(Roads, road => LiesOn(road.Heading, cell));

    private static bool LiesOn(int heading, Vector2Int cell) =>
        Enumerable.Range(0, TownDistance + 1).Any(steps => Along(heading, steps) == cell);

    private static Vector2Int Along(int heading, int steps)
    {
        var cell = default(Vector2Int);
        for (var i = 0; i < steps; i++)
            cell = Neighbour(cell, heading);
        return cell;
    }

    private static Vector2Int Neighbour(Vector2Int cell, int heading)
    {
        var (sine, cosine) = MathF.SinCos(heading * Vectors.ToRadians);
        return HexCube
            .FromPosition(PlaceOf(cell) + new Vector3(sine, 0, cosine) * HexMetrics.Default.InnerDiameter)
            .ToOffset();
    }

    private SceneObject Put(string model, Vector3 place, float yaw = 0, string? owner = null)
    {
        var template =
            Templates.Find($"models/{model}") ?? throw new FileNotFoundException($"there is no model \"{model}\"");
        var thing = template.Clone(
            place,
            Quaternion.CreateFromYawPitchRoll(yaw * Vectors.ToRadians, 0, 0),
            SceneObject
        );
        if (owner is null)
            return thing;
        foreach (var part in thing.FindAll<MeshRenderer>())
            part.Materials = [MaterialTools.Get("Build", owner)];
        return thing;
    }
}
