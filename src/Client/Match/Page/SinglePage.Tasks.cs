namespace project.game.page;

using Kiv;
using project.core.view;
using project.game.component;
using project.game.define;
using project.game.request;

// The tasks of a lesson: each step counts one kind of action of the HUD.
public sealed partial class SinglePage
{
    /// <summary>A finished lesson stays uncovered for a moment, so that the player sees what the last action does.</summary>
    private const float LingerSeconds = 2.5f;

    private void BindTasks()
    {
        Page.OnClick(
            Keys.TeachHandle,
            (int step) => Guide.ShowGuide(MapInfo["steps"][step]["key"].Text, finish: ShowLessonGuide)
        );
        Count(HandleComponent.Event.GoTo, "move");
        Count(HandleComponent.Event.BuildUp, "levelup");
        Count(HandleComponent.Event.UseSkill, "skill");
        Count(HandleComponent.Event.UseTool, "tool");
        Count(HandleComponent.Event.Install, "install");
        Count(HandleComponent.Event.PathSelect, "path");
        Count(HandleComponent.Event.DeployRetain, "deploy-retain");
        Count(HandleComponent.Event.DeployNumber, "deploy-number");
        Count(HandleComponent.Event.DeployTimer, "deploy-timer");
        Count(HandleComponent.Event.Deploy, "deploy", "deploy-retain", "deploy-number", "deploy-timer");

        void Count(SystemValue hudEvent, params string[] actions) =>
            Page.On(hudEvent, () => Array.ForEach(actions, FinishSingleTask));
    }

    private void StartLesson()
    {
        foreach (var step in MapInfo["steps"])
            step.With(Keys.Finish, false).With("current", 0);
        state[Keys.JumpShow] = true;
    }

    private void FinishSingleTask(string action)
    {
        if (IsLesson && !state[Keys.Finish].Flag)
            FinishTask($"single-{Tables.RealId}-{action}");
    }

    private void FinishTask(string key)
    {
        var steps = MapInfo["steps"];
        var next = 0;
        foreach (var (index, step) in steps.Index())
        {
            if (step["key"].Text != key || step["finish"].Flag)
                continue;
            Play(SoundType.Event);
            step["current"] = step["current"].Int + 1;
            step["finish"] = step["current"].Int >= step["number"].Int;
            if (step["finish"].Flag)
                next = index + 1;
        }
        if (next >= steps.Count)
            Finish();
        else if (next > 0)
            ShowStepTip(next);
        Page.RefreshUI();
    }

    private void ShowStepTip(int stepIndex)
    {
        if (MapInfo["steps"][stepIndex] is { Exists: true } step)
            Notify.ShowPersistent(step["name"].Text);
    }

    private void Finish()
    {
        Set(Keys.Finish, true);
        Play(SoundType.Finish);
        Notify.DismissPersistent();
        if (!IsLesson)
            return;
        Profile.FinishGuide(Profile.GetSelectSingleMapId());
        // The switch is kept for later battles, where a newcomer's plain drags would fail.
        Handle.TurnRouteOff();
        state[Keys.Lingering] = true;
        After(LingerSeconds, ShowGuidePanel);
    }

    private void ShowLessonGuide() => Guide.ShowGuide(Global.LessonGuide(Tables.RealId));

    private void ShowGuidePanel()
    {
        Set(Keys.Lingering, false);
        var lessons = Define.LoadData(SingleMapData.type, SingleMapData.fields);
        GuidePanel.Instance.Show(lessons, Profile.GetFinishedGuides(), PlayLesson, onSkip: Out);
    }

    private void PlayLesson(int id)
    {
        GuidePanel.Instance.Hide();
        GameRequest.SelectSingleMap(id, _ => Reload());
    }
}
