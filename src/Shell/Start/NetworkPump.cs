namespace Kiv;

using Hexmarch.Engine;
using Kiv.Halvex;

/// <summary>Drives the network from the engine's frames, whatever scene is open. It does nothing before the network's first use.</summary>
internal sealed class NetworkPump : Component
{
    public static void Create()
    {
        var holder = new SceneObject("HalvexBack");
        holder.Persist();
        holder.Add<NetworkPump>();
    }

    protected override void WhenCreated()
    {
        App.Paused += OnPaused;
        App.Quitting += OnQuitting;
    }

    protected override void EachFrame() => DispatchManager.DM?.Update(Stage.Clock.RealDelta);

    protected override void WhenDestroyed()
    {
        App.Paused -= OnPaused;
        App.Quitting -= OnQuitting;
    }

    private static void OnPaused(bool isPaused) => DispatchManager.DM?.OnPause(isPaused);

    private static void OnQuitting() => DispatchManager.DM?.OnQuit();
}
