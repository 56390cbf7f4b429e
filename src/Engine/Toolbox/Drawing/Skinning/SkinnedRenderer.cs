namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>Shows a mesh as its bones stand. The processor moves the vertices, so it is for single figures.</summary>
public sealed class SkinnedRenderer : MeshRendererBase
{
    private SkinnedMesh? _shown;

    public SkinnedMesh? Skin;

    /// <summary>In the order of the mesh's bind poses; the first one is the root.</summary>
    public List<SceneObject> Bones = [];

    protected override void EachLateFrame()
    {
        if (Skin is not { } skin || skin.BindPoses.Count != Bones.Count)
            return;
        if (_shown != skin)
        {
            _shown = skin;
            Mesh = skin.Shape.Copy();
        }

        Matrix4x4.Invert(SceneObject.Matrix, out var toMesh);
        var moves = skin.BindPoses.Zip(Bones, (bind, bone) => bind * bone.Matrix * toMesh).ToArray();
        for (var i = 0; i < skin.Weights.Count; i++)
        {
            var weights = skin.Weights[i];
            var first = Vector3.Transform(skin.Shape.Positions[i], moves[weights.First]);
            var second = Vector3.Transform(skin.Shape.Positions[i], moves[weights.Second]);
            Mesh!.Positions[i] = Vector3.Lerp(first, second, weights.SecondShare);
        }
        if (Mesh!.Normals.Count > 0)
            Mesh.RecalculateNormals();
        Mesh.Changed();
    }
}
