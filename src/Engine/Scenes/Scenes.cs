namespace Hexmarch.Engine;

/// <summary>The current scene, opened by name from its file, and the persistent objects that outlive it.</summary>
public static class Scenes
{
    /// <summary>
    /// The least time between two full garbage collections, so that quick scene changes, above all at start-up, skip
    /// them.
    /// </summary>
    private const double CollectionSeconds = 20;

    private static readonly Queue<(SceneObject Scene, Action? Opened)> _next = new();
    private static double _collectedAt;

    /// <summary>Name of the present scene; empty before the first.</summary>
    public static string Current => Present.Name;

    /// <summary>After the first hooks of an opened scene, with its name.</summary>
    public static event Action<string>? Opened;

    /// <summary>
    /// After the last hooks of a scene. Clear statics that refer into the scene here, or they keep all of it in memory.
    /// Listeners stay for the life of the process.
    /// </summary>
    public static event Action? Closed;

    internal static Scene Present { get; private set; } = new("");
    internal static Scene Persistent { get; private set; } = new("");

    /// <summary>
    /// Reads the scene's file at once and replaces the present scene at the end of the frame, also by itself. All last
    /// hooks of the old scene run before the first hook of the new one; <paramref name="opened"/> is called after
    /// those.
    /// </summary>
    public static void Open(string name, Action? opened = null)
    {
        var template = Read(name);
        // The template itself becomes the scene: in the cache it would keep a second copy of all that it includes.
        var scene = Resources.Forget(template) ? template : template.Copy();
        _next.Enqueue((scene, opened));
    }

    /// <summary>Reads the scene's file ahead of its next opening. It needs no stage.</summary>
    public static SceneObject Read(string name) =>
        Templates.Find("Scenes/" + name) ?? throw new FileNotFoundException($"there is no scene \"{name}\"");

    /// <summary>The first component of this class or interface on a shown object, persistent objects last.</summary>
    public static T? Find<T>()
        where T : class
    {
        foreach (var root in Present.Roots.Concat(Persistent.Roots))
        {
            if (root.Find<T>(shownOnly: true) is { } found)
                return found;
        }
        return null;
    }

    /// <summary>All on objects that are shown, in their order; also those whose first hook is still to come.</summary>
    public static List<T> FindAll<T>()
        where T : class
    {
        var found = new List<T>();
        foreach (var root in Present.Roots.Concat(Persistent.Roots))
            root.FindAll(found, shownOnly: true);
        return found;
    }

    /// <summary>
    /// Opens what was asked for before the frame's end; a scene that opens the next one at once waits a frame.
    /// </summary>
    internal static void Change()
    {
        for (var waiting = _next.Count; waiting > 0; waiting--)
        {
            var (scene, opened) = _next.Dequeue();
            Present.Close();
            ReleaseClosed();
            if (Stage.Clock.RealTime - _collectedAt > CollectionSeconds)
            {
                _collectedAt = Stage.Clock.RealTime;
                Memory.CompactHeap();
            }
            Present = new(scene.Name);
            Present.Fill(scene);
            try
            {
                opened?.Invoke();
                Opened?.Invoke(Current);
            }
            catch (Exception error)
            {
                PlatformLog.Error(error, $"a notice that \"{Current}\" has opened failed");
            }
        }
    }

    internal static void Clear()
    {
        _next.Clear();
        Present.Close();
        Persistent.Close();
        ReleaseClosed();
        Present = new("");
        Persistent = new("");
        Opened = null;
        _collectedAt = 0;
    }

    private static void ReleaseClosed()
    {
        Rendering.Renderer.ReleaseScene();
        Closed?.Invoke();
    }
}

/// <summary>The root objects of one scene.</summary>
internal sealed class Scene(string name)
{
    public string Name => name;
    public LiveList<SceneObject> Roots { get; } = new();

    /// <summary>While the scene is closed, nothing in it is shown.</summary>
    public bool IsOpen { get; private set; } = true;

    /// <summary>All children of the container become roots, and only then the first hook runs.</summary>
    public void Fill(SceneObject container)
    {
        IsOpen = false;
        foreach (var child in container.Children)
            child.SetParent(null);
        IsOpen = true;
        SceneObject.Refresh(Roots);
    }

    /// <summary>
    /// Objects that the last hooks create or destroy are cleaned up too, before the next scene exists.
    /// </summary>
    public void Close()
    {
        IsOpen = false;
        while (Roots.Count > 0)
            Roots[0].DestroyNow();
        Stage.CleanUpDestroyed();
    }
}
