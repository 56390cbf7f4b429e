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

    /// <summary>Each entry starts a piece of work; the next one waits until it is done.</summary>
    public ConcurrentQueue<Func<Task>> Queue { get; } = new();

    public void OnInit() { }

    public void OnDestroy() { }

    /// <summary>
    /// Everything that waits, and what is posted meanwhile. After a failure the rest waits for the next frame.
    /// </summary>
    public async Task OnUpdate()
    {
        while (Queue.TryDequeue(out var work))
            await work();
    }

    public void Post(Action work) =>
        Queue.Enqueue(() =>
        {
            work();
            return Task.CompletedTask;
        });

    /// <summary>Wraps a callback that is called on a network thread.</summary>
    public Action<T> OnMainThread<T>(Action<T> callback) => value => Post(() => callback(value));

    // News for the page that is shown when their turn comes.
    public void Send(SystemValue key) => Post(() => Project.CurrentPage?.Send(key));

    public void Send(SystemValue key, string obj) => Post(() => Project.CurrentPage?.Send(key, obj));

    public void Send(SystemValue key, bool obj) => Post(() => Project.CurrentPage?.Send(key, obj));

    public void Send(SystemValue key, float obj) => Post(() => Project.CurrentPage?.Send(key, obj));

    public void Send(SystemValue key, int obj) => Post(() => Project.CurrentPage?.Send(key, obj));

    public void Send(SystemValue key, Json obj) => Post(() => Project.CurrentPage?.Send(key, obj));

    public void Send(SystemValue key, SceneObject obj) => Post(() => Project.CurrentPage?.Send(key, obj));

    public void Send(SystemValue key, object? obj) => Post(() => Project.CurrentPage?.Send(key, obj));

    public void WaitSeconds(float time, Action CB) => Post(() => GameCenter.single.WaitSeconds(time, CB));

    /// <summary>The timer is there at once and begins to run with the next frame.</summary>
    public LoopTimer GlobalLoop(float time, Action CB)
    {
        var timer = GameCenter.single.GlobalLoop(time, null);
        Post(() => timer.Restart(CB));
        return timer;
    }

    /// <summary>The player is logged in: the page hears who he is and is asked whether his name was verified.</summary>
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
    /// Opens a scene in place of the present one: that of the bundle, if there is one, else the one of this name.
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
