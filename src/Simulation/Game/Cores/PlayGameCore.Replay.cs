namespace Game;

/// <summary>
/// Catching up with all frames so far. The world begins again without a view and plays them as fast as it can; live
/// frames wait until it has reached them.
/// </summary>
public partial class PlayGameCore
{
    private bool _replaying;
    private int _replayCurrent;
    private int _replayTarget;

    /// <summary>The latest time of the match that was played here before a catch-up.</summary>
    private int _playedUntil = -1;

    protected override bool IsRepeating => RunTime <= _playedUntil;

    public void DestroyForReplay()
    {
        _inbox.IsOpen = false;
        Frames.WithoutFrames(() => _playedUntil = Math.Max(_playedUntil, RunTime));
        EmptyWorld(_replayNormalTransfer);
    }

    public void PrepareReplay(int frameCount)
    {
        GameModule.RecordModule.Create();
        RebuildWorld();
        UnseatLeavers();
        _replayCurrent = 0;
        _replayTarget = frameCount;
        _replaying = true;
    }

    /// <summary>Plays the next frames; true when all are played.</summary>
    public bool TickReplay(int batchSize, out float progress)
    {
        progress = 1;
        if (!_replaying)
            return true;
        var until = (int)Math.Min((long)_replayCurrent + batchSize, _replayTarget);
        for (; _replayCurrent < until; _replayCurrent++)
            Frames.AdvanceFrameDirectly(_replayCurrent, GameModule.RecordModule.GetFrame(_replayCurrent));
        if (_replayTarget >= 1)
            progress = (float)until / _replayTarget;
        _replaying = until < _replayTarget;
        return !_replaying;
    }

    public void FinishReplay()
    {
        Frames.WithoutFrames(() =>
        {
            Logic.SetTransfer(_replayNormalTransfer);
            Logic.Refresh();
            Logic.SetTransfer(_thread ? _replayThreadTransfer : _replayNormalTransfer);
        });
        _inbox.IsOpen = true;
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
}
