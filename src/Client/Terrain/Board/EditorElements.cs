namespace Kiv;

using Hexmarch.Engine;

/// <summary>What can be placed on a map, by number and by key. The scene that edits maps supplies them.</summary>
public interface EditorElements
{
    static EditorElements? Present { get; set; }

    /// <summary>0 for an unknown key.</summary>
    int GetElementId(string key);

    /// <summary>The element as a template; an empty category means its plain look.</summary>
    SceneObject? GetElement(int id, string category);
    SceneObject? GetElement(string key, string category);
}
