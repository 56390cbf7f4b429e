namespace project.game.page;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.view;
using project.game.component;
using project.game.request;

/// <summary>The tasks of a lesson. Most count one kind of action of the HUD; those about marching look at the map.</summary>
public sealed class LessonTasks : BattlePart
{
    [EventKey]
    private const string TEACH_HANDLE = "teachHandle";

    [StateKey]
    private const string JUMP_SHOW = "jumpShow",
        MARCHING = "marching",
        LINGERING = "lingering",
        LEARNT = "learnt",
        COURSE_OVER = "courseOver";

    /// <summary>A finished lesson stays uncovered for a moment, so that the player sees what the last action does.</summary>
    private const float LingerSeconds = 3;

    /// <summary>What a skill does to a building shows in its number, and that changes slowly.</summary>
    private const float SkillLingerSeconds = 9;

    private const string MarchWatch = "firstMarch";
    private const float WatchSeconds = 0.25f;

    private const string Order = "deploy",
        OrderKind = "deploy-",
        Route = "path";

    private TaughtMarch? _march;
    private StandingOrder? _clickedOrder;
    private int? _nextLesson;

    public LessonTasks(SinglePage battle)
        : base(battle)
    {
        Page.OnClick(
            TEACH_HANDLE,
            (int step) => Guide.ShowGuide(MapInfo["steps"][step]["key"].Text, finish: ShowLessonGuide)
        );
        Count(HandleComponent.Event.GoTo, "move");
        Count(HandleComponent.Event.BuildUp, "levelup");
        Count(HandleComponent.Event.UseSkill, "skill");
        Count(HandleComponent.Event.UseTool, "tool");
        Count(HandleComponent.Event.ItemUsed, "item");
        Count(HandleComponent.Event.Install, "install");
        Page.On(HandleComponent.Event.DeployRetain, RememberOrder);
        Page.On(HandleComponent.Event.DeployNumber, RememberOrder);
        Page.On(HandleComponent.Event.DeployTimer, RememberOrder);
        Page.On(HandleComponent.Event.PathSelect, (object? way) => _march?.FollowDrawnWay((Vector2Int[])way!));

        void Count(SystemValue hudEvent, string action) => Page.On(hudEvent, () => CountTask(action));
        void RememberOrder() => _clickedOrder = Handle.Get<OrderBar>().ChosenOrder;
    }

    /// <summary>Its result is shown. Whoever has done the last task leaves a battle that nobody has won, so it stands still.</summary>
    public bool IsOver => IsLesson && State[FINISH].Flag && !State[LINGERING].Flag;

    private Json OpenTask => MapInfo["steps"].FirstOrDefault(step => !step["finish"].Flag) ?? Json.Missing;

    protected internal override void OnMatchReady()
    {
        if (!IsLesson)
            return;
        foreach (var step in MapInfo["steps"])
            step.With("finish", false).With("current", 0);
        State[JUMP_SHOW] = true;
        if (HasTask(Order))
            _march = new(StandingOrder.Choices.Keys.FirstOrDefault(mode => HasTask(OrderKind + mode), ""));
        else if (HasTask(Route))
            _march = new(kind: null);
        else
            return;
        Page.Every(MarchWatch, WatchSeconds, WatchMarch);
    }

    private bool HasTask(string action) => TaskOf(action).Exists;

    private Json TaskOf(string action) =>
        MapInfo["steps"].FirstOrDefault(step => step["key"].Text == $"single-{Tables.RealId}-{action}") ?? Json.Missing;

    public void CountTask(string action)
    {
        if (!IsLesson || State[FINISH].Flag || TaskOf(action) is not { Exists: true } task || task["finish"].Flag)
            return;
        task["current"] = task["current"].Int + 1;
        if (task["current"].Int < task["number"].Int)
            Play(SoundType.Event);
        else
            MarkTask(task, isDone: true);
        if (!OpenTask.Exists)
            Finish(action == "skill" ? SkillLingerSeconds : LingerSeconds);
        Page.RefreshUI();
    }

    private void MarkTask(Json task, bool isDone)
    {
        if (!task.Exists || task["finish"].Flag == isDone)
            return;
        task["finish"] = isDone;
        if (isDone)
            Play(SoundType.Event);
        if (OpenTask is { Exists: true } next)
            Notify.ShowPersistent(next["name"].Text);
        else
            Notify.DismissPersistent();
        Page.RefreshUI();
    }

    /// <summary>
    /// The player shall see what the order does, so the lesson ends when its first troops arrive. Whoever stops it before has the
    /// task again.
    /// </summary>
    private void WatchMarch()
    {
        if (HasEnded || _march is not { } march)
            return;
        march.Look();
        if (march.HasArrived)
        {
            Finish();
            return;
        }
        var chosen = Handle.Get<OrderBar>().ChosenOrder;
        var hasChosen = chosen == _clickedOrder && march.IsTaught(chosen, Handle.Get<BuildList>().LargestRoom);
        foreach (var mode in StandingOrder.Choices.Keys)
            MarkTask(TaskOf(OrderKind + mode), march.IsOrdered || hasChosen);
        MarkTask(TaskOf(Order), march.IsOrdered);
        MarkTask(TaskOf(Route), march.IsMarching);
        var isMarching = !OpenTask.Exists;
        if (isMarching != State[MARCHING].Flag)
            Set(MARCHING, isMarching);
    }

    public void Finish(float lingerSeconds = LingerSeconds)
    {
        Set(FINISH, true);
        Play(SoundType.Finish);
        Page.CancelRound(MarchWatch);
        var lesson = Profile.GetSelectSingleMapId();
        var isNew = !Profile.GetFinishedGuides().Contains(lesson);
        Profile.FinishGuide(lesson);
        _nextLesson = LessonEntry.Read(LessonEntry.Rows, Profile.GetFinishedGuides()).Find(entry => entry.IsNext)?.Id;
        State
            .With(LEARNT, OpenTask.Exists ? "" : $"GUIDE_LEARNT_{lesson}")
            .With(BattleResult.HAS_NEXT, _nextLesson is not null)
            .With(COURSE_OVER, isNew && _nextLesson is null);
        State[LINGERING] = true;
        After(lingerSeconds, ShowGuidePanel);
    }

    /// <summary>Before the first move, the lesson's title stands there.</summary>
    public void ShowTask() => Notify.ShowPersistent(OpenTask["name"].Text);

    public void ShowLessonGuide() => Guide.ShowGuide(Global.LessonGuide(Tables.RealId));

    private void ShowGuidePanel()
    {
        Set(LINGERING, false);
        Overlays.Surprise();
        Get<BattleControls>().ApplySpeed();
        GuidePanel.Instance.Show(LessonEntry.Rows, Profile.GetFinishedGuides(), PlayLesson);
    }

    public void PlayNextLesson()
    {
        if (_nextLesson is { } next)
            PlayLesson(next);
    }

    private void PlayLesson(int id) => GameRequest.SelectSingleMap(id, _ => Get<BattleExits>().Reload());
}
