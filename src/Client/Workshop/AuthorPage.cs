/*
 * Shows one workshop author, whose record is kept in state under USER_DETAIL and written to
 * WorkshopStore as well. ShowAuthor fetches the record and opens the page, Leave replaces the
 * record with an empty object, and Load reopens the page from the stored one. ToggleFollow takes
 * any record with an author in it and passes its change as a callback to WorkshopDetail's
 * TrackRequest.
 */
namespace project.game.page;

using Hexmarch;
using Kiv;
using project.game.request;

/// <summary>An author's page in the workshop, and following authors.</summary>
public sealed class AuthorPage : MenuPage
{
    [StateKey]
    public const string USER_DETAIL = "userDetail";

    [StateKey]
    private const string USER_DETAIL_PAGE = "userDetailPage";

    [EventKey]
    private const string SHOW_USER_DETAIL_PAGE = "showUserDetailPage",
        USER_DETAIL_HANDLE = "userDetailHandle";

    public AuthorPage(Menu menu)
        : base(menu, USER_DETAIL_PAGE, SHOW_USER_DETAIL_PAGE, back: UIEvent.Back)
    {
        Page.OnEvent(USER_DETAIL_HANDLE, UIEvent.Select, (string author) => ShowAuthor(author));
        // The two Select handlers differ in their parameter: the one above takes an author id,
        // this one takes none and looks up the player's own.
        Page.OnEvent(USER_DETAIL_HANDLE, UIEvent.Select, ShowOwnPage);
        Page.OnEvent(
            USER_DETAIL_HANDLE,
            UIEvent.Click,
            (int index) => Menu.Get<WorkshopDetail>().Choose(State[USER_DETAIL]["list"][index])
        );
        Page.OnEvent(USER_DETAIL_HANDLE, UIEvent.Follow, () => ToggleFollow(State[USER_DETAIL]));
    }

    private WorkshopLists Lists => Menu.Get<WorkshopLists>();

    /// <param name="key">the author's user id</param>
    public void ShowAuthor(string key) =>
        Lists.WhileCovered<Json>(
            answer => MapRequest.AuthorDetail(key, answer),
            author =>
            {
                // A failed request has told the player why, and gives no author.
                if (author.Count == 0)
                    return;
                // The labels go in before the record is stored, so the one that Load reads back
                // has them too.
                WorkshopMaps.WithTagNames(author["list"]);
                Lists.ShowAndStore(USER_DETAIL, WorkshopStore.Author, author);
                Open();
            }
        );

    public override void Leave()
    {
        base.Leave();
        // An empty object has a Count of 0, so a later Load does not reopen an author whom the
        // player has closed.
        Lists.ShowAndStore(USER_DETAIL, WorkshopStore.Author, Json.Object());
        if (Menu.Top is WorkshopPage { Tab: WorkshopPage.FollowTab })
            Lists.RefreshFollow(force: false);
    }

    /// <summary>Opens the author whom the player left for a battle or the editor.</summary>
    public void Load()
    {
        State[USER_DETAIL] = WorkshopStore.Object(WorkshopStore.Author);
        if (State[USER_DETAIL].Count > 0)
            Open();
    }

    /// <param name="record">a map or an author's page: both have "user" and "follow"</param>
    public void ToggleFollow(Json record)
    {
        // Both values are fixed before the request, so a late answer still applies to the author
        // that was clicked, whichever page is open by then.
        var author = record["user"]["userId"].Text;
        var follows = !record["follow"].Flag;
        MapRequest.FollowAuthor(
            author,
            follows,
            Menu.Get<WorkshopDetail>()
                .TrackRequest(() =>
                {
                    Lists.ForgetAuthors();
                    Lists.ChangeKnownRecords(
                        known => known["user"]["userId"].Text == author,
                        known => known["follow"] = follows
                    );
                    WorkshopDetail.ThankIf(follows);
                })
        );
    }

    private void ShowOwnPage()
    {
        Common.CloseUserInfo();
        ShowAuthor(Common.GetUserId());
    }
}
