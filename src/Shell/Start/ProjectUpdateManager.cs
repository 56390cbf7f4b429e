namespace Kiv;

using System.Collections.Concurrent;
using Hexmarch;
using Hexmarch.Engine;
using Kiv.Halvex.Logic;

/// <summary>
/// The main-thread task queue: takes work from any thread and runs it in order. Code that must not change the scene in
/// mid-step posts its work here too.
/// </summary>
public sealed partial class ProjectUpdateManager : GameManager
{
    public static readonly ProjectUpdateManager single = new();

    /// <summary>Each entry starts a task; the next entry runs when that task has completed.</summary>
    public ConcurrentQueue<Func<Task>> Queue { get; } = new();

    public void OnInit() { }

    public void OnDestroy() { }

    /// <summary>
    /// Drains the queue, including work posted meanwhile. After an exception the rest runs in the next frame.
    /// </summary>
    public async Task OnUpdate()
    {
        while (Queue.TryDequeue(out var work))
            await work();
    }

    /// <summary>What follows waits until the task has completed.</summary>
    public void Enqueue(Func<Task> work) => Queue.Enqueue(work);

    public void Post(Action work) =>
        Enqueue(() =>
        {
            work();
            return Task.CompletedTask;
        });

    /// <summary>Wraps a callback that is called on a network thread.</summary>
    public Action<T> OnMainThread<T>(Action<T> callback) => value => Post(() => callback(value));

    // These messages go to the page that is current when they are dequeued.
    public void Send(SystemValue key) => Post(() => Project.CurrentPage?.Send(key));

    public void Send(SystemValue key, string obj) => Post(() => Project.CurrentPage?.Send(key, obj));

    public void Send(SystemValue key, bool obj) => Post(() => Project.CurrentPage?.Send(key, obj));

    public void Send(SystemValue key, float obj) => Post(() => Project.CurrentPage?.Send(key, obj));

    public void Send(SystemValue key, int obj) => Post(() => Project.CurrentPage?.Send(key, obj));

    public void Send(SystemValue key, Json obj) => Post(() => Project.CurrentPage?.Send(key, obj));

    public void Send(SystemValue key, SceneObject obj) => Post(() => Project.CurrentPage?.Send(key, obj));

    public void Send(SystemValue key, object? obj) => Post(() => Project.CurrentPage?.Send(key, obj));

    public void WaitSeconds(float time, Action CB) => Post(() => GameCenter.single.WaitSeconds(time, CB));

    /// <summary>Returns the timer at once; it starts when the queue is next drained.</summary>
    public LoopTimer GlobalLoop(float time, Action CB)
    {
        var timer = GameCenter.single.GlobalLoop(time, null);
        Post(() => timer.Restart(CB));
        return timer;
    }

    /// <summary>
    /// Sends the logged-in player's record to the page, then requests the real-name verification status.
    /// </summary>
    public void LogicSuccess(GamePlayer player, string nickname) =>
        Post(() =>
        {
            AnalyticsManager.Event("loginSuccess");
            Project.CurrentPage?.Send(SystemMessage.LoginSuccess, player.Instance ?? Json.Missing);
            Project.CurrentPage?.Trigger(SystemEvent.GetRealStatus);
        });

    public void LoadBundle(
        IReadOnlyList<BundleLoad> list,
        Action<Bundle?> callback,
        Action<float> notice,
        Action? failed = null
    ) => Post(() => Project.LoadBundle(list, callback, notice, failed));

    /// <summary>
    /// Replaces the current scene with the bundle's scene, or without a bundle with the scene of this name.
    /// </summary>
    public void LoadScene(string scene, Bundle? bundle, Action? failed = null) =>
        Post(() =>
        {
            if (bundle is not null)
                scene = bundle.SceneNames.First();
            LogTools.Log($"{scene}->{bundle is not null}");
            try
            {
                Scenes.Open(Path.GetFileNameWithoutExtension(scene));
            }
            catch (Exception error)
            {
                PlatformLog.Error(error, $"the scene \"{scene}\" cannot be opened");
                failed?.Invoke();
            }
        });
}
