namespace project.game.page;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.view;
using project.game.component;
using project.game.request;

// The tasks of a lesson: each step counts one kind of action of the HUD.
public sealed partial class SinglePage
{
    /// <summary>A finished lesson stays uncovered for a moment, so that the player sees what the last action does.</summary>
    private const float LingerSeconds = 3;

    /// <summary>What a skill does to a building shows in its number, and that changes slowly.</summary>
    private const float SkillLingerSeconds = 9;

    private const string MarchWatch = "firstMarch";
    private const float WatchSeconds = 0.25f;

    /// <summary>An order whose troops do not arrive within this time counts all the same.</summary>
    private const float LongestMarch = 40;

    /// <summary>
    /// The player's troops that were under way at the last look, and their goals: what finds no room on its arrival turns
    /// back.
    /// </summary>
    private HashSet<(object Unit, Vector2Int Goal)> _marching = [];
    private float _marchDeadline;
    private int? _nextLesson;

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
        Count(HandleComponent.Event.ItemUsed, "item");
        Count(HandleComponent.Event.Install, "install");
        Count(HandleComponent.Event.PathSelect, "path");
        CountOrder(HandleComponent.Event.DeployRetain, "deploy-retain");
        CountOrder(HandleComponent.Event.DeployNumber, "deploy-number");
        CountOrder(HandleComponent.Event.DeployTimer, "deploy-timer");
        CountOrder(HandleComponent.Event.Deploy, "deploy", "deploy-retain", "deploy-number", "deploy-timer");

        void Count(SystemValue hudEvent, params string[] actions) =>
            Page.On(hudEvent, () => Array.ForEach(actions, FinishTask));

        // An order for which every building is too small sends nobody, and teaches nothing.
        void CountOrder(SystemValue hudEvent, params string[] actions) =>
            Page.On(
                hudEvent,
                () =>
                {
                    if (!Handle.Get<OrderBar>().IsOrderIdle)
                        Array.ForEach(actions, FinishTask);
                }
            );
    }

    private void StartLesson()
    {
        foreach (var step in MapInfo["steps"])
            step.With(Keys.Finish, false).With("current", 0);
        state[Keys.JumpShow] = true;
    }

    private void FinishTask(string action)
    {
        if (!IsLesson || state[Keys.Finish].Flag)
            return;
        var steps = MapInfo["steps"];
        var next = 0;
        foreach (var (index, step) in steps.Index())
        {
            if (step["key"].Text != $"single-{Tables.RealId}-{action}" || step["finish"].Flag)
                continue;
            Play(SoundType.Event);
            step["current"] = step["current"].Int + 1;
            step["finish"] = step["current"].Int >= step["number"].Int;
            if (step["finish"].Flag)
                next = index + 1;
        }
        var isMarch = action == "path" || action.StartsWith("deploy", StringComparison.Ordinal);
        if (next >= steps.Count && isMarch)
            AwaitMarch();
        else if (next >= steps.Count)
            Finish(action == "skill" ? SkillLingerSeconds : LingerSeconds);
        else if (next > 0)
            ShowStepTip(next);
        Page.RefreshUI();
    }

    /// <summary>The player shall see what the order does: the lesson ends when its first troops arrive.</summary>
    private void AwaitMarch()
    {
        Notify.DismissPersistent();
        _marching = [];
        _marchDeadline = Stage.Clock.Time + LongestMarch;
        Set(Keys.Marching, true);
        Page.Every(MarchWatch, WatchSeconds, WatchMarch);
    }

    private void WatchMarch()
    {
        var marching = BigGameService
            .single.Units.Where(unit => unit.State is { IsSelf: true, Move.Plan: [_, ..] })
            .Select(unit => ((object)unit.GetId(), unit.State.Move.Plan[^1]))
            .ToHashSet();
        if (_marching.IsSubsetOf(marching) && Stage.Clock.Time < _marchDeadline)
            _marching = marching;
        else if (!state[Keys.Finish].Flag)
            Finish();
    }

    private void ShowStepTip(int stepIndex)
    {
        if (MapInfo["steps"][stepIndex] is { Exists: true } step)
            Notify.ShowPersistent(step["name"].Text);
    }

    private void Finish(float lingerSeconds = LingerSeconds)
    {
        Set(Keys.Finish, true);
        Play(SoundType.Finish);
        Notify.DismissPersistent();
        if (!IsLesson)
            return;
        Page.CancelRound(MarchWatch);
        var lesson = Profile.GetSelectSingleMapId();
        Profile.FinishGuide(lesson);
        _nextLesson = LessonEntry.Read(Lessons.Rows, Profile.GetFinishedGuides()).Find(entry => entry.IsNext)?.Id;
        state
            .With(Keys.Marching, false)
            .With(Keys.Learnt, $"GUIDE_LEARNT_{lesson}")
            .With(Keys.CourseOver, _nextLesson is null);
        // The switch is kept for later battles, where a newcomer's plain drags would fail.
        Handle.Get<OrderBar>().TurnRouteOff();
        state[Keys.Lingering] = true;
        After(lingerSeconds, ShowGuidePanel);
    }

    private void ShowLessonGuide() => Guide.ShowGuide(Global.LessonGuide(Tables.RealId));

    private void ShowGuidePanel()
    {
        Set(Keys.Lingering, false);
        Overlays.Surprise();
        ApplySpeed();
        GuidePanel.Instance.Show(Lessons.Rows, Profile.GetFinishedGuides(), PlayLesson);
    }

    /// <summary>On with the next lesson; after the last one the menu goes on.</summary>
    private void GoOnLearning()
    {
        if (_nextLesson is { } next)
            PlayLesson(next);
        else
            Out();
    }

    private void PlayLesson(int id) => GameRequest.SelectSingleMap(id, _ => Reload());
}
