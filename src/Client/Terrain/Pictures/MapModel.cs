namespace Kiv;

using System.Numerics;
using Game.Defines;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>A saved map as it looks when a match begins, without a match: its ground, and its buildings in their colours.</summary>
public sealed class MapModel
{
    private readonly GridTerrain _terrain;
    private readonly Dictionary<Vector2Int, int> _sides = [];
    private readonly List<SceneObject> _standing = [];

    /// <summary>Throws an <see cref="InvalidDataException"/> when the map lacks an entry.</summary>
    public MapModel(SavedMap map, SceneObject parent, float buildingScale = 1)
    {
        _terrain = Templates.Find("Terrain/ground")!.Clone(parent).Get<GridTerrain>()!;
        _terrain.SetData(map);
        _terrain.Render();
        foreach (var thing in PackedBytes.Read<string[]>(TerrainEntry.Of(map, "info")))
            Place(Json.Parse(thing), buildingScale);
    }

    public IEnumerable<Vector3> Buildings => _sides.Keys.Select(PlaceOf);

    /// <summary>The material of a side's buildings and troops; 0 is nobody's.</summary>
    public static Material? MaterialOf(int side) => MaterialTools.Get("Build", $"{(Identity)side}");

    /// <summary>Gives a model its owner's colour.</summary>
    public static void Paint(SceneObject model, Material? owner)
    {
        if (owner is null)
            return;
        model.FindAll<MeshRenderer>().SetMaterials(owner);
        model.FindAll<SpriteRenderer>().ForEach(marker => marker.Colour = owner.Colour);
    }

    public Vector3 PlaceOf(Vector2Int cell) =>
        HexCube.FromOffset(cell).ToPosition() with
        {
            Y = _terrain.GetHeightY(cell),
        };

    /// <summary>Makes the open land near some places walkable, around all that stands there.</summary>
    public Task OpenToWalkers(IReadOnlyList<Vector3> places, float reach)
    {
        var low = places.Aggregate(Vector3.Min) - new Vector3(reach);
        var high = places.Aggregate(Vector3.Max) + new Vector3(reach);
        _terrain.WalkableBounds = ((low + high) / 2, high - low);
        _terrain.GetNavMeshSources();
        foreach (var source in _standing.SelectMany(Footprint.Of))
            _terrain.AddNavMesh(source);
        return _terrain.UpdateNavMesh();
    }

    /// <summary>Who holds the building on a cell; 0 for nobody.</summary>
    public int SideAt(Vector2Int cell) => _sides.GetValueOrDefault(cell);

    private void Place(Json thing, float buildingScale)
    {
        var cell = MathTools.ToVector2(thing["offset"].Text);
        var tables = GameCoreManager.single;
        if (
            _terrain.xyMap!.Get(cell, center: true) is not { } site
            || tables.GetElement(thing["id"].Int) is not { } row
        )
        {
            return;
        }
        var isBuilding = row.Type == "Builds";
        var template = isBuilding
            ? $"models/buildings/{tables.GetBuild(row.DataId)?.Key}"
            : $"Create/Elements/{row.Key}";
        var turn = EulerAngles.ToRotation(new(0, site.angle, 0));
        if (Templates.Find(template)?.Clone(site.position, turn, _terrain.SceneObject) is not { } model)
            return;
        _standing.Add(model);
        if (!isBuilding)
            return;
        _sides[cell] = Math.Max(thing["detail"]["identity"].Int, thing["detail"]["defaultIdentity"].Int);
        model.LocalScale = new(buildingScale);
        Paint(model, MaterialOf(_sides[cell]));
    }
}
