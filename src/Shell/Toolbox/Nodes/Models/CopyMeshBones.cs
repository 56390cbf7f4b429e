namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>Gives a mesh the bones of another one with the same vertices. For preparing models.</summary>
public class CopyMeshBones : Component
{
    public SkinnedMesh? source;
    public SkinnedMesh? target;
    public SkinnedRenderer? renderer;
    public SceneObject? sourceSkinnedObject;
    public SceneObject? targetMeshObject;

    /// <summary>The renderer shows a copy of the target with the source's weights.</summary>
    public void Copy() => renderer?.Skin = WithBonesOf(source!, target!.Shape);

    /// <summary>Makes the source object's bones anew below the target object, whose own mesh follows them from then on.</summary>
    public void Make()
    {
        var model = sourceSkinnedObject!.Get<SkinnedRenderer>()!;
        var skinned = targetMeshObject!.Add<SkinnedRenderer>();
        skinned.Skin = WithBonesOf(model.Skin!, targetMeshObject.Get<MeshRenderer>()!.Mesh!);
        foreach (var bone in model.Bones)
        {
            var copy = new SceneObject(bone.Name, targetMeshObject)
            {
                LocalPosition = bone.LocalPosition,
                LocalRotation = bone.LocalRotation,
            };
            skinned.Bones.Add(copy);
        }
    }

    /// <summary>The renderer shows a copy of its mesh with the target's texture coordinates.</summary>
    public void CopyUv()
    {
        var shown = renderer!.Skin!.Copy();
        var (mine, theirs) = (shown.Shape.TexturePoints, target!.Shape.TexturePoints);
        PlatformLog.Error(
            $"CopyUv: {mine.Count} {theirs.Count} {shown.Shape.Positions.Count} {target.Shape.Positions.Count}"
        );
        mine.Clear();
        mine.AddRange(theirs);
        renderer.Skin = shown;
    }

    public void ShowUv() => Write(target!.Shape.TexturePoints);

    public void ShowVertice() => Write(target!.Shape.Positions);

    private static SkinnedMesh WithBonesOf(SkinnedMesh model, Mesh shape) =>
        new()
        {
            Shape = shape.Copy(),
            Weights = [.. model.Weights],
            BindPoses = [.. model.BindPoses],
        };

    private static void Write<T>(List<T> values)
    {
        foreach (var (index, value) in values.Index())
            PlatformLog.Error($"uv: {index} {value}");
    }
}
