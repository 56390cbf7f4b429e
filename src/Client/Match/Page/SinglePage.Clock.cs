namespace project.game.page;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.view;

// Timers of the battle page: the watchdog for stalled frames and the last-minute warning.
public sealed partial class SinglePage
{
    private const string FRAME_MONITOR = "frameMonitor";

    /// <summary>Seconds without a frame until the screen is covered, and until the match is given up.</summary>
    private const float FRAME_STALL_THRESHOLD = 2,
        FRAME_STALL_EXIT_THRESHOLD = 60;
    private const int LastMinute = 60_000;
    private const float BossTextSeconds = 5.5f;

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

    private static int GameTime => Game.Global.gameTime;
    private float SecondsWithoutFrame =>
        Math.Max(
            Stage.Clock.Time - _lastGameTimeChangeAt,
            IsOnline ? (float)(Uptime.Now - _lastFrameAt).TotalSeconds : 0
        );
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
        NoteFrame(buffer);
        _lastCheckAt = Uptime.Now;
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
        var hasOverslept = (Uptime.Now - _lastCheckAt).TotalSeconds > FRAME_STALL_EXIT_THRESHOLD;
        _lastCheckAt = Uptime.Now;
        // A frame that comes now is too late: the others have given up.
        if (SecondsWithoutFrame > FRAME_STALL_EXIT_THRESHOLD)
        {
            LogTools.Action("[FrameMonitor] timeout");
            GiveUpWaiting(hasOverslept ? "seat_gone" : NoHost);
            return;
        }
        if (GameTime != _lastGameTime)
        {
            NoteFrame();
            ShowStall(false);
        }
        // The first attempt to reconnect restarts this time, so only a frame may lift the cover.
        if (SecondsWithoutFrame > FRAME_STALL_THRESHOLD || IsCutOff)
            ShowStall(true);
        if (_frameStalled)
            EachSecond(ref _stallSecond, ShowWait);
    }

    /// <param name="buffer">seconds until the frame is expected</param>
    private void NoteFrame(float buffer = 0)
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
            // The first frames have more time, which is not over yet when the cable is out.
            _stalledAt = Stage.Clock.RealTime - Math.Max(0, SecondsWithoutFrame);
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
}
