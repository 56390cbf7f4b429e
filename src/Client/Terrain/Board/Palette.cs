namespace Kiv;

using Game.Defines;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The elements straight from the game's tables and template files, for scripts that make maps: the template of an
/// element is <c>Create/PALETTE/KEY</c>.
/// </summary>
public sealed class Palette : EditorElements
{
    /// <summary>
    /// Opens the game's tables and templates, for programs without a shell, and lets boards be built of them.
    /// </summary>
    public static void Use()
    {
        ContentFiles.Use();
        GameCoreManager.single.OnInit();
        Resources.AddFolder(Machine.ContentFolder);
        EditorElements.Present = new Palette();
    }

    /// <summary>The models that maps may name.</summary>
    public static BuildData Catalogue => Templates.Find("Terrain/catalogue")!.Get<BuildData>()!;

    public int GetElementId(string key) => GameCoreManager.single.GetElement(key)?.Id ?? 0;

    public SceneObject? GetElement(int id, string category) => Load(GameCoreManager.single.GetElement(id));

    /// <summary>By the key alone, or with the palette's name before it: "grass" or "Landforms-grass".</summary>
    public SceneObject? GetElement(string key, string category) =>
        Load(
            GameCoreManager.single.GetElement(key)
                ?? GameCoreManager.single.GetElementList().FirstOrDefault(row => row.Key == key)
        );

    private static SceneObject? Load(DefineElement? row)
    {
        if (row is null || Templates.Find($"Create/{row.Type}/{row.Key}") is not { } template)
            return null;
        if (template.Get<TerrainMesh>() is { } piece)
            piece.elementId = row.Id;
        return template;
    }
}
