namespace Game;

using Core.Defines;

/// <summary>
/// The world as it was before the first frame, once more: a peer that catches up, a replay that begins again or jumps
/// in time. It must come out exactly as the first time, so everything that takes part is set back and the same steps
/// follow.
/// </summary>
public partial class GameCore
{
    /// <summary>The map's elements; none for a map that comes as a list.</summary>
    private object?[]? _elements;

    /// <summary>
    /// Only the drawing of the map fills the roads. Buildings add to them, so they are kept as they were before.
    /// </summary>
    private int[][]? _roads;

    private void KeepSetUp(object?[]? elements)
    {
        _elements = elements;
        _roads ??= GameModule.RoadModule.ExportRoads();
    }

    /// <summary>
    /// Takes everything off the map and reports it to the view. No frame is played meanwhile, and none that waits will
    /// be.
    /// </summary>
    protected void EmptyWorld(CoreMapHandle? view)
    {
        GameModule.FrameModule.OnInit();
        // What happened in this world is told before it is gone, and not as news of the next one.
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
        foreach (var players in Modules.GetAll().OfType<GameAgents>())
            players.Restart();
        GameModule.RoadModule.Refresh(_roads);
        _isReady = false;
    }

    protected void RebuildWorld() =>
        GameModule.FrameModule.WithoutFrames(() =>
        {
            var seenBy = GamePlayerModule.gamePlayer?.userId;
            ResetWorld();
            SetMap(_givenMap);
            if (_elements is null)
                RenderOnline();
            else
                RenderLocal(_elements);
            RegisterEvents(_rawEvents);
            Ready();
            if (seenBy is not null)
                SetPlayer(seenBy);
        });
}
