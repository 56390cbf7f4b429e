/*
 * Ties a page's clicks, events and one message to handlers in the constructor, which also fills
 * the starting state. Clicks step through the guide until ShowIdentities brings up the identity
 * panel; INPUT_NAME events then request, change or confirm a name. Progress lives in the page's
 * state, so the handlers share values only through its keys.
 */
namespace project.core.page;

using Hexmarch;
using Kiv;

/// <summary>
/// For a title that greets a new player: three lines of dialogue, then an identity, a picture and a name. The title's page makes one, and its
/// template has the panels.
/// </summary>
public sealed class FirstLogin
{
    [EventKey]
    public const string SELECT_ID = "selectId",
        INPUT_NAME = "inputName",
        NEXT_GUIDE = "nextGuide",
        CLOSE_GUIDE = "closeGuide";

    [StateKey]
    private const string GUIDE_SHOW = "guideShow",
        GUIDE_LIST = "guideList",
        GUIDE_INDEX = "guideIndex",
        GUIDE_LAST = "guideLast",
        ID_SELECT_SHOW = "idSelectShow",
        IDENTITY_TAB = "identityTab",
        IDENTITY = "identity",
        NAME_SELECT_SHOW = "nameSelectShow",
        NICK_NAME = "nickName",
        AVATAR = "avatar";

    private readonly BasePage _page;

    public FirstLogin(BasePage page)
    {
        _page = page;
        page.state[GUIDE_LIST] = Json.List(["登陆对白1", "登陆对白2", "登陆对白3"]);
        page.state[IDENTITY_TAB] = 1;
        page.state[AVATAR] = 1;
        page.OnClick(NEXT_GUIDE, ShowNextLine);
        page.OnClick(CLOSE_GUIDE, ShowIdentities);
        page.OnClick(SELECT_ID, (string tab) => _page.Set(IDENTITY_TAB, tab));
        // SELECT_ID carries two different values: a click passes a tab, a Join event an identity.
        page.OnEvent(SELECT_ID, UIEvent.Join, (string identity) => _page.Set(IDENTITY, identity));
        page.OnClick(INPUT_NAME, (string avatar) => _page.Set(AVATAR, avatar));
        page.OnChange(INPUT_NAME, (string name) => _page.Set(NICK_NAME, name));
        page.OnEvent(INPUT_NAME, UIEvent.Refresh, AskForName);
        page.OnEvent(INPUT_NAME, UIEvent.Back, ShowIdentities);
        page.OnEvent(INPUT_NAME, UIEvent.Confirm, SaveIdentity);
        // A generated name arrives as a message and replaces whatever NICK_NAME holds, typed text
        // included.
        page.Receive(SystemMessage.GenerateName, (Json generated) => _page.Set(NICK_NAME, generated["nickname"]));
    }

    public static void RegisterRefData() => PageKeys.Declare(typeof(FirstLogin), LoginPage.PAGE_KEY);

    private void ShowNextLine()
    {
        var index = _page.state[GUIDE_INDEX].Int + 1;
        // With three lines, the click that moves the index from 1 to 2 sets GUIDE_LAST, since 2 +
        // 1 >= 3.
        _page.state[GUIDE_LAST] = index + 1 >= _page.state[GUIDE_LIST].Count;
        _page.Set(GUIDE_INDEX, index);
    }

    private void ShowIdentities()
    {
        // Hides both other panels because this runs on closing the guide and on Back from naming.
        _page.state.With(GUIDE_SHOW, false).With(NAME_SELECT_SHOW, false);
        _page.Set(ID_SELECT_SHOW, true);
    }

    private void AskForName() =>
        _page.Trigger(SystemEvent.GenerateName, Localization.Instance.GetLanguageAbbreviation());

    private void SaveIdentity()
    {
        // Without a NICK_NAME in the state, the avatar is not sent either.
        if (!_page.state[NICK_NAME].Exists)
            return;
        _page.Trigger(SystemEvent.ChangeName, _page.state[NICK_NAME].Text);
        _page.Trigger(SystemEvent.ChangeAvatar, _page.state[AVATAR].Text);
    }
}
