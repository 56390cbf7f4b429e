namespace Kiv;

using System.Numerics;

/// <summary>Looks for the nearest view from which all these buildings can be seen beside the HUD. A battle opens on it.</summary>
internal sealed class OpeningView(
    FreeCamera camera,
    (Vector2 Min, Vector2 Max)[] panels,
    Vector3[] capitals,
    Vector3[] buildings
)
{
    private const float ZoomStep = 0.1f;

    /// <summary>World units between two places that are tried.</summary>
    private const float PlaceStep = 0.75f;

    /// <summary>How far the camera may look past the middle of the buildings, in world units.</summary>
    private const float Reach = 4.5f;

    /// <summary>The places that are tried, the middle first: small land fits at many of them, and should not lie at the edge.</summary>
    private static readonly Vector3[] Offsets =
    [
        .. from x in Steps()
        from z in Steps()
        let offset = new Vector3(x, 0, z)
        orderby offset.LengthSquared()
        select offset,
    ];

    /// <summary>What may be covered: an edge below a building's foot does not matter.</summary>
    private const float Little = 0.001f;

    /// <summary>A capital counts like so many other buildings: it has to be clear of everything.</summary>
    private const float WeightOfCapital = 50;

    /// <summary>
    /// The room that a plate takes over a building, and that of a capital with its name, as parts of the screen. The other
    /// panels at the top are taken as a plate deeper than they are.
    /// </summary>
    private static readonly Vector2 Plate = new(0.09f, 0.028f),
        NamedPlate = new(0.12f, 0.058f);

    /// <summary>How far a building reaches above and below its foot, as parts of the screen from a height of one world unit.</summary>
    private const float BuildingHeight = 1.5f,
        BuildingDepth = 0.9f;

    private readonly Vector3 _middle =
        (capitals.Concat(buildings).Aggregate(Vector3.Min) + capitals.Concat(buildings).Aggregate(Vector3.Max)) / 2;

    /// <summary>Null when the land is too large.</summary>
    public (Vector3 Point, float Zoom)? Find(float nearest, float farthest)
    {
        var widest = FindPoint(farthest);
        if (widest.Covered > Little)
            return null;
        for (var zoom = nearest; zoom < farthest; zoom += ZoomStep)
        {
            var (point, covered) = FindPoint(zoom);
            if (covered <= Little)
                return (point, zoom);
        }
        return (widest.Point, farthest);
    }

    private static IEnumerable<float> Steps()
    {
        for (var step = -Reach; step <= Reach; step += PlaceStep)
            yield return step;
    }

    private (Vector3 Point, float Covered) FindPoint(float zoom)
    {
        var best = (Point: Vector3.Zero, Covered: float.MaxValue);
        foreach (var offset in Offsets)
        {
            var point = _middle + offset;
            var covered = buildings.Sum(place => Cover(place, point, zoom, Plate));
            covered += WeightOfCapital * capitals.Sum(place => Cover(place, point, zoom, NamedPlate));
            if (covered < best.Covered)
                best = (point, covered);
            if (covered <= Little)
                break;
        }
        return best;
    }

    /// <summary>
    /// Of a building's room, the part that lies under a panel or outside of the screen. Its fourth power: better a little of
    /// several buildings than all of one.
    /// </summary>
    private float Cover(Vector3 building, Vector3 point, float zoom, Vector2 plate)
    {
        var foot = camera.PartOfScreen(building, point, zoom);
        var height = FreeCamera.HeightOfZoom(zoom);
        var min = foot - new Vector2(plate.X / 2, BuildingDepth / height);
        var max = foot + new Vector2(plate.X / 2, BuildingHeight / height + plate.Y);
        var outside = 1 - SharedPart(Vector2.Zero, Vector2.One);
        var underPanel = panels.Max(panel => SharedPart(panel.Min, panel.Max));
        return MathF.Pow(outside + underPanel, 4);

        float SharedPart(Vector2 low, Vector2 high)
        {
            var shared = Vector2.Max(Vector2.Min(max, high) - Vector2.Max(min, low), Vector2.Zero) / (max - min);
            return shared.X * shared.Y;
        }
    }
}
