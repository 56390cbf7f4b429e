namespace Kiv;

using Hexmarch.Engine;

/// <summary>A square of the battle's ground. Its pieces never move again, so they are drawn as one.</summary>
public class GridTerrainSub : Component
{
    public MeshCombiner? combiner;

    public void Combiner() => combiner?.Combine();
}
