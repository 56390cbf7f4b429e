namespace project.game.page;

using Game.Spaces;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.view;

/// <summary>
/// Watches whether frames come. While none do, it covers the screen and says for whom the battle waits, and after a minute it gives
/// the battle up.
/// </summary>
public sealed class FrameWatch(SinglePage battle) : BattlePart(battle)
{
    private const string FRAME_MONITOR = "frameMonitor";

    /// <summary>Seconds without a frame until the screen is covered, and until the match is given up.</summary>
    internal const float FRAME_STALL_THRESHOLD = 2,
        FRAME_STALL_EXIT_THRESHOLD = 60;

    /// <summary>
    /// Seconds until the loading cover says for whom it waits, and until all members of a room should have loaded the map, slow
    /// computers too.
    /// </summary>
    private const float UsualLoading = 20,
        LongestLoading = 120;

    private int _lastGameTime;

    /// <summary>In scaled time, so a paused match is not stalled.</summary>
    private float _lastGameTimeChangeAt;

    /// <summary>
    /// The same in real time, by which the other players give up. The game's clock loses time in each long frame, and stands
    /// still while the computer sleeps.
    /// </summary>
    private TimeSpan _lastFrameAt;
    private TimeSpan _lastCheckAt;
    private bool _frameStalled;
    private double _stalledAt;
    private int _shownSecond;

    private static int GameTime => Game.Global.gameTime;
    private float SecondsWithoutFrame =>
        Math.Max(
            Stage.Clock.Time - _lastGameTimeChangeAt,
            IsOnline ? (float)(Uptime.Now - _lastFrameAt).TotalSeconds : 0
        );

    public void Start()
    {
        var buffer = Game.Global.FrameDelay / 1000f;
        Stop();
        NoteFrame(buffer);
        _lastCheckAt = Uptime.Now;
        LogTools.Action("[FrameMonitor] StartCheck: gameTime={0} buffer={1:F1}s", [GameTime, buffer]);
        Page.Round(FRAME_MONITOR, CheckFrames);
    }

    public void Stop()
    {
        Page.CancelRound(FRAME_MONITOR);
        ShowStall(false);
    }

    /// <summary>The battle is loaded here, and perhaps not yet elsewhere.</summary>
    protected internal override void OnMatchReady()
    {
        if (!IsOnline)
            return;
        NoteFrame();
        Page.Round(FRAME_MONITOR, WatchLoading);
    }

    protected internal override void OnDestroy() => Stop();

    /// <summary>Puts the cover with the seconds back over the one that a reconnect has shown.</summary>
    public void ShowAgain() => _shownSecond = 0;

    private void CheckFrames()
    {
        if (HasEnded)
        {
            Stop();
            return;
        }
        var hasOverslept = (Uptime.Now - _lastCheckAt).TotalSeconds > FRAME_STALL_EXIT_THRESHOLD;
        _lastCheckAt = Uptime.Now;
        // A frame that comes now is too late: the others have given up.
        if (SecondsWithoutFrame > FRAME_STALL_EXIT_THRESHOLD)
        {
            LogTools.Action("[FrameMonitor] timeout");
            GiveUp(hasOverslept ? "seat_gone" : NoHost);
            return;
        }
        if (GameTime != _lastGameTime)
        {
            NoteFrame();
            ShowStall(false);
        }
        // The first attempt to reconnect restarts this time, so only a frame may lift the cover.
        if (SecondsWithoutFrame > FRAME_STALL_THRESHOLD || BattleRoom.IsCutOff)
            ShowStall(true);
        if (_frameStalled)
            EachSecond(ref _shownSecond, ShowWait);
    }

    /// <param name="buffer">seconds until the frame is expected</param>
    public void NoteFrame(float buffer = 0)
    {
        _lastGameTime = GameTime;
        _lastGameTimeChangeAt = Stage.Clock.Time + buffer;
        _lastFrameAt = Uptime.Now + TimeSpan.FromSeconds(buffer);
    }

    private void ShowStall(bool isStalled)
    {
        if (isStalled == _frameStalled)
            return;
        _frameStalled = isStalled;
        if (isStalled)
        {
            LogTools.Warn("[FrameMonitor] stalled: gameTime={0}", [GameTime]);
            // A cut line is noticed before the first frames are due: the time without one is below 0 then.
            _stalledAt = Stage.Clock.RealTime - Math.Max(0, SecondsWithoutFrame);
            _shownSecond = 0;
        }
        else
        {
            LoadingOverlay.Hide();
        }
    }

    private void ShowWait() => LoadingOverlay.Show(StallText(), StopWaiting, "BATTLE_LEAVE");

    /// <summary>Why no frames come.</summary>
    private string StallText()
    {
        // A battle played alone waits only for a busy computer.
        if (!IsOnline)
            return "WAITING";
        var host = PlayerRoom.HostName();
        var waitsForHost = host != "" && !IsMaster && !BattleRoom.IsCutOff;
        return Waited(waitsForHost ? "ONLINE_WAITING_FOR_HOST" : "ONLINE_WAITING_FOR_FRAMES", _stalledAt, host);
    }

    /// <summary>The master's game may never say that the match begins, and the loading cover has no button.</summary>
    private void WatchLoading()
    {
        if (SecondsWithoutFrame > LongestLoading)
        {
            GiveUp(NoHost);
        }
        else if (SecondsWithoutFrame > UsualLoading)
        {
            ShowStall(true);
            EachSecond(ref _shownSecond, ShowWait);
        }
    }

    private void StopWaiting() => GiveUp("stopped_waiting");

    /// <summary>The reason when no frames have come for too long.</summary>
    private string NoHost => PlayerRoom.IsLocal() ? "master_loss" : "time_out";

    /// <summary>The host of a local battle cannot return to it.</summary>
    public void GiveUp(string reason)
    {
        Stop();
        Page.Trigger(SingleSystemEvent.Error, IsMaster && PlayerRoom.IsLocal() ? "no_network" : reason);
    }
}
