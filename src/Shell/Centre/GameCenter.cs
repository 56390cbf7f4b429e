namespace Kiv;

using Game;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The one component that lives as long as the program. It runs the managers, and on it run all timers and routines
/// that no scene may end.
/// </summary>
public sealed partial class GameCenter : Component
{
    private readonly List<GameManager> _managerList = [];

    /// <summary>The places of a new team.</summary>
    public static int TeamMaxNum;

    public static SceneObject GO { get; private set; } = null!;

    /// <summary>Set once the centre is there: its own creation hook cannot use it yet.</summary>
    public static GameCenter single { get; private set; } = null!;

    /// <summary>Creates the game centre, once a process: after the stage began, before the first scene.</summary>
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
        Stage.At(FrameStep.Drawing, single.TakePictures, order: int.MaxValue);
        foreach (var manager in Global.GameManagers)
            single.RegisterManager(manager);
        LogTools.Process("Game start");
    }

    /// <summary>From now on the manager has its turn in every frame, after those that were there before.</summary>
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
    /// One turn for each manager. A turn that waits for something holds back those behind it, but not the next frame,
    /// which begins with the first manager again. An error ends this round only.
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
