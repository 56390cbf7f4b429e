namespace project.game.page;

using Game.Managers;
using Kiv;
using project.core.view;
using project.game.request;

/// <summary>The list of lessons, and the two guides of a first visit.</summary>
public sealed class Lessons : MenuPart
{
    [EventKey]
    private const string NEW_GUIDE = "newGuide",
        START_TOUR = "startTour";

    public Lessons(Menu menu)
        : base(menu)
    {
        Page.OnClick(NEW_GUIDE, () => OpenGuideDialog(onClose: null));
        Page.OnClick(START_TOUR, RepeatTour);
    }

    protected internal override void OnProfileChange() => RefreshGuideBadge();

    public void OpenGuideDialog(Action? onClose)
    {
        // A player who has seen the list needs no tip that points at it.
        GameSingleManager.single.SetGuideDone(Global.LessonsGuide);
        View?.ShowGuideDialog(
            LessonEntry.Rows,
            GameSingleManager.single.GetFinishedGuides(),
            onConfirm: id => OpenLesson(id, Menu.BattleScene),
            onClose,
            onEdit: Common.IsEditor() ? id => OpenLesson(id, Menu.EditorScene) : null
        );
    }

    /// <summary>The list of lessons for whoever is new or comes back from one. The tour follows when it is closed.</summary>
    public void OpenBeforeTour() => OpenGuideDialog(onClose: ShowFirstTip);

    /// <summary>Points a new player at the lessons.</summary>
    public void FirstTip() =>
        Guide.ShowGuide(
            Global.LessonsGuide,
            finish: ShowFirstTip,
            new Dictionary<string, Action> { ["main-guide"] = OpenBeforeTour }
        );

    /// <summary>The tour of the menu. It takes the player's clicks, so it opens and closes the pages on its way itself.</summary>
    public void ShowFirstTip()
    {
        var actions = TourActions();
        actions[Global.UpgradeStop] = Menu.Get<CommanderPage>().UpgradeCommander;
        Guide.ShowGuide(Global.TourGuide, callbacks: actions, skip: CloseTourPages);
    }

    /// <summary>From the handbook. It only tells of upgrades: who comes back to it has gold to lose.</summary>
    private void RepeatTour()
    {
        Menu.Get<Handbook>().Close();
        Guide.ShowGuide(Global.TourGuide, callbacks: TourActions(), skip: CloseTourPages, again: true);
    }

    private Dictionary<string, Action> TourActions() =>
        new()
        {
            ["main-character"] = Menu.Open<CommanderListPage>,
            ["select-character"] = () => Menu.Get<CommanderPage>().Open(0),
            ["back-character"] = Menu.Back,
            ["back-character-list"] = Menu.Back,
            ["main-start"] = Menu.Get<CampaignMaps>().StartCurrent,
        };

    private void CloseTourPages() => Menu.Close(Menu.Get<CommanderListPage>());

    private void RefreshGuideBadge()
    {
        var finished = GameSingleManager.single.GetFinishedGuides();
        Guide.SetBadge("guide", LessonEntry.Rows.Count(lesson => !finished.Contains(lesson["id"].Int)));
    }

    private void OpenLesson(int id, string scene) => GameRequest.SelectSingleMap(id, _ => Menu.JumpTo(scene));
}
