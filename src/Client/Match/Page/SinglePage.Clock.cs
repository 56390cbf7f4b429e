namespace project.game.page;

using Game.Spaces;
using Hexmarch.Engine;
using Kiv;
using project.core.view;

// Timers of the battle page: the watchdog for stalled frames, the last-minute warning, and ending an online match
// after the program was suspended for too long.
public sealed partial class SinglePage
{
    private const string FRAME_MONITOR = "frameMonitor";

    /// <summary>Seconds without a frame until the screen is covered, and until the match is given up.</summary>
    private const float FRAME_STALL_THRESHOLD = 2,
        FRAME_STALL_EXIT_THRESHOLD = 60;
    private const float BACKGROUND_KILL_THRESHOLD = 60;
    private const int LastMinute = 60_000;
    private const float BossTextSeconds = 5.5f;

    /// <summary>The real time at which the program went to the background.</summary>
    private double? _bgEnterAt;
    private int _lastGameTime;

    /// <summary>In scaled time, so a paused match is not stalled.</summary>
    private float _lastGameTimeChangeAt;
    private bool _frameStalled;
    private double _stalledAt;

    private static int GameTime => Game.Global.gameTime;
    private int RemainingTime => state[Keys.CountDown].Int - GameTime;

    private void BindClock()
    {
        Page.OnEvent(Keys.TimeOut, UIEvent.TimeOut, () => Set(Keys.WaitTime, 0));
        Page.OnEvent(Keys.BossTimeOut, UIEvent.TimeOut, AnnounceBoss);
    }

    private void StartCheck()
    {
        var buffer = Game.Global.FrameDelay / 1000f;
        StopCheck();
        _lastGameTime = GameTime;
        _lastGameTimeChangeAt = Stage.Clock.Time + buffer;
        LogTools.Action("[FrameMonitor] StartCheck: gameTime={0} buffer={1:F1}s", [GameTime, buffer]);
        Page.Round(FRAME_MONITOR, CheckFrames);
    }

    private void StopCheck()
    {
        Page.CancelRound(FRAME_MONITOR);
        ShowStall(false);
    }

    private void CheckFrames()
    {
        if (HasEnded)
        {
            StopCheck();
            return;
        }
        if (GameTime != _lastGameTime)
        {
            _lastGameTime = GameTime;
            _lastGameTimeChangeAt = Stage.Clock.Time;
            ShowStall(false);
        }
        // Each attempt to reconnect restarts this time, so only a frame may lift the cover.
        var elapsed = Stage.Clock.Time - _lastGameTimeChangeAt;
        if (elapsed > FRAME_STALL_THRESHOLD || IsCutOff)
            ShowStall(true);
        if (_frameStalled)
            EachSecond(ref _stallSecond, ShowWait);
        if (elapsed <= FRAME_STALL_EXIT_THRESHOLD)
            return;
        LogTools.Action("[FrameMonitor] timeout");
        GiveUpWaiting(PlayerRoom.IsLocal() ? "master_loss" : "time_out");
    }

    private void ShowStall(bool isStalled)
    {
        if (isStalled == _frameStalled)
            return;
        _frameStalled = isStalled;
        if (isStalled)
        {
            LogTools.Warn("[FrameMonitor] stalled: gameTime={0}", [GameTime]);
            // The first frames have more time, which is not over yet when the cable is out.
            _stalledAt = Stage.Clock.RealTime - Math.Max(0, Stage.Clock.Time - _lastGameTimeChangeAt);
            _stallSecond = 0;
        }
        else
        {
            LoadingOverlay.Hide();
        }
    }

    private void CheckCountdownUrgent()
    {
        if (HasEnded || RemainingTime <= 0)
            return;
        if (RemainingTime <= LastMinute)
            Warn(isLastMinute: true);
        else
            After(1, CheckCountdownUrgent);
    }

    private void AnnounceBoss()
    {
        state[Keys.BossTime] = 0;
        Warn(isLastMinute: false);
    }

    /// <summary>The last minute begins, or else the boss of a campaign map arrives.</summary>
    private void Warn(bool isLastMinute)
    {
        state.With(Keys.LastMinute, isLastMinute).With(Keys.BossShow, true);
        Set(Keys.BossTextShow, true);
        Play(SoundType.Boss);
        After(BossTextSeconds, () => Set(Keys.BossTextShow, false));
    }

    private void OnAppPause() => _bgEnterAt = Stage.Clock.RealTime;

    private void OnAppResume()
    {
        if (_bgEnterAt is not { } since)
            return;
        _bgEnterAt = null;
        // An offline match does not advance while the program is suspended.
        if (!IsMatch || !IsOnline || !state[Keys.StartGame].Flag || HasEnded)
            return;
        var longestAbsence =
            state[Keys.TimerMode].Text == "countdown" ? RemainingTime / 1000f : BACKGROUND_KILL_THRESHOLD;
        if (Stage.Clock.RealTime - since >= longestAbsence)
            Page.Trigger(SingleSystemEvent.Error, "game_over");
    }
}
