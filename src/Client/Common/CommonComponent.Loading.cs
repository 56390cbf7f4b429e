namespace project.core.component;

using Game.Managers;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.view;

// The cover between two scenes. The page that leaves calls ReadyJump, the page that comes calls Ready, and when the cover
// has gone the component raises LoadEnd.
public sealed partial class CommonComponent
{
    private const float CoverSeconds = 1.5f;

    /// <summary>The scenes change, or the loading view hides this one. The castle has none.</summary>
    public bool IsCovered =>
        History.wait
        || (Page.state.Has(COMPONENT_KEY) && (state[Keys.ReadyJumpShow].Flag || state[Keys.LoadingEnd].Flag));

    /// <summary>Covers the scene that is about to be left, with the next tip.</summary>
    public void ReadyJump()
    {
        state
            .With(Keys.LoadingEnd, false)
            .With(Keys.LoadingEndTime, 0)
            .With(Keys.LoadingProcess, 0)
            .With(Keys.LoadingProcessText, "");
        state[Keys.TipInfo] = TipTools.Next();
        Set(Keys.ReadyJumpShow, true);
    }

    /// <summary>The scene is loaded: the cover goes in a moment.</summary>
    public void Ready() => Ready(CoverSeconds);

    /// <summary>The same with a custom delay; battles use a shorter one.</summary>
    public void Ready(float coverSeconds)
    {
        state[Keys.LoadingEndTime] = Stage.Clock.Time + coverSeconds;
        state[Keys.ReadyJumpShow] = false;
        Set(Keys.LoadingEnd, true);
    }

    /// <summary>Keeps the scene covered until <see cref="Ready"/>.</summary>
    public void Wait() => Set(Keys.LoadingEnd, true);

    /// <summary>Keeps the scene covered and shows a percentage. A null text keeps the last one.</summary>
    public void LoadingProcess(int process, string? text)
    {
        process = Math.Clamp(process, 0, 100);
        LogTools.Log(
            "[加载进度] Common.LoadingProcess 收到 process={0} text={1} t={2:F3}",
            [process, text, Stage.Clock.RealTime]
        );
        state[Keys.ReadyJumpShow] = false;
        state[Keys.LoadingProcess] = process;
        if (text is not null)
            state[Keys.LoadingProcessText] = text;
        Set(Keys.LoadingEnd, true);
    }

    /// <summary>Takes the cover away at once, without <see cref="Event.LoadEnd"/>.</summary>
    public void Uncover()
    {
        state
            .With(Keys.ReadyJumpShow, false)
            .With(Keys.LoadingEndTime, 0)
            .With(Keys.LoadingProcess, 0)
            .With(Keys.LoadingProcessText, "");
        Set(Keys.LoadingEnd, false);
    }

    /// <summary>A thin bar from 0 to 1 over the scene. 0 starts it anew, and at 1 it goes.</summary>
    public void Loading(float f)
    {
        if (f <= 0)
            state[Keys.IsLoading] = true;
        Set(Keys.Loading, f);
    }

    public void Loading(bool b) => Set(Keys.IsLoading, b);

    public void AddLoading(float f) => Loading(state[Keys.Loading].Float + f);

    public void WaitStart() => Set(Keys.IsWaiting, true);

    public void WaitEnd() => Set(Keys.IsWaiting, false);

    /// <inheritdoc cref="LoadingOverlay.Show"/>
    public void LoadingStart(string? text = null, Action? cancel = null) => LoadingOverlay.Show(text, cancel);

    public void LoadingEnd() => LoadingOverlay.Hide();

    private void InitLoadingEvents()
    {
        Page.OnEvent(Keys.Loading, UIEvent.End, () => Loading(false));
        Page.OnEvent(Keys.ShowLoading, UIEvent.End, OnCoverEnded);
        Page.Receive(SystemMessage.Process, (int process) => SetForPage(Keys.Process, process));
        Page.Receive(Message.Ready, () => Ready());
    }

    /// <summary>Says once that the account has reached a higher level.</summary>
    public void TellLevel()
    {
        if (!CacheTools.GetVal(GameSingleManager.LevelUpFlag, false, player: true))
            return;
        CacheTools.SetVal(GameSingleManager.LevelUpFlag, false, player: true);
        var level = GameSingleManager.single.GetUserAttr(ProfileAttr.Level);
        Toast.Info(Texts.Translate("MENU_LEVEL", level));
        Page.Trigger(Event.UserLevelUp, level);
    }

    private void OnCoverEnded()
    {
        Uncover();
        Page.Trigger(Event.LoadEnd);
        Arrivals.Show();
    }
}
