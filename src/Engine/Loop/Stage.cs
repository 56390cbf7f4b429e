namespace Hexmarch.Engine;

using Hexmarch.Engine.Entities;

/// <summary>The steps of a frame that a subsystem can register work at.</summary>
public enum FrameStep
{
    /// <summary>Pointer, keys and application events, before any component moves.</summary>
    Input,

    /// <summary>Schedulers of interface elements, after delayed calls and routines.</summary>
    Schedulers,

    /// <summary>Value animations, together with the tweens.</summary>
    Animations,

    /// <summary>Styles, transitions, layout and text, after all late updates.</summary>
    Layout,

    /// <summary>Cameras, canvases and documents. Skipped without a window.</summary>
    Drawing,
}

/// <summary>
/// The engine's main loop state: the clock and the frame. One for each process. The window, the room host or a test
/// steps it, always on the thread that began it.
/// </summary>
public static partial class Stage
{
    private static readonly List<FrameWork>[] _frameWork =
    [
        .. Enum.GetValues<FrameStep>().Select(_ => new List<FrameWork>()),
    ];
    private static SynchronizationContext? _before;
    private static bool _isRunning;

    /// <summary>False while the window is not visible: frames are stepped but not drawn.</summary>
    public static bool IsSeen { get; set; } = true;

    public static GameClock Clock { get; private set; } = new();
    public static MainThread MainThread { get; private set; } = new();

    /// <summary>Delayed calls and routines, those that belong to no component included.</summary>
    public static Routines Routines { get; private set; } = new(Clock);

    /// <summary>The entities of the game; none before the stage begins and after it ended.</summary>
    public static EntityWorld? World { get; private set; }

    internal static ComponentSteps Steps { get; private set; } = new();

    /// <summary>Components whose hooks are about to run because something was switched.</summary>
    internal static List<Component> Changed { get; } = [];

    /// <summary>Destroyed objects that clean up at the end of the frame.</summary>
    internal static List<SceneObject> Leaving { get; } = [];

    /// <summary>
    /// Loads what every first scene needs and no window is needed for. It may run on any thread, but must have ended
    /// before <see cref="Begin"/>.
    /// </summary>
    public static void Preload()
    {
        KnownClasses.ScanAssemblies();
        _ = Painting.Fonts.Medium.Find('A');
    }

    /// <summary>An empty stage on this thread, its clock at 0 and without registered work; a former one ends.</summary>
    public static void Begin()
    {
        End();
        _isRunning = true;
        App.Begin();
        _before = SynchronizationContext.Current;
        MainThread = new();
        MainThread.Install();
        Clock = new();
        Routines = new(Clock);
        Steps = new();
        World = new(Clock);
    }

    /// <summary>Destroys everything, with its hooks, and resets the stage.</summary>
    public static void End()
    {
        if (!_isRunning)
            return;
        _isRunning = false;
        CleanUpDestroyed();
        Scenes.Clear();
        Tweens.Clear();
        World = null;
        foreach (var registered in _frameWork)
            registered.Clear();
        SynchronizationContext.SetSynchronizationContext(_before);
    }

    /// <summary>Does the work in every frame at its step; the lower order comes first.</summary>
    public static void At(FrameStep step, Action work, int order = 0)
    {
        var registered = _frameWork[(int)step];
        var place = registered.FindIndex(work => work.Order > order);
        registered.Insert(place < 0 ? registered.Count : place, new(work, order));
    }

    /// <summary>
    /// True once for each stage and caller: a new stage has no registered work, so every subsystem registers again.
    /// </summary>
    public static bool IsNewTo(ref GameClock? known)
    {
        if (known == Clock)
            return false;
        known = Clock;
        return true;
    }

    private readonly record struct FrameWork(Action Work, int Order);
}
