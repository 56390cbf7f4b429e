namespace Hexmarch.Engine;

/// <summary>
/// Scene objects from template files, to be cloned. A template is read once and shared: what is written into it shows
/// in all later clones. How a file looks: <c>docs/engine.md</c>.
/// </summary>
public static class Templates
{
    /// <summary>
    /// The template of this name, for example "Elements/Build/build"; none where there is no such file. An error in a
    /// file throws a <see cref="TemplateException"/> with file, line and the nearest known word.
    /// </summary>
    public static SceneObject? Find(string name) => Resources.Load<SceneObject>(name);

    /// <summary>Reads a template's text anew and gives the components written in it, for checks of their values.</summary>
    public static List<(Component Component, int Line)> ReadComponents(string file, string text)
    {
        var components = new List<(Component, int)>();
        TemplateReader.Read(file, text, components);
        return components;
    }

    /// <summary>Reads a template that is no file of the content.</summary>
    public static SceneObject Read(string file, string text) => TemplateReader.Read(file, text);
}

public sealed class TemplateException(string file, int line, string reason) : Exception($"{file}:{line}: {reason}")
{
    public string File { get; } = file;
    public int Line { get; } = line;
    public string Reason { get; } = reason;
}
