namespace Kiv;

using Hexmarch.Engine;

/// <summary>What skins do to all meshes of their model at once.</summary>
internal static class Renderers
{
    public static void SetMaterials(this List<MeshRenderer> renderers, params Material?[] materials)
    {
        foreach (var renderer in renderers)
            renderer.Materials = materials;
    }

    /// <summary>Replaces the first material only: those behind it belong to buff effects.</summary>
    public static void SetBaseMaterial(this List<MeshRenderer> renderers, Material? material)
    {
        foreach (var renderer in renderers)
        {
            var materials = renderer.Materials;
            if (materials is [var present, ..] && present == material)
                continue;
            renderer.Materials = [material, .. materials.Skip(1)];
        }
    }

    public static void SetNumber(this List<MeshRenderer> renderers, string name, float value) =>
        renderers.ForEach(renderer => renderer.Material.SetNumber(name, value));

    public static void SetShadow(this List<MeshRenderer> renderers, bool casts) =>
        renderers.ForEach(renderer => renderer.CastsShadow = casts);

    /// <summary>What can be seen through casts no shadow.</summary>
    public static void SetAlpha(this List<MeshRenderer> renderers, float alpha, BlendMode seeThrough)
    {
        renderers.SetShadow(alpha >= 1);
        foreach (var renderer in renderers)
        {
            ModelTools.ChangeAlpha(renderer.Material, alpha);
            ModelTools.ChangeRenderMode(renderer.Material, alpha >= 1 ? BlendMode.Opaque : seeThrough);
        }
    }
}
