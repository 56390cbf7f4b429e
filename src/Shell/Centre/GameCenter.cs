namespace Kiv;

using Game;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The persistent root component. It updates the managers, and runs the timers and routines that must survive scene
/// changes.
/// </summary>
public sealed partial class GameCenter : Component
{
    private readonly List<GameManager> _managerList = [];

    /// <summary>The maximum number of members of a new team.</summary>
    public static int TeamMaxNum;

    public static SceneObject GO { get; private set; } = null!;

    /// <summary>Assigned after the component is created, so its own creation hook cannot use it.</summary>
    public static GameCenter single { get; private set; } = null!;

    /// <summary>
    /// Creates the game centre. Call once per process, after the stage starts and before the first scene.
    /// </summary>
    public static void Init()
    {
        Composition.Connect();
        GO = new("Game");
        GO.Persist();
        CacheTools.LoadData();
        single = GO.Add<GameCenter>();
        NetworkPump.Create();
        single.InitAudio();
        single.InitScreen();
        SystemInput.Init();
        Stage.At(FrameStep.Drawing, single.SaveScreenshots, order: int.MaxValue);
        foreach (var manager in Global.GameManagers)
            single.RegisterManager(manager);
        LogTools.Process("Game start");
    }

    /// <summary>Adds a manager to the per-frame update. Managers update in order of registration.</summary>
    public void RegisterManager(GameManager manager)
    {
        _managerList.Add(manager);
        manager.OnInit();
    }

    protected override void WhenCreated() => ListenToApp();

    protected override void EachFrame() => _ = RunManagers();

    protected override void WhenDestroyed()
    {
        StopListening();
        foreach (var manager in _managerList)
            manager.OnDestroy();
    }

    /// <summary>
    /// Updates each manager once. An update that awaits delays the managers after it, but not the next frame, which
    /// starts again with the first manager. An exception aborts only this pass.
    /// </summary>
    private async Task RunManagers()
    {
        try
        {
            for (var i = 0; i < _managerList.Count; i++)
                await _managerList[i].OnUpdate();
        }
        catch (Exception e)
        {
            PlatformLog.Error(e, "a manager failed in this frame");
        }
    }
}
