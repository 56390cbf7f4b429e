namespace Kiv;

using Hexmarch.Engine;

/// <summary>Pairs a building's skin with the placed item that it belongs to.</summary>
public class BuildItemTerrain : Component
{
    public BuildSkin? skin;
    public BuildItem? item;
}

/// <summary>A piece of a resource that covers several cells.</summary>
public class BuildResourceTerrain : BuildCover
{
    public BuildResourceTerrain[] child = [];
    public BuildResourceTerrain? parent;
}
