namespace Game.Spaces;

using Kiv;

// For a scene whose account or map is ready later than its terrain: each of them reports the scene ready once more.
public abstract partial class CoreGameSpace
{
    public bool account { get; private set; }
    public bool map { get; private set; }
    public bool ready { get; private set; }

    public void AccountFinish()
    {
        LogTools.Process("AccountFinish");
        account = true;
        CheckReady();
    }

    public void MapFinish()
    {
        LogTools.Process("MapFinish");
        map = true;
        CheckReady();
    }

    public void Restart() => account = map = false;

    public void GameReady()
    {
        ready = true;
        View.GridTerrain.OpenDataSync();
    }

    public void OpenSync() => View.GridTerrain.OpenSync();

    public void CloseSync() => View.GridTerrain.CloseSync();

    public void CloseDataSync() => View.GridTerrain.CloseDataSync();

    private void CheckReady()
    {
        if (render)
            UiReady();
    }
}
