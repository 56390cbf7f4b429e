namespace project.game.page;

using Kiv;
using static project.game.page.SinglePage;

/// <summary>The last minute and the boss of a campaign map are announced.</summary>
public sealed class BattleWarnings : BattlePart
{
    private const int LastMinute = 60_000;
    private const float BossTextSeconds = 5.5f;

    public BattleWarnings(SinglePage battle)
        : base(battle)
    {
        Page.OnEvent(Keys.TimeOut, UIEvent.TimeOut, () => Set(Keys.WaitTime, 0));
        Page.OnEvent(Keys.BossTimeOut, UIEvent.TimeOut, AnnounceBoss);
    }

    private int RemainingTime => State[Keys.CountDown].Int - Game.Global.gameTime;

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
        State[Keys.BossTime] = 0;
        Warn(isLastMinute: false);
    }

    /// <summary>The last minute begins, or else the boss of a campaign map arrives.</summary>
    private void Warn(bool isLastMinute)
    {
        State.With(Keys.LastMinute, isLastMinute).With(Keys.BossShow, true);
        Set(Keys.BossTextShow, true);
        Play(SoundType.Boss);
        After(BossTextSeconds, () => Set(Keys.BossTextShow, false));
    }
}
