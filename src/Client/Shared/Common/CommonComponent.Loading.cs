namespace project.core.component;

using Hexmarch.Engine;
using Kiv;
using project.core.view;

// The cover between two scenes. The page that leaves calls ReadyJump, the page that comes calls Ready, and when the cover
// has gone the component raises LoadEnd.
public sealed partial class CommonComponent
{
    private const float CoverSeconds = 1.5f;
    private const string LevelUpFlag = "userLevelUp";

    /// <summary>Covers the scene that is about to be left, with the next tip.</summary>
    public void ReadyJump()
    {
        state
            .With("loadingEnd", false)
            .With("loadingEndTime", 0)
            .With("loadingProcess", 0)
            .With("loadingProcessText", "");
        state["tipInfo"] = TipTools.Next();
        Set("readyJumpShow", true);
    }

    /// <summary>The scene is loaded: the cover goes in a moment.</summary>
    public void Ready() => Ready(CoverSeconds);

    /// <summary>The same with a custom delay; battles use a shorter one.</summary>
    public void Ready(float coverSeconds)
    {
        state["loadingEndTime"] = Stage.Clock.Time + coverSeconds;
        state["readyJumpShow"] = false;
        Set("loadingEnd", true);
    }

    /// <summary>Keeps the scene covered until <see cref="Ready"/>.</summary>
    public void Wait() => Set("loadingEnd", true);

    /// <summary>Keeps the scene covered and shows a percentage. A null text keeps the last one.</summary>
    public void LoadingProcess(int process, string? text)
    {
        process = Math.Clamp(process, 0, 100);
        LogTools.Log(
            "[加载进度] Common.LoadingProcess 收到 process={0} text={1} t={2:F3}",
            [process, text, Stage.Clock.RealTime]
        );
        state["readyJumpShow"] = false;
        state["loadingProcess"] = process;
        if (text is not null)
            state["loadingProcessText"] = text;
        Set("loadingEnd", true);
    }

    /// <summary>Takes the cover away at once, without <see cref="Event.LoadEnd"/>.</summary>
    public void Uncover()
    {
        state
            .With("readyJumpShow", false)
            .With("loadingEndTime", 0)
            .With("loadingProcess", 0)
            .With("loadingProcessText", "");
        Set("loadingEnd", false);
    }

    /// <summary>A thin bar from 0 to 1 over the scene. 0 starts it anew, and at 1 it goes.</summary>
    public void Loading(float f)
    {
        if (f <= 0)
            state["isLoading"] = true;
        Set("loading", f);
    }

    public void Loading(bool b) => Set("isLoading", b);

    public void AddLoading(float f) => Loading(state["loading"].Float + f);

    public void WaitStart() => Set("isWaiting", true);

    public void WaitEnd() => Set("isWaiting", false);

    public void LoadingStart(string? text = null) => LoadingOverlay.Show();

    public void LoadingEnd() => LoadingOverlay.Hide();

    private void InitLoadingEvents()
    {
        Page.OnEvent("loading", UIEvent.End, () => Loading(false));
        Page.OnEvent("showLoading", UIEvent.End, OnCoverEnded);
        Page.Receive(SystemMessage.Process, (int process) => SetForPage("process", process));
        Page.Receive(Message.Ready, () => Ready());
    }

    private void OnCoverEnded()
    {
        Uncover();
        Page.Trigger(Event.LoadEnd);
        if (!CacheTools.GetVal(LevelUpFlag, false, player: false))
            return;
        CacheTools.SetVal(LevelUpFlag, false, player: false);
        Page.Trigger(Event.UserLevelUp, GetUser()["level"].Int);
    }
}
