namespace Game;

using Core.Defines;

/// <summary>
/// Rebuilds the initial world, for a catch-up and for a replay that restarts or seeks. The result must equal the first
/// build exactly, so all state is reset and the same steps run again.
/// </summary>
public partial class GameCore
{
    /// <summary>The map's elements; null for a map that is built from a configuration list.</summary>
    private object?[]? _elements;

    /// <summary>
    /// The road graph as the map's loader filled it. It is saved because <see cref="Ready"/> splits roads at buildings.
    /// </summary>
    private int[][]? _roads;

    private void SaveSetUp(object?[]? elements)
    {
        _elements = elements;
        _roads ??= GameModule.RoadModule.ExportRoads();
    }

    /// <summary>
    /// Removes all objects and reports that to the view. Queued frames are dropped, and no frame runs meanwhile.
    /// </summary>
    protected void EmptyWorld(CoreMapHandle? view)
    {
        GameModule.FrameModule.OnInit();
        // Deliver the old world's notices now, so that they do not appear in the new one.
        RunTasks();
        GameModule.FrameModule.WithoutFrames(() =>
        {
            Logic.SetTransfer(view);
            Logic.Destroy();
            Logic.SetTransfer(null);
        });
    }

    protected void ResetWorld()
    {
        GameModule.FrameModule.OnInit();
        Logic.OnInit();
        foreach (var agents in Modules.GetAll().OfType<GameAgents>())
            agents.Restart();
        GameModule.RoadModule.Refresh(_roads);
        _isReady = false;
    }

    protected void RebuildWorld() =>
        GameModule.FrameModule.WithoutFrames(() =>
        {
            var watchedUser = GamePlayerModule.gamePlayer?.userId;
            ResetWorld();
            SetMap(_givenMap);
            if (_elements is null)
                RenderOnline();
            else
                RenderLocal(_elements);
            RegisterEvents(_rawEvents);
            Ready();
            if (watchedUser is not null)
                SetPlayer(watchedUser);
        });
}
