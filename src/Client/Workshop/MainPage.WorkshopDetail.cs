namespace project.game.page;

using Hexmarch;
using Kiv;
using project.core.view;
using project.game.component;
using project.game.request;

// The chosen workshop map: playing it, its ranks or battles, likes and feedback.
public sealed partial class MainPage
{
    /// <summary>The rows of the chosen stage's leaderboard.</summary>
    [StateKey]
    private const string WORKSHOP_RANKS = "workShopRanks";

    /// <summary>How many likes, keeps and follows wait for the backend, which may take seconds to fail.</summary>
    [StateKey]
    private const string WORKSHOP_PENDING = "workShopPending";

    private const string ThanksText = "谢谢支持！";

    private Json ChosenMap => state[WORKSHOP_MAP_INFO];

    /// <summary>Loads the ranks of a stage, or the reports of a battle map.</summary>
    public void RefreshDetail()
    {
        LogTools.Data("Map", "Data", ChosenMap.ToString());
        Set(WORKSHOP_MAP_INFO_TYPE, "detail");
        if (ChosenMap["classes"].Text == StageTab)
        {
            Rank.SetCurrentRankKey(ChosenMap["rankKey"].Text);
            ShowWorkshopRanks();
            Rank.GetRank(ChosenMap["rankKey"].Text);
        }
        else if (ChosenMap["classes"].Text == BattleTab)
        {
            Record.SetCurrentRecordKey(ChosenMap["map_no"].Text);
            Record.GetRecord(ChosenMap["map_no"].Text);
        }
    }

    /// <summary>Opens the author and the map that the player left for a battle or the editor.</summary>
    public void LoadDetail()
    {
        state[USER_DETAIL] = CacheTools.GetObjVal(Stored.Author, "{}", player: false);
        state[USER_DETAIL_PAGE] = state[USER_DETAIL].Count > 0;
        state[WORKSHOP_MAP_INFO] = CacheTools.GetObjVal(Stored.ChosenMap, "{}", player: false);
        RefreshDetail();
        if (!IsOffline && ChosenMap["user"]["userId"] is { Exists: true } author)
            MapRequest.AuthorDetail(author.Text, RefreshMapStatistics);
    }

    public void ShowFeedback()
    {
        string[] questions = ["创意", ChosenMap["classes"].Text == BattleTab ? "平衡" : "难度", "喜欢"];
        var marks = questions.Select(question => Json.Object().With("key", question).With("value", 0));
        state[WORKSHOP_FEEDBACK_DATA] = Json.List(marks);
        Set(WORKSHOP_FEEDBACK_SHOW, true);
    }

    private void InitMapDetailEvents()
    {
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Click, (int index) => ChooseWorkshopMap(ShownMaps()[index]));
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Switch, (string tab) => Set(WORKSHOP_MAP_INFO_TYPE, tab));
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Close, () => Set(WORKSHOP_MAP_INFO, Json.Null));
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Edit, () => OpenChosenMap(EditorScene));
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Start, PlayChosenMap);
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Like, () => ToggleMark("like", MapRequest.LikeMap));
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Collect, () => ToggleMark("collect", MapRequest.CollectMap));
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Follow, () => ToggleFollow(ChosenMap));
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Feedback, AskForFeedback);
        Page.OnEvent(WORKSHOP_MAP_HANDLE, UIEvent.Select, (string author) => LeaveMapForAuthor(author));

        Page.OnClick(WORKSHOP_FEEDBACK_HANDLE, (string question, string mark) => MarkFeedback(question, mark));
        Page.OnEvent(WORKSHOP_FEEDBACK_HANDLE, UIEvent.Confirm, SendFeedback);
        Page.OnEvent(WORKSHOP_FEEDBACK_HANDLE, UIEvent.Cancel, () => Set(WORKSHOP_FEEDBACK_SHOW, false));
        Page.OnEvent(WORKSHOP_FEEDBACK_HANDLE, UIEvent.Close, () => Set(WORKSHOP_FEEDBACK_SHOW, false));

        Page.OnClick(WORKSHOP_IMAGE_HANDLE, ShowMapImage);
        Page.OnEvent(WORKSHOP_IMAGE_HANDLE, UIEvent.Close, () => Set(MAP_IMAGE_SHOW, false));
        Page.Receive(RecordComponent.Message.ShowSettlement, (Json battle) => ShowReport(battle["record"]["meta"]));
    }

    /// <summary>
    /// Updates a stored map's statistics after a battle. The backend has no request for one map, so they are
    /// taken from its author's page.
    /// </summary>
    private void RefreshMapStatistics(Json author)
    {
        var no = ChosenMap["map_no"].Text;
        if (author["list"].FirstOrDefault(map => map["map_no"].Text == no) is not { } fresh)
            return;
        ChangeKnownMaps(
            no,
            known =>
            {
                foreach (var key in fresh.Keys)
                    known[key] = fresh[key].Copy();
            }
        );
    }

    private Json ShownMaps() =>
        state[WORKSHOP_TYPE].Text switch
        {
            StageTab => state[WORKSHOP_STAGE_LIST],
            BattleTab => state[WORKSHOP_BATTLE_LIST],
            CollectTab => state[MY_COLLECT_LIST],
            MyTab => state[MY_ONLINE_LIST],
            _ => Json.Missing,
        };

    private void ChooseWorkshopMap(Json map)
    {
        if (map.IsObject)
        {
            ShowAndStore(WORKSHOP_MAP_INFO, Stored.ChosenMap, map);
            RefreshDetail();
        }
    }

    /// <summary>A defence is ranked by its score, any other stage by time.</summary>
    private void ShowWorkshopRanks() =>
        Set(WORKSHOP_RANKS, RanksWithResults(isByTime: ChosenMap["type"].Text != "defend"));

    /// <summary>Shows an alert when the map needs a newer version of the game.</summary>
    private bool ChosenMapIsPlayable()
    {
        if (IsPlayable(ChosenMap))
            return true;
        ConfirmDialog.Alert("提示", "游戏版本过旧");
        return false;
    }

    private void PlayChosenMap()
    {
        if (ChosenMapIsPlayable())
            OpenChosenMap(BattleScene);
    }

    private void OpenChosenMap(string scene)
    {
        // The dialog still takes clicks while it fades.
        if (ChosenMap.IsObject)
            GameRequest.SelectCustomMap(ChosenMap, _ => JumpTo(scene));
    }

    /// <summary>Likes or collects the chosen map, or takes that back. Nothing changes unless the backend agrees.</summary>
    private void ToggleMark(string mark, Action<string, bool, Action<bool>> request)
    {
        var map = ChosenMap;
        var no = map["map_no"].Text;
        var isSet = !map[mark].Flag;
        // Counted now, so that a double click counts once.
        var count = map[$"{mark}_number"].Int + (isSet ? 1 : -1);
        request(
            no,
            isSet,
            TrackRequest(() =>
            {
                ChangeKnownMaps(no, known => known.With(mark, isSet).With($"{mark}_number", count));
                ThankIf(isSet);
            })
        );
    }

    /// <summary>Marks a request as pending and returns its callback, which applies the change on success.</summary>
    private Action<bool> TrackRequest(Action change)
    {
        Set(WORKSHOP_PENDING, state[WORKSHOP_PENDING].Int + 1);
        return succeeded =>
        {
            Set(WORKSHOP_PENDING, state[WORKSHOP_PENDING].Int - 1);
            if (succeeded)
                change();
        };
    }

    /// <summary>A map has a record in each list that it was fetched with.</summary>
    private void ChangeKnownMaps(string no, Action<Json> change) =>
        ChangeKnownRecords(record => record["map_no"].Text == no, change);

    /// <summary>Changes records of maps and of the open author, on the screen and where they are stored.</summary>
    private void ChangeKnownRecords(Func<Json, bool> matches, Action<Json> change)
    {
        (string StateKey, string StoreKey)[] shown =
        [
            (WORKSHOP_STAGE_LIST, Stored.StageList),
            (WORKSHOP_BATTLE_LIST, Stored.BattleList),
            (MY_COLLECT_LIST, Stored.CollectList),
            (MY_ONLINE_LIST, Stored.PublishedList),
            (WORKSHOP_MAP_INFO, Stored.ChosenMap),
            (USER_DETAIL, Stored.Author),
        ];
        foreach (var maps in stageListTmp.Values.Concat(battleListTmp.Values).Append(state[USER_DETAIL]["list"]))
            ChangeAll(maps);
        foreach (var (stateKey, storeKey) in shown.Where(keys => state[keys.StateKey].Count > 0))
        {
            var value = state[stateKey];
            ChangeAll(value.IsList ? value : [value]);
            ShowAndStore(stateKey, storeKey, value);
        }

        void ChangeAll(IEnumerable<Json> records) => records.Where(matches).ToList().ForEach(change);
    }

    private static void ThankIf(bool isSupport)
    {
        if (isSupport)
            Toast.Info(ThanksText);
    }

    private void LeaveMapForAuthor(string author)
    {
        Set(WORKSHOP_MAP_INFO, Json.Null);
        ShowAuthor(author);
    }

    private void AskForFeedback()
    {
        if (ChosenMap["feedback"].Flag)
        {
            AskFirst("重新反馈标题", "重新反馈内容", ShowFeedback);
            return;
        }
        ShowFeedback();
    }

    private void MarkFeedback(string question, string mark)
    {
        foreach (var entry in state[WORKSHOP_FEEDBACK_DATA].Where(entry => entry["key"].Text == question))
            entry["value"] = int.Parse(mark);
        Page.RefreshUI();
    }

    private void SendFeedback()
    {
        var no = ChosenMap["map_no"].Text;
        var marks = state[WORKSHOP_FEEDBACK_DATA];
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
                if (succeeded)
                {
                    Set(WORKSHOP_FEEDBACK_SHOW, false);
                    ChangeKnownMaps(no, known => known["feedback"] = true);
                    Toast.Info("谢谢您的反馈！");
                }
            }
        );
    }

    private void ShowMapImage()
    {
        state[MAP_IMAGE_NO] = ChosenMap["map_no"];
        Set(MAP_IMAGE_SHOW, true);
    }

    private void ShowReport(Json settlement)
    {
        if (settlement.IsObject)
            View?.ShowBattleReport(settlement);
    }

    private static void AskFirst(string titleKey, string descKey, Action agreed) =>
        ConfirmDialog.Show(
            titleKey,
            descKey,
            yes =>
            {
                if (yes)
                    agreed();
            }
        );
}
