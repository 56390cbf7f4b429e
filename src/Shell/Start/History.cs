namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The stack of scenes from the first one to the current one. Pages move on it with the requests <c>JumpScene</c>,
/// <c>BackScene</c> and <c>ReplaceScene</c>. One change runs at a time; one that fails leaves the stack as it was.
/// </summary>
public static class History
{
    /// <summary>The text of the page message <c>Error</c> when a scene could not be opened.</summary>
    public const string ChangeFailed = "SCENE_LOAD_FAILED";

    private static readonly List<U> sceneList = [];

    /// <summary>A scene and the parameter that it was entered with.</summary>
    public readonly record struct U(string Scene, Json? Param);

    /// <summary>The scene whose interface started last.</summary>
    public static string CurrentScene { get; private set; } = "";

    /// <summary>A change is under way: from its start until the next scene's interface starts.</summary>
    public static bool wait { get; private set; }

    /// <summary>The scene that the last jump or back step has left.</summary>
    public static U PrevScene { get; private set; } = new("", null);

    public static int TargetIndex => sceneList.Count - 1;

    public static string Prev() => PrevScene.Scene;

    /// <summary>The root of a scene's interface calls it when it starts, and gets the scene's parameter.</summary>
    public static Json? InitScene(string scene)
    {
        if (sceneList.Count == 0)
            sceneList.Add(new(scene, null));
        var entry = sceneList[^1];
        if (entry.Scene != scene)
            LogTools.Error($"Scene no match history:{entry.Scene}->{scene}");
        CurrentScene = scene;
        wait = false;
        Resource.EndSceneChange();
        return entry.Param;
    }

    public static void Jump(string scene, Json? param = null)
    {
        if (wait || scene == CurrentScene)
            return;
        LogTools.Process("Scene {0} jump", [scene]);
        Change(() =>
        {
            sceneList.Add(new(scene, param));
            Report("jumpScene", scene, "param", TextOf(param));
        });
    }

    public static void Back()
    {
        if (wait || TargetIndex < 1)
            return;
        Change(() =>
        {
            sceneList.RemoveAt(TargetIndex);
            Report("backScene", sceneList[^1].Scene, "front", PrevScene.Scene);
        });
    }

    /// <summary>Opens a scene in place of the current one, with the bundles that are loaded.</summary>
    public static void Replace(string scene, Json? param = null)
    {
        if (wait || sceneList.Count == 0)
            return;
        try
        {
            Scenes.Open(scene);
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, $"the scene \"{scene}\" cannot be opened");
            Project.CurrentPage?.Send(SystemMessage.Error, ChangeFailed);
            return;
        }
        wait = true;
        sceneList[^1] = new(scene, param);
        GameCenter.single.ClearLoop();
        LogTools.Process("Scene {0} replace", [scene]);
        Report("replaceScene", scene, "param", TextOf(param));
    }

    internal static void Clear()
    {
        sceneList.Clear();
        CurrentScene = "";
        PrevScene = new("", null);
        wait = false;
    }

    /// <summary>In the queue's next pass: alters the stack, and opens the scene that is then on top.</summary>
    private static void Change(Action alterStack) =>
        ProjectUpdateManager.single.Post(() =>
        {
            // Of two requests in one frame, a double click for example, the first one counts.
            if (wait)
                return;
            U[] stackBefore = [.. sceneList];
            var previousBefore = PrevScene;
            var timers = GameCenter.single.ClearLoop();
            wait = true;
            PrevScene = sceneList.LastOrDefault(PrevScene);
            alterStack();
            Resource.BeginSceneChange();
            Project.ChangeScene(sceneList[^1].Scene, sceneList[^1].Param, Undo);

            void Undo()
            {
                sceneList.Clear();
                sceneList.AddRange(stackBefore);
                PrevScene = previousBefore;
                Resource.UndoSceneChange();
                GameCenter.single.RestoreLoop(timers);
                wait = false;
                Project.CurrentPage?.Send(SystemMessage.Error, ChangeFailed);
            }
        });

    private static string TextOf(Json? param) => param?.ToString() ?? "null";

    private static void Report(string name, string scene, string key, string value) =>
        AnalyticsManager.Event(name, new Dictionary<string, object?> { ["scene"] = scene, [key] = value });
}
