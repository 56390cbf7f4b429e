namespace Hexmarch;

/// <summary>
/// The scene on the stage: one at a time, opened by name from its file, plus the persistent objects that outlive it.
/// </summary>
public static class Scenes
{
    /// <summary>Name of the present scene; empty before the first.</summary>
    public static string Current => Present.Name;

    /// <summary>After the creation hooks of an opened scene, with its name.</summary>
    public static Action<string>? Opened { get; set; }

    /// <summary>
    /// Replaces the present scene at the end of the frame, also by itself. All last hooks of the old scene run before the
    /// first hook of the new one; <paramref name="opened"/> is called after those.
    /// </summary>
    public static void Open(string name, Action? opened = null) => throw new NotImplementedException();

    /// <summary>The first component of this class or interface that is shown, persistent objects last.</summary>
    public static T? Find<T>() where T : class => FindAll<T>().FirstOrDefault();

    /// <summary>All that are shown, in the order of the objects.</summary>
    public static List<T> FindAll<T>() where T : class => throw new NotImplementedException();

    internal static Scene Present { get; private set; } = new("");
    internal static Scene Persistent { get; private set; } = new("");
}

/// <summary>Roots that come and go together.</summary>
internal sealed class Scene(string name)
{
    public string Name => name;
    public LiveList<SceneObject> Roots { get; } = new();
    /// <summary>While the scene is closed, nothing in it is shown.</summary>
    public bool IsOpen { get; set; } = true;
}
