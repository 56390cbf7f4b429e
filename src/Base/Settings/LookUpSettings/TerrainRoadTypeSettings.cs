namespace Kiv;

/// <summary>The road types. Maps store a road's index in this list, so entries may only be appended.</summary>
public sealed class TerrainRoadTypeSettings
{
    public List<string> roads = [];
}
