namespace Game;

using Core.Defines;

/// <summary>
/// Catch-up: rebuilds the world without a view and replays the whole frame history as fast as possible. Live frames
/// wait in the inbox until it is done.
/// </summary>
public partial class PlayGameCore
{
    private int _replayCurrent;
    private int _replayTarget;

    /// <summary>
    /// The inbox of the present world. <see cref="_inbox"/> is another one while a newer history waits for the main thread: its frames are
    /// for the world that this one will build.
    /// </summary>
    private FrameInbox _worldInbox = null!;

    /// <summary>The game time reached before a catch-up. Notices up to that time are not shown again.</summary>
    private int _playedUntil = -1;

    /// <summary>A peer for whom so many frames (5 s) wait at once plays them without the view.</summary>
    private const int LongBacklog = 25;

    /// <summary>
    /// Until the view may miss some again. It builds all elements anew each time, and a hostile master can send many frames at once again
    /// and again.
    /// </summary>
    private const float SecondsBetweenBacklogs = 5;

    /// <summary>The view that waits until the missed frames are played. Belongs to the thread that plays them.</summary>
    private CoreMapHandle? _waitingView;

    /// <summary>When the view got the world back, by the main thread's clock.</summary>
    private float _shownSince = float.NegativeInfinity;

    /// <summary>The main thread's seconds. They stand still while it is busy with the view.</summary>
    private volatile float _seconds;

    /// <summary>Whoever was away still has to learn what lasts.</summary>
    protected override bool IsOld(MatchNotice notice) =>
        RunTime <= _playedUntil
        || (
            _waitingView is not null
            && notice is not (MatchNotice.Production or MatchNotice.DoubleGold or MatchNotice.Surrender)
        );

    public void DestroyForReplay()
    {
        Frames.WithoutFrames(() =>
        {
            ShowWorld();
            _playedUntil = Math.Max(_playedUntil, RunTime);
        });
        EmptyWorld(_replayNormalTransfer);
        // A master that was cut off has hashed frames that nobody else plays. It may become master again.
        _hashes.Clear();
    }

    public void PrepareReplay(int frameCount)
    {
        GameModule.RecordModule.Create();
        RebuildWorld();
        UnseatLeavers();
        _replayCurrent = 0;
        _replayTarget = frameCount;
    }

    /// <summary>Plays the next frames; true when all are played.</summary>
    public bool TickReplay(int batchSize, out float progress)
    {
        var until = (int)Math.Min((long)_replayCurrent + batchSize, _replayTarget);
        for (; _replayCurrent < until; _replayCurrent++)
            Frames.AdvanceFrameDirectly(_replayCurrent, GameModule.RecordModule.GetFrame(_replayCurrent));
        progress = _replayTarget < 1 ? 1 : (float)until / _replayTarget;
        return until >= _replayTarget;
    }

    public void FinishReplay()
    {
        Frames.WithoutFrames(() =>
        {
            Logic.SetTransfer(_replayNormalTransfer);
            Logic.Refresh();
            Logic.SetTransfer(_thread ? _replayThreadTransfer : _replayNormalTransfer);
        });
        _worldInbox.Open();
        if (_thread)
            _inbox.TakeAll(Frames.AddFrame);
    }

    /// <summary>Plays all frames at once.</summary>
    public void HandleAllFrameRefresh(int frameCount)
    {
        DestroyForReplay();
        PrepareReplay(frameCount);
        while (!TickReplay(int.MaxValue, out _)) { }
        FinishReplay();
    }

    /// <summary>
    /// The frames that a peer has missed arrive together. With the view, their hits, captures and news would burst over the
    /// map at once, so it gets the world only as it is afterwards.
    /// </summary>
    private void HideBacklog()
    {
        var waiting = Frames.WaitingFrames;
        if (waiting == 0)
        {
            ShowWorld();
        }
        else if (
            waiting >= LongBacklog
            && !Master
            && _seconds - _shownSince >= SecondsBetweenBacklogs
            && Logic.transfer is { } view
        )
        {
            Logic.RemoveFromView();
            Logic.SetTransfer(null);
            _waitingView = view;
            InvokeCallback(callback => callback.OnBacklog(waiting));
        }
    }

    private void ShowWorld()
    {
        if (_waitingView is not { } view)
            return;
        _waitingView = null;
        _shownSince = _seconds;
        Logic.SetTransfer(view);
        Logic.Refresh();
        InvokeCallback(callback => callback.OnBacklog(0));
    }
}
