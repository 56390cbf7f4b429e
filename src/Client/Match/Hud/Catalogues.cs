/*
 * Reads and shows three lists, which Bind wires up with an event key, a list key and a show key
 * each. A click has the list read, chooses its first row and shows it; the select and close events
 * then move the choice or hide the list. All three share one chosen index, so opening a list
 * resets it for the others too.
 */
namespace project.game.component;

using Hexmarch;
using Kiv;
using project.game.request;

/// <summary>The lists of all talents, badges and items of the match.</summary>
public sealed class Catalogues : HudPart
{
    [StateKey]
    private const string CHOOSE_INDEX = "chooseIndex",
        CARD_LIST = "cardList",
        CARD_SHOW = "cardShow",
        INSTALL_LIST = "installList",
        INSTALL_SHOW = "installShow",
        USE_LIST = "useList",
        USE_SHOW = "useShow";

    [EventKey]
    private const string SHOW_CARD_INFO = "showCardInfo",
        SHOW_INSTALL_INFO = "showInstallInfo",
        SHOW_USE_INFO = "showUseInfo";

    public Catalogues(HandleComponent hud)
        : base(hud)
    {
        State[CHOOSE_INDEX] = -1;
        Bind(SHOW_CARD_INFO, CARD_LIST, CARD_SHOW, ReadCards);
        Bind(SHOW_INSTALL_INFO, INSTALL_LIST, INSTALL_SHOW, PlayerRequest.GetInstallList);
        Bind(SHOW_USE_INFO, USE_LIST, USE_SHOW, PlayerRequest.GetUseList);
    }

    /// <summary>All items that can be had in this match.</summary>
    public Json Items
    {
        get
        {
            // The reader answers through a callback, so the getter returns what the state holds at
            // this moment, which may not be the list yet.
            ReadOnce(USE_LIST, PlayerRequest.GetUseList);
            return State[USE_LIST];
        }
    }

    /// <summary>
    /// Unlike the other two readers, this one passes each card through TalentChoice.AtLevel with
    /// level 0 before handing the list on.
    /// </summary>
    private static void ReadCards(Action<Json> callback) =>
        PlayerRequest.GetCardList(cards => callback(Json.List(cards.Select(card => TalentChoice.AtLevel(card, 0)))));

    private void Bind(string eventKey, string listKey, string showKey, Action<Action<Json>> read)
    {
        Page.OnClick(
            eventKey,
            () =>
            {
                ReadOnce(listKey, read);
                State[CHOOSE_INDEX] = 0;
                Set(showKey, true);
            }
        );
        Page.OnEvent(eventKey, UIEvent.Select, (int index) => Set(CHOOSE_INDEX, index));
        Page.OnEvent(eventKey, UIEvent.Close, () => Set(showKey, false));
    }
}
