namespace project.game.page;

using Hexmarch;
using Kiv;
using project.game.define;

/// <summary>What there is to know about a match: its rules, and the lists of talents, badges and items.</summary>
public sealed class Handbook : MenuPart
{
    [StateKey]
    private const string DESCRIBE_SHOW = "describeShow",
        DESCRIBE_LIST = "describeList",
        DESCRIBE_TYPE = "describeType",
        CARD_SHOW = "cardShow",
        CARD_LIST = "cardList",
        INSTALL_SHOW = "installShow",
        INSTALL_LIST = "installList",
        USE_SHOW = "useShow",
        USE_LIST = "useList";

    [EventKey]
    private const string DESCRIBE = "describe",
        SHOW_CARD_INFO = "showCardInfo",
        SHOW_INSTALL_INFO = "showInstallInfo",
        SHOW_USE_INFO = "showUseInfo";

    private static readonly string[] Flags = [DESCRIBE_SHOW, CARD_SHOW, INSTALL_SHOW, USE_SHOW];

    public Handbook(Menu menu)
        : base(menu)
    {
        State[DESCRIBE_TYPE] = "match";
        BindList(DESCRIBE, DESCRIBE_SHOW, DESCRIBE_LIST, LoadDescriptions);
        BindList(SHOW_CARD_INFO, CARD_SHOW, CARD_LIST, LoadCards);
        BindList(SHOW_INSTALL_INFO, INSTALL_SHOW, INSTALL_LIST, () => LoadTools("install"));
        BindList(SHOW_USE_INFO, USE_SHOW, USE_LIST, () => LoadTools("use"));
        Page.OnEvent(DESCRIBE, UIEvent.Switch, (string topic) => ChooseTopic(topic));
    }

    /// <summary>A list is loaded when it is first opened. It takes the place of the one that was open.</summary>
    private void BindList(string eventKey, string flag, string listKey, Func<Json> load)
    {
        Page.OnClick(
            eventKey,
            () =>
            {
                if (!State[listKey].Exists)
                    State[listKey] = load();
                Close();
                State[flag] = true;
                ChooseEntry(listKey, 0);
            }
        );
        Page.OnEvent(eventKey, UIEvent.Select, (int index) => ChooseEntry(listKey, index));
        Page.OnEvent(eventKey, UIEvent.Close, Close);
    }

    private void ChooseTopic(string topic)
    {
        State[DESCRIBE_TYPE] = topic;
        State[DESCRIBE_LIST] = LoadDescriptions();
        ChooseEntry(DESCRIBE_LIST, 0);
    }

    public void Close()
    {
        foreach (var flag in Flags)
            Set(flag, false);
    }

    private Json LoadDescriptions()
    {
        var rows = Define.LoadData(DescriptionData.type, DescriptionData.fields);
        return Json.List(rows.Where(row => row["type"].Text == State[DESCRIBE_TYPE].Text));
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
}
