namespace project.game.page;

using Kiv;

/// <summary>What a map does at its time: it ends, or a boss comes. Both are announced.</summary>
public sealed class BattleWarnings : BattlePart
{
    [EventKey]
    private const string TIME_OUT = "timeOut",
        BOSS_TIME_OUT = "bossTimeOut";

    /// <summary>Milliseconds until the first wave, and until the boss.</summary>
    [StateKey]
    internal const string WAIT_TIME = "waitTime",
        BOSS_TIME = "bossTime";

    /// <summary>The time limit in milliseconds, and the two clocks that show it.</summary>
    [StateKey]
    private const string COUNT_DOWN = "countDown",
        TIMER_MODE = "timerMode",
        TIME_LIMIT = "timeLimit";

    [StateKey]
    private const string BOSS_SHOW = "bossShow",
        BOSS_TEXT_SHOW = "bossTextShow",
        LAST_MINUTE = "lastMinute";

    private const int LastMinute = 60_000;
    private const float BossTextSeconds = 5.5f;

    public BattleWarnings(SinglePage battle)
        : base(battle)
    {
        State.With(TIMER_MODE, "normal").With(COUNT_DOWN, 0).With(WAIT_TIME, 0).With(BOSS_TIME, 0);
        Page.OnEvent(TIME_OUT, UIEvent.TimeOut, () => Set(WAIT_TIME, 0));
        Page.OnEvent(BOSS_TIME_OUT, UIEvent.TimeOut, AnnounceBoss);
    }

    private int RemainingTime => State[COUNT_DOWN].Int - Game.Global.gameTime;

    protected internal override void OnMatchReady()
    {
        if (Tables.TimeOut < 1)
            return;
        State[COUNT_DOWN] = Tables.TimeOut;
        // The clock of other maps counts up to a best time, and the limit stands below it.
        if (IsMatch)
            State[TIMER_MODE] = "countdown";
        else
            State[TIME_LIMIT] = true;
    }

    public void Hide() => State.With(BOSS_SHOW, false).With(BOSS_TEXT_SHOW, false);

    public void CheckCountdownUrgent()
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
        State[BOSS_TIME] = 0;
        Warn(isLastMinute: false);
    }

    /// <summary>The last minute begins, or else the boss of a campaign map arrives.</summary>
    private void Warn(bool isLastMinute)
    {
        State.With(LAST_MINUTE, isLastMinute).With(BOSS_SHOW, true);
        Set(BOSS_TEXT_SHOW, true);
        Play(SoundType.Boss);
        After(BossTextSeconds, () => Set(BOSS_TEXT_SHOW, false));
    }
}
