namespace project.game.page;

using Game.Managers;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;

// The handbook with its four lists, the list of replays, and the ways into the castle.
public sealed partial class MainPage
{
    /// <summary>The row of the handbook that is shown in detail.</summary>
    [StateKey]
    private const string CHOSEN_ENTRY = "chosenEntry";

    private const string FirstHelpTopic = "match";

    private static readonly string[] HandbookFlags = [DESCRIBE_SHOW, CARD_SHOW, INSTALL_SHOW, USE_SHOW];

    private void InitInfoEvents()
    {
        BindHandbookList(DESCRIBE, DESCRIBE_SHOW, DESCRIBE_LIST, LoadDescriptions);
        BindHandbookList(SHOW_CARD_INFO, CARD_SHOW, CARD_LIST, LoadCards);
        BindHandbookList(SHOW_INSTALL_INFO, INSTALL_SHOW, INSTALL_LIST, () => LoadTools("install"));
        BindHandbookList(SHOW_USE_INFO, USE_SHOW, USE_LIST, () => LoadTools("use"));
        Page.OnEvent(DESCRIBE, UIEvent.Switch, (string topic) => ChooseHelpTopic(topic));
        Page.OnEvent(DESCRIBE, UIEvent.Close, CloseHandbook);

        Page.OnClick(SHOW_RECORD, ShowReplays);
        Page.OnClick(CASTLE_ENTRY, () => JumpTo(CastleScene));
        Page.OnClick(CASTLE_MAP_ENTRY, () => EditCastle(0));
        Page.OnClick(NEEDS_SERVER, () => Toast.Info("MENU_NEEDS_SERVER"));
    }

    /// <summary>A list is loaded when it is first opened. It takes the place of the one that was open.</summary>
    private void BindHandbookList(string eventKey, string flag, string listKey, Func<Json> load)
    {
        Page.OnClick(
            eventKey,
            () =>
            {
                if (!state[listKey].Exists)
                    state[listKey] = load();
                CloseHandbook();
                state[flag] = true;
                ChooseEntry(listKey, 0);
            }
        );
        Page.OnEvent(eventKey, UIEvent.Select, (int index) => ChooseEntry(listKey, index));
        Page.OnEvent(eventKey, UIEvent.Close, CloseHandbook);
    }

    private void ChooseEntry(string listKey, int index)
    {
        state[CHOOSE_INDEX] = index;
        Set(CHOSEN_ENTRY, state[listKey][index]);
    }

    private void ChooseHelpTopic(string topic)
    {
        state[DESCRIBE_TYPE] = topic;
        state[DESCRIBE_LIST] = LoadDescriptions();
        ChooseEntry(DESCRIBE_LIST, 0);
    }

    private void CloseHandbook()
    {
        foreach (var flag in HandbookFlags)
            Set(flag, false);
    }

    private Json LoadDescriptions()
    {
        var rows = Define.LoadData(DescriptionData.type, DescriptionData.fields);
        return Json.List(rows.Where(row => row["type"].Text == state[DESCRIBE_TYPE].Text));
    }

    private static Json LoadCards()
    {
        var cards = Define.LoadData(CardData.type, CardData.fields).Where(card => card["show"].Flag).ToList();
        cards.ForEach(CardInfo.RefreshLevel);
        return Json.List(cards);
    }

    private static Json LoadTools(string type)
    {
        var tools = Define.LoadData(ToolData.type, ToolData.fields);
        return Json.List(tools.Where(tool => tool["show"].Flag && tool["type"].Text == type));
    }

    private void ShowReplays() => View?.ShowRecord(PlayReplay);

    private void PlayReplay(int recordId)
    {
        var profile = GameSingleManager.single;
        if (!profile.CanPlayRecord(recordId))
        {
            Toast.Info("版本更新，无法播放该录像");
            return;
        }
        // The profile tells the player when the file is damaged.
        if (!profile.SelectRecord(recordId))
            return;
        Common.CloseUserInfo();
        CacheTools.SetVal(FromRecordDialogKey, 1, player: true);
        JumpTo(ReplayScene);
    }

    /// <param name="castleId">0 makes a new castle map</param>
    private void EditCastle(int castleId)
    {
        if (castleId == 0)
        {
            GameRequest.CreateCastleMap(map => EditCastle(map["id"].Int));
            return;
        }
        GameRequest.SelectCastleMap(castleId, _ => JumpTo(EditorScene));
    }
}
