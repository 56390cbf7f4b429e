namespace project.game.page;

using Hexmarch;
using Kiv;
using project.core.view;
using project.game.request;

/// <summary>The chosen workshop map: playing it, its ranks or battles, likes and feedback.</summary>
public sealed class WorkshopDetail : MenuPart
{
    [StateKey]
    public const string WORKSHOP_MAP_INFO = "workShopMapInfo";

    /// <summary>The shown tab of the dialog, the rows of a stage's leaderboard, and the questions about the map.</summary>
    [StateKey]
    private const string WORKSHOP_MAP_INFO_TYPE = "workShopMapInfoType",
        WORKSHOP_RANKS = "workShopRanks",
        WORKSHOP_FEEDBACK_SHOW = "workShopFeedbackShow",
        WORKSHOP_FEEDBACK_DATA = "workShopFeedbackData";

    /// <summary>The map whose picture fills the screen.</summary>
    [StateKey]
    private const string MAP_IMAGE_NO = "mapImageNo",
        MAP_IMAGE_FILE = "mapImageFile",
        MAP_IMAGE_SHOW = "mapImageShow";

    /// <summary>How many likes, keeps and follows wait for the backend, which may take seconds to fail.</summary>
    [StateKey]
    private const string WORKSHOP_PENDING = "workShopPending";

    [EventKey]
    private const string WORKSHOP_MAP_HANDLE = "workShopMapHandle",
        WORKSHOP_IMAGE_HANDLE = "workShopImageHandle",
        WORKSHOP_FEEDBACK_HANDLE = "workShopFeedbackHandle";

    private const string ThanksText = "谢谢支持！";

    public WorkshopDetail(Menu menu)
        : base(menu)
    {
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Click, (int index) => Choose(ShownMaps[index]));
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Switch, (string tab) => Set(WORKSHOP_MAP_INFO_TYPE, tab));
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Close, Close);
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Edit, () => Leave(Menu.EditorScene));
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Start, Play);
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Create, OpenRoom);
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Like, () => ToggleMark("like", MapRequest.LikeMap));
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Collect, () => ToggleMark("collect", MapRequest.CollectMap));
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Follow, () => Menu.Get<AuthorPage>().ToggleFollow(Chosen));
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Feedback, AskForFeedback);
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Select, (string author) => LeaveForAuthor(author));

        Page.OnClick(WORKSHOP_FEEDBACK_HANDLE, (string question, string mark) => MarkFeedback(question, mark));
        Page.OnEvent(WORKSHOP_FEEDBACK_HANDLE, UIEvent.Confirm, SendFeedback);
        Page.OnEvent(WORKSHOP_FEEDBACK_HANDLE, UIEvent.Cancel, () => Set(WORKSHOP_FEEDBACK_SHOW, false));
        Page.OnEvent(WORKSHOP_FEEDBACK_HANDLE, UIEvent.Close, () => Set(WORKSHOP_FEEDBACK_SHOW, false));

        Page.OnClick(WORKSHOP_IMAGE_HANDLE, () => ShowImage(Chosen["map_no"]));
        Page.OnEvent(WORKSHOP_IMAGE_HANDLE, UIEvent.Close, CloseImage);
        Rank.OnRankDataUpdated += ShowRanks;
    }

    private Json Chosen => State[WORKSHOP_MAP_INFO];
    private WorkshopLists Lists => Menu.Get<WorkshopLists>();
    private Json ShownMaps => Lists.MapsOf(Menu.Get<WorkshopPage>().Tab);

    public static void ThankIf(bool isSupport)
    {
        if (isSupport)
            Toast.Info(ThanksText);
    }

    public void Choose(Json map)
    {
        if (!map.IsObject)
            return;
        Lists.ShowAndStore(WORKSHOP_MAP_INFO, WorkshopStore.ChosenMap, map);
        RefreshDetail();
    }

    public void Close() => Set(WORKSHOP_MAP_INFO, Json.Null);

    /// <param name="file">of a map that comes with the game</param>
    public void ShowImage(Json mapNo, Json? file = null)
    {
        State[MAP_IMAGE_NO] = mapNo;
        State[MAP_IMAGE_FILE] = file is { Exists: true } ? file : "";
        Set(MAP_IMAGE_SHOW, true);
    }

    public void CloseImage() => Set(MAP_IMAGE_SHOW, false);

    /// <summary>Opens the map that the player left for a battle or the editor.</summary>
    public void LoadDetail()
    {
        State[WORKSHOP_MAP_INFO] = WorkshopStore.Object(WorkshopStore.ChosenMap);
        RefreshDetail();
        if (!IsOffline && Chosen["user"]["userId"] is { Exists: true } author)
            MapRequest.AuthorDetail(author.Text, RefreshStatistics);
    }

    /// <summary>Marks a request as pending and returns its callback, which applies the change on success.</summary>
    public Action<bool> TrackRequest(Action change)
    {
        Set(WORKSHOP_PENDING, State[WORKSHOP_PENDING].Int + 1);
        return succeeded =>
        {
            Set(WORKSHOP_PENDING, State[WORKSHOP_PENDING].Int - 1);
            if (succeeded)
                change();
        };
    }

    /// <summary>Loads the ranks of a stage, or the reports of a battle map.</summary>
    private void RefreshDetail()
    {
        LogTools.Data("Map", "Data", Chosen.ToString());
        Set(WORKSHOP_MAP_INFO_TYPE, "detail");
        if (Chosen["classes"].Text == WorkshopPage.StageTab)
        {
            Rank.SetCurrentRankKey(Chosen["rankKey"].Text);
            ShowRanks();
            Rank.GetRank(Chosen["rankKey"].Text);
        }
        else if (Chosen["classes"].Text == WorkshopPage.BattleTab)
        {
            var record = Menu.Main.Record;
            record.SetCurrentRecordKey(Chosen["map_no"].Text);
            record.GetRecord(Chosen["map_no"].Text);
        }
    }

    /// <summary>
    /// Updates a stored map's statistics after a battle. The backend has no request for one map, so they are
    /// taken from its author's page.
    /// </summary>
    private void RefreshStatistics(Json author)
    {
        var no = Chosen["map_no"].Text;
        if (author["list"].FirstOrDefault(map => map["map_no"].Text == no) is not { } fresh)
            return;
        Lists.ChangeKnownMaps(
            no,
            known =>
            {
                foreach (var key in fresh.Keys)
                    known[key] = fresh[key].Copy();
            }
        );
    }

    /// <summary>A defence is ranked by its score, any other stage by time.</summary>
    private void ShowRanks() => Set(WORKSHOP_RANKS, Rank.RanksWithResults(isByTime: Chosen["type"].Text != "defend"));

    /// <summary>Shows an alert when the map needs a newer version of the game.</summary>
    private bool IsPlayable()
    {
        if (WorkshopMaps.IsPlayable(Chosen))
            return true;
        ConfirmDialog.Alert("提示", "游戏版本过旧");
        return false;
    }

    private void Play()
    {
        if (!Chosen.IsObject || !IsPlayable())
            return;
        if (Chosen["classes"].Text == WorkshopPage.BattleTab)
            Page.Trigger(Event.Play, Chosen.Copy());
        else
            Leave(Menu.BattleScene);
    }

    // The dialog still takes clicks while it fades.
    private void Leave(string scene)
    {
        if (Chosen.IsObject)
            GameRequest.SelectCustomMap(Chosen, _ => Menu.JumpTo(scene));
    }

    private void OpenRoom()
    {
        if (Chosen.IsObject && IsPlayable())
            Page.Trigger(Event.OpenRoom, Chosen.Copy());
    }

    /// <summary>Likes or collects the chosen map, or takes that back. Nothing changes unless the backend agrees.</summary>
    private void ToggleMark(string mark, Action<string, bool, Action<bool>> request)
    {
        var no = Chosen["map_no"].Text;
        var isSet = !Chosen[mark].Flag;
        // Counted now, so that a double click counts once.
        var count = Chosen[$"{mark}_number"].Int + (isSet ? 1 : -1);
        request(
            no,
            isSet,
            TrackRequest(() =>
            {
                Lists.ChangeKnownMaps(no, known => known.With(mark, isSet).With($"{mark}_number", count));
                ThankIf(isSet);
            })
        );
    }

    private void LeaveForAuthor(string author)
    {
        Close();
        Menu.Get<AuthorPage>().ShowAuthor(author);
    }

    private void AskForFeedback() =>
        ConfirmDialog.AskIf(Chosen["feedback"].Flag, "重新反馈标题", "重新反馈内容", ShowFeedback);

    private void ShowFeedback()
    {
        string[] questions = ["创意", Chosen["classes"].Text == WorkshopPage.BattleTab ? "平衡" : "难度", "喜欢"];
        var marks = questions.Select(question => Json.Object().With("key", question).With("value", 0));
        State[WORKSHOP_FEEDBACK_DATA] = Json.List(marks);
        Set(WORKSHOP_FEEDBACK_SHOW, true);
    }

    private void MarkFeedback(string question, string mark)
    {
        foreach (var entry in State[WORKSHOP_FEEDBACK_DATA].Where(entry => entry["key"].Text == question))
            entry["value"] = int.Parse(mark);
        Page.RefreshUI();
    }

    private void SendFeedback()
    {
        var no = Chosen["map_no"].Text;
        var marks = State[WORKSHOP_FEEDBACK_DATA];
        if (marks.Any(entry => entry["value"].Int == 0))
        {
            Toast.Info("请选择");
            return;
        }
        MapRequest.Feedback(
            no,
            marks,
            succeeded =>
            {
                if (!succeeded)
                    return;
                Set(WORKSHOP_FEEDBACK_SHOW, false);
                Lists.ChangeKnownMaps(no, known => known["feedback"] = true);
                Toast.Info("谢谢你的反馈！");
            }
        );
    }

    /// <summary>A versus map is played in a room. Each comes with a copy of the map's record.</summary>
    public static class Event
    {
        public static readonly SystemValue Play = SystemValue.Gain;
        public static readonly SystemValue OpenRoom = SystemValue.Gain;
    }
}
