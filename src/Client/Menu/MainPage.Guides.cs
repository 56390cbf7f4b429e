namespace project.game.page;

using Game.Managers;
using Hexmarch;
using Kiv;
using project.game.define;
using project.game.request;

// The list of lessons, the two guides of a first visit, and the badges that no other page of the menu keeps.
public sealed partial class MainPage
{
    private const string LessonType = "single";

    /// <summary>The player comes back from a lesson, so their list opens when the loading view has gone.</summary>
    private bool _fromGuideDialog;

    private static Json Lessons => Define.LoadData(SingleMapData.type, SingleMapData.fields);

    public void RefreshGuideBadge()
    {
        var finished = GameSingleManager.single.GetFinishedGuides();
        Guide.SetBadge("guide", Lessons.Count(lesson => !finished.Contains(lesson["id"].Int)));
    }

    public void OpenGuideDialog(Action? onClose)
    {
        // A player who has seen the list needs no tip that points at it.
        GameSingleManager.single.SetGuideDone(Global.LessonsGuide);
        View?.ShowGuideDialog(
            Lessons,
            GameSingleManager.single.GetFinishedGuides(),
            onConfirm: id => OpenLesson(id, BattleScene),
            onClose,
            onEdit: Common.IsEditor() ? id => OpenLesson(id, EditorScene) : null
        );
    }

    /// <summary>Points a new player at the lessons. The tour follows when their list is closed.</summary>
    public void FirstTip() =>
        Guide.ShowGuide(
            Global.LessonsGuide,
            finish: ShowFirstTip,
            new Dictionary<string, Action> { ["main-guide"] = () => OpenGuideDialog(onClose: ShowFirstTip) }
        );

    /// <summary>The tour of the menu. It takes the player's clicks, so it opens and closes the pages on its way itself.</summary>
    public void ShowFirstTip() =>
        Guide.ShowGuide(
            Global.TourGuide,
            finish: null,
            new Dictionary<string, Action>
            {
                ["main-character"] = () => Page.Click(SHOW_UNIT_LIST_PAGE),
                ["select-character"] = () => Page.Click(SHOW_UNIT_LIST_PAGE, 0),
                ["levelup-character"] = () => Page.Event(SHOW_UNIT_PAGE, UIEvent.Upgrade),
                ["back-character"] = () => Page.Event(SHOW_UNIT_PAGE, UIEvent.Close),
                ["back-character-list"] = () => Page.Event(SHOW_UNIT_LIST_PAGE, UIEvent.Close),
                ["main-start"] = () => StartCampaignMap(state[CURRENT_CHALLENGE_INFO]),
            }
        );

    private void InitGuideEvents()
    {
        Page.OnClick(NEW_GUIDE, () => OpenGuideDialog(onClose: null));
        Page.Receive(SystemMessage.GetCount, (Json counter) => ShowCount(counter));
        Page.Receive(
            SystemMessage.EventNotice,
            (Json notice) =>
            {
                if (notice["target"].Text == "message")
                    Guide.AddBadge("email");
            }
        );
    }

    private void OpenLesson(int id, string scene) => GameRequest.SelectSingleMap(id, _ => JumpTo(scene));

    private void ShowCount(Json counter)
    {
        LogTools.Info("GetCount: {0}", [counter]);
        if (counter["target"].Text == "friend")
            Guide.SetBadge("friend-apply", counter["count"].Int);
        else if (counter["target"].Text == "message")
            Guide.InitBadge("email", counter["count"].Int);
    }
}
