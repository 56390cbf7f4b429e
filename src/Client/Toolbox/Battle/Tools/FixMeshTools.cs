namespace Game.Scripts;

using Hexmarch.Engine;

/// <summary>Notes on a model where its combined meshes come from.</summary>
public sealed class FixMeshTools : Component
{
    /// <summary>A folder of combined building meshes.</summary>
    public string path = "";
    public string prefix = "Buildings";
}
