/*
 * Opens and closes an author's page and toggles following, using the loading, storing and request
 * tracking of the same class. USER_DETAIL holds the author's record and USER_DETAIL_PAGE tells
 * whether the page is open. ShowAuthor sets both once the record has loaded, and CloseAuthorPage
 * resets both. InitAuthorEvents binds the page's events to these methods.
 */
namespace project.game.page;

using Hexmarch;
using Kiv;
using project.game.request;

// An author's page in the workshop, and following authors.
public sealed partial class MainPage
{
    /// <param name="key">the author's user id</param>
    public void ShowAuthor(string key) =>
        WhileLoading<Json>(
            answer => MapRequest.AuthorDetail(key, answer),
            author =>
            {
                // A failed request has told the player why, and gives no author.
                if (author.Count > 0)
                {
                    WithTagNames(author["list"]);
                    state[USER_DETAIL_PAGE] = true;
                    ShowAndStore(USER_DETAIL, Stored.Author, author);
                }
            }
        );

    private void InitAuthorEvents()
    {
        Page.OnEvent(USER_DETAIL_HANDLE, UIEvent.Select, (string author) => ShowAuthor(author));
        Page.OnEvent(USER_DETAIL_HANDLE, UIEvent.Select, ShowOwnAuthorPage);
        Page.OnEvent(
            USER_DETAIL_HANDLE,
            UIEvent.Click,
            (int index) => ChooseWorkshopMap(state[USER_DETAIL]["list"][index])
        );
        Page.OnEvent(USER_DETAIL_HANDLE, UIEvent.Follow, () => ToggleFollow(state[USER_DETAIL]));
        Page.OnEvent(SHOW_USER_DETAIL_PAGE, UIEvent.Back, CloseAuthorPage);
    }

    private void ShowOwnAuthorPage()
    {
        Common.CloseUserInfo();
        ShowAuthor(Common.GetUserId());
    }

    private void CloseAuthorPage()
    {
        state[USER_DETAIL_PAGE] = false;
        // The stored record is emptied too, otherwise LoadDetail would find a Count above 0 and
        // open the page again.
        ShowAndStore(USER_DETAIL, Stored.Author, Json.Object());
        // The unforced refresh returns at once while followUpdate is true, so the list is fetched
        // again only if something, such as a follow made here, has cleared it.
        if (state[WORKSHOP_PAGE].Flag && state[WORKSHOP_TYPE].Text == FollowTab)
            RefreshFollow(force: false);
    }

    /// <param name="record">a map or an author's page: both have "user" and "follow"</param>
    private void ToggleFollow(Json record)
    {
        var author = record["user"]["userId"].Text;
        var follows = !record["follow"].Flag;
        MapRequest.FollowAuthor(
            author,
            follows,
            TrackRequest(() =>
            {
                // ChangeKnownRecords covers maps and the open author but not MY_FOLLOW_LIST, so
                // clearing this flag is what brings the followed authors up to date.
                followUpdate = false;
                ChangeKnownRecords(known => known["user"]["userId"].Text == author, known => known["follow"] = follows);
                ThankIf(follows);
            })
        );
    }
}
