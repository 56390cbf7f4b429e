namespace Game;

/// <summary>
/// Catch-up: rebuilds the world without a view and replays the whole frame history as fast as possible. Live frames
/// wait in the inbox until it is done.
/// </summary>
public partial class PlayGameCore
{
    private bool _replaying;
    private int _replayCurrent;
    private int _replayTarget;

    /// <summary>The game time reached before a catch-up. Notices up to that time are not shown again.</summary>
    private int _playedUntil = -1;

    protected override bool IsRepeating => RunTime <= _playedUntil;

    public void DestroyForReplay()
    {
        _inbox.IsOpen = false;
        Frames.WithoutFrames(() => _playedUntil = Math.Max(_playedUntil, RunTime));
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
