namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>How a piece follows its category: a listener gives it another model, or its material changes.</summary>
public enum CategoryMode
{
    Variant,
    Material,
}

/// <summary>Marks an entity as ground: what hits it has hit the terrain.</summary>
public struct TerrainData;

/// <summary>A piece of a terrain: a block, what lies on it or what stands on it.</summary>
public class TerrainMesh : Component
{
    /// <summary>A piece in variant mode changed its category.</summary>
    public static event Action<TerrainMesh>? OnVariantSwitch;

    /// <summary>Name of the piece among those of its element type, for example "grass" or "river".</summary>
    public string key = "";
    public string elementType = "";

    /// <summary>The number of the editor's element it was made from; 0 until somebody looks it up.</summary>
    public int elementId;

    /// <summary>
    /// Whether the piece takes part in categories: kinds of ground such as "sand" in a set of materials.
    /// </summary>
    public bool enableCategory;
    public CategoryMode categoryMode;
    public string materialSet = "";
    public string category = "";

    /// <summary>What takes on the category's material; everything below the piece when the list is empty.</summary>
    public List<MeshRenderer> materialTargets = [];

    /// <summary>What hits the piece hits ground: it has an entity.</summary>
    public bool physics;

    /// <summary>In the navigation mesh it is a whole hex cell, whatever its model looks like.</summary>
    public bool grid;

    /// <summary>Its kind of ground in the navigation mesh.</summary>
    public int area;

    private NavigationSource _source;

    public Entity Entity { get; private set; }

    protected override void WhenCreated()
    {
        if (physics)
            Entity = Stage.World!.Create();
    }

    protected override void WhenDestroyed() => Stage.World?.Destroy(Entity);

    public void MakeCollider()
    {
        var world = Stage.World!;
        world.Set(Entity, new Placement(SceneObject.Position, 0, SceneObject.Rotation));
        world.Set(Entity, new TerrainData());
        world.Set(Entity, new SolidRecord());
    }

    public void NameToKey() => key = SceneObject.Name;

    public void KeyToName() => SceneObject.Name = key;

    /// <summary>How the editor's elements are called, for example "Blocks-river".</summary>
    public string GetElementKey() => $"{elementType}-{key}";

    public bool HasMaterial(string s) => s.Length > 0 && TerrainCategory.HasMaterial(materialSet, s);

    /// <summary>True when the category changed.</summary>
    public bool SetCategory(string newCategory)
    {
        if (!enableCategory || newCategory == category)
            return false;
        category = newCategory;
        if (categoryMode == CategoryMode.Material)
            ApplyMaterial();
        else
            OnVariantSwitch?.Invoke(this);
        return true;
    }

    /// <summary>Shows the category's material. A category without one changes nothing.</summary>
    public void ApplyMaterial()
    {
        if (!enableCategory || categoryMode != CategoryMode.Material)
            return;
        if (materialTargets.Count > 0)
            TerrainCategory.Apply(materialSet, category, materialTargets);
        else
            TerrainCategory.Apply(materialSet, category, SceneObject);
    }

    /// <summary>Takes the other piece's category, if it has one.</summary>
    internal void FollowCategory(string other)
    {
        if (other.Length > 0 && other != category)
            SetCategory(other);
    }

    /// <summary>The piece as a source of the navigation mesh.</summary>
    public virtual NavigationSource GetNavMesh() => grid ? GetGridNavMesh() : GetRealNavMesh();

    public NavigationSource GetRealNavMesh() =>
        _source = new(SceneObject.Get<MeshRenderer>()?.Mesh, SceneObject.Matrix, GetArea());

    public NavigationSource GetGridNavMesh() => _source = new(GridMesh, SceneObject.Matrix, GetArea());

    public void UpdateNavMesh() => _source = _source with { Place = SceneObject.Matrix };

    public virtual int GetArea() => area;

    /// <summary>The ground of one hex cell.</summary>
    public static Mesh GridMesh { get; } = MakeGridMesh();

    private static Mesh MakeGridMesh()
    {
        var mesh = new Mesh();
        foreach (var corner in HexMetrics.Default.positionVERTEX)
            mesh.Positions.Add(new(corner.X, 0, corner.Y));
        // The corners go anticlockwise as seen from above; front faces wind clockwise.
        for (var i = 2; i < mesh.Positions.Count; i++)
            mesh.Triangles.AddRange([0, i, i - 1]);
        mesh.Changed();
        return mesh;
    }
}
