namespace Kiv;

using System.Numerics;
using global::Core.Defines;
using Hexmarch.Engine;

/// <summary>A territory in its owner's colours, with the key of the formation that it belongs to.</summary>
public class MapAreaShow : AreaShape
{
    public WorldText text = null!;

    /// <summary>From the building to the label, which its plate must not cover.</summary>
    public Vector3 centerOffset;

    private string _key = nameof(Identity.None);
    private bool _select;

    public void SetRelation(Identity identity, Group group, Relation relation)
    {
        _key = SideLook.Key(identity, relation);
        line.SetMaterial(MaterialTools.Get("DefaultAreaLine", _key));
        areaLine.SetMaterial(MaterialTools.Get("TableAreaLine", _key));
        Fill(_select);
    }

    public void Select() => Fill(selected: true);

    public void Cancel() => Fill(selected: false);

    public void SetKey(string key) => text.Text = key;

    /// <summary>The key can be read from any height.</summary>
    protected override void EachFrame()
    {
        const float ScalePerZoom = 0.22f;
        if (text.Text.Length > 0)
            text.SceneObject.LocalScale = new(Math.Max(1.6f, ScalePerZoom * SystemInput.process));
    }

    public void PlaceKey(Vector3 building) => text.SceneObject.Position = building + centerOffset;

    private void Fill(bool selected)
    {
        _select = selected;
        mesh.Materials = [MaterialTools.Get(selected ? "TableAreaSelect" : "TableArea", _key)];
    }
}
