namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>The looks of a node of the map.</summary>
public class NodeSkin : SkinBase
{
    public List<MeshRenderer> renderers = [];

    public override string GetKey() => "node";

    public void SetColor(Colour colour) => renderers.ForEach(renderer => renderer.Material.Colour = colour);

    public void SetMaterial(Material? material) => renderers.SetMaterials(material);

    public void SetMaterialFloat(string name, float value) => renderers.SetNumber(name, value);

    public void SetAlpha(float a) => renderers.SetAlpha(a, BlendMode.Transparent);
}

/// <summary>The looks of a resource, which is only shown or hidden.</summary>
public class ResourceSkin : SkinBase
{
    public override string GetKey() => "resource";
}
