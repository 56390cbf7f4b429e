namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Shows a pale copy of a dragged piece on every place of the editor's board that would take it.</summary>
public class TipElement : Component
{
    public Material? tipMaterial;

    private readonly Dictionary<string, List<BuildItem>> map = [];
    private List<BuildItem> list = [];
    private int index;

    /// <summary>The copies of one key are kept for its next drag.</summary>
    public void StartShow(string key)
    {
        map.TryAdd(key, []);
        list = map[key];
        index = 0;
    }

    public void ShowItem(SceneObject template, Vector3 position, HexDirectionRow direction)
    {
        if (index == list.Count)
        {
            var copy = template.Clone(SceneObject).Get<BuildItem>()!;
            copy.Init();
            ChangeMaterial(copy.SceneObject, tipMaterial);
            list.Add(copy);
        }
        var tip = list[index++];
        tip.SetDirection(direction);
        tip.SceneObject.Position = position;
        tip.SceneObject.Active = true;
    }

    public void Clear() => list.ForEach(tip => tip.SceneObject.Active = false);

    public static void ChangeMaterial(SceneObject obj, Material? material) =>
        obj.FindAll<MeshRenderer>().SetMaterials(material);
}
