namespace Kiv;

/// <summary>The material of each kind of ground in each set of the terrain.</summary>
public sealed class TerrainCategorySettings
{
    public List<TerrainCategoryMaterial> materials = [];

    public sealed class TerrainCategoryMaterial
    {
        public string set = "";
        public string key = "";
        public string material = "";
    }
}
