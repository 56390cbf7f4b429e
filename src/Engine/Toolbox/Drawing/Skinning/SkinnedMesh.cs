namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>The bones that move a vertex, by their numbers, and each one's share; the shares add up to 1.</summary>
public readonly record struct BoneWeights(int First, int Second = 0, float SecondShare = 0);

/// <summary>A mesh that bones can bend.</summary>
public sealed class SkinnedMesh : IShared
{
    public Mesh Shape = new();

    /// <summary>One for each vertex.</summary>
    public List<BoneWeights> Weights = [];

    /// <summary>For each bone, from the mesh's space into the bone's as it was when the mesh was made.</summary>
    public List<Matrix4x4> BindPoses = [];

    public SkinnedMesh Copy() =>
        new()
        {
            Shape = Shape.Copy(),
            Weights = [.. Weights],
            BindPoses = [.. BindPoses],
        };
}
