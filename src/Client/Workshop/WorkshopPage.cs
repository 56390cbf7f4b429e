/*
 * Turns the events of the workshop's menu into page state and into requests for lists. The
 * constructor binds the events. A change of tab runs through SwitchTab, which stores the tab in
 * the state, and then through LoadTab, which picks the request that belongs to the stored tab. The
 * type and tag filters bypass LoadTab and go to WorkshopLists directly. The public ways in differ
 * in the tab they set and in whether its list is refreshed or loaded.
 */
namespace project.game.page;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.view;

/// <summary>The workshop's tabs, search and filters. Without an account only the player's own maps work.</summary>
public sealed class WorkshopPage : MenuPage
{
    public const string StageTab = "stage",
        BattleTab = "battle",
        CollectTab = "collect",
        FollowTab = "follow",
        MyTab = "my";

    [StateKey]
    private const string WORKSHOP_PAGE = "workShopPage",
        WORKSHOP_TYPE = "workShopType",
        WORKSHOP_FILTER_SHOW = "workShopFilterShow",
        WORKSHOP_FILTER_LIST = "workShopFilterList",
        WORKSHOP_SELECT_TYPE_SHOW = "workShopSelectTypeShow";

    [EventKey]
    private const string SHOW_WORKSHOP_PAGE = "showWorkShopPage",
        WORKSHOP_FILTER_HANDLE = "workShopFilterHandle",
        WORKSHOP_TYPE_HANDLE = "workShopTypeHandle";

    private const string HallTab = "hall";
    private const float RefreshSeconds = 10;

    /// <summary>The filter has one slot for the tags of size, 1 to 3, and one for those of difficulty, 4 to 6.</summary>
    private const int TagsPerFilterSlot = 3;

    /// <summary>
    /// Negative infinity lets the first refresh through at any clock time, because the difference
    /// is then infinite.
    /// </summary>
    private float lastRefreshTime = float.NegativeInfinity;

    public WorkshopPage(Menu menu)
        : base(menu, WORKSHOP_PAGE, SHOW_WORKSHOP_PAGE, back: UIEvent.Back)
    {
        Page.OnClick(SHOW_WORKSHOP_PAGE, Open);
        Page.OnEvent(SHOW_WORKSHOP_PAGE, UIEvent.Switch, (string target) => SwitchTab(target));
        Page.OnEvent(SHOW_WORKSHOP_PAGE, UIEvent.Refresh, RefreshTab);
        Page.OnEvent(SHOW_WORKSHOP_PAGE, UIEvent.Search, () => View?.ShowSearch(Lists.Search));

        Page.OnEvent(WORKSHOP_TYPE_HANDLE, UIEvent.Click, () => Set(WORKSHOP_SELECT_TYPE_SHOW, true));
        Page.OnEvent(WORKSHOP_TYPE_HANDLE, UIEvent.Switch, (string type) => ApplyTypeFilter(type));
        Page.OnEvent(WORKSHOP_TYPE_HANDLE, UIEvent.Close, () => Set(WORKSHOP_SELECT_TYPE_SHOW, false));

        // One key carries two kinds of click: without an argument it opens the filter, with a
        // tag's number it toggles that tag.
        Page.OnClick(WORKSHOP_FILTER_HANDLE, OpenTagFilter);
        Page.OnClick(WORKSHOP_FILTER_HANDLE, (string tag) => ToggleFilterTag(tag));
        Page.OnEvent(WORKSHOP_FILTER_HANDLE, UIEvent.Close, () => Set(WORKSHOP_FILTER_SHOW, false));
        Page.OnEvent(WORKSHOP_FILTER_HANDLE, UIEvent.Confirm, () => ApplyTagFilter(State[WORKSHOP_FILTER_LIST]));
        Page.OnEvent(WORKSHOP_FILTER_HANDLE, UIEvent.Del, () => ApplyTagFilter(EmptyTagFilter()));
    }

    public string Tab => State[WORKSHOP_TYPE].Text;

    private WorkshopLists Lists => Menu.Get<WorkshopLists>();

    /// <summary>
    /// A tab chosen earlier stays as it is and is not requested again here. Offline, the player's
    /// own maps replace it.
    /// </summary>
    public override void Open()
    {
        base.Open();
        if (IsOffline)
            SwitchTab(MyTab);
        else if (Tab == "")
            SwitchTab(StageTab);
    }

    /// <summary>A room is made from one of the battle maps.</summary>
    public void OpenForRoom()
    {
        base.Open();
        SwitchTab(BattleTab);
    }

    /// <summary>Opens the list that the player saw last, and what lay on it.</summary>
    public void Return()
    {
        // LoadList below takes its argument from the state, so the stored tab has to be put there
        // first.
        State[WORKSHOP_TYPE] = WorkshopStore.Text(WorkshopStore.Tab, StageTab);
        base.Open();
        Lists.LoadList(Tab);
        Menu.Get<AuthorPage>().Load();
        Menu.Get<WorkshopDetail>().LoadDetail();
    }

    public void ReturnToOwnMaps()
    {
        State[WORKSHOP_TYPE] = MyTab;
        base.Open();
        Menu.Get<OwnMaps>().LoadMy();
    }

    /// <param name="kind">one of the tab's lists; null keeps the one that is shown</param>
    public void LoadTab(bool force, string? kind)
    {
        // SwitchTab has already stored the tab by now, so offline the tab still changes and only
        // the request is left out.
        if (IsOffline && Tab != MyTab)
            return;
        // The hall, collect and follow lists have no use for the kind. A tab that matches no case
        // requests nothing.
        switch (Tab)
        {
            case StageTab:
                Lists.RefreshStage(force, kind);
                break;
            case BattleTab:
                Lists.RefreshBattle(force, kind);
                break;
            case HallTab:
                WorkshopLists.RefreshHall();
                break;
            case CollectTab:
                Lists.RefreshCollect(force);
                break;
            case FollowTab:
                Lists.RefreshFollow(force);
                break;
            case MyTab:
                Menu.Get<OwnMaps>().RefreshMy(force, kind);
                break;
        }
    }

    /// <param name="target">a tab, or a tab and one of its lists: "stage-new"</param>
    private void SwitchTab(string target)
    {
        // "stage-new" gives the tab "stage" and the kind "new". Both "stage" and "stage-" give a
        // null kind, and anything after a second dash is ignored.
        var parts = target.Split('-');
        var kind = parts is [_, { Length: > 0 } named, ..] ? named : null;
        // The tab must be stored before LoadTab is called, because the force argument and the
        // switch inside both read it back.
        Set(WORKSHOP_TYPE, parts[0]);
        // The player changes these two lists from the other tabs.
        LoadTab(force: Tab is CollectTab or FollowTab, kind);
    }

    private void RefreshTab()
    {
        // All tabs share this wait. After a refresh at 100 s, one at 109 s is refused and one at
        // 110 s passes. A refused one leaves the time alone, so impatient clicks do not prolong
        // the wait.
        if (Stage.Clock.Time - lastRefreshTime < RefreshSeconds)
        {
            Toast.Info("操作太快了！请稍等！");
            return;
        }
        lastRefreshTime = Stage.Clock.Time;
        LoadTab(force: true, kind: null);
    }

    private void ApplyTypeFilter(string type)
    {
        Set(WORKSHOP_SELECT_TYPE_SHOW, false);
        Lists.FilterType(type);
    }

    private void OpenTagFilter()
    {
        // The toggle indexes into the slots, so they must exist before the panel shows. Later
        // openings keep what was chosen.
        if (!State[WORKSHOP_FILTER_LIST].Exists)
            State[WORKSHOP_FILTER_LIST] = EmptyTagFilter();
        Set(WORKSHOP_FILTER_SHOW, true);
    }

    /// <summary>
    /// Changes only the slots in the state. The list itself is filtered when the player confirms.
    /// </summary>
    private void ToggleFilterTag(string id)
    {
        // The number becomes an index into two slots, so others are dropped: 7 would give slot 2,
        // which does not exist.
        if (!int.TryParse(id, out var tag) || tag is < 1 or > 2 * TagsPerFilterSlot)
            return;
        var slots = State[WORKSHOP_FILTER_LIST].Copy();
        var slot = (tag - 1) / TagsPerFilterSlot;
        // Each slot holds one tag or 0. Tag 5 belongs to slot (5 - 1) / 3 = 1: it replaces a 4
        // there, and a second click on 5 empties the slot.
        slots[slot] = slots[slot].Int == tag ? 0 : tag;
        Set(WORKSHOP_FILTER_LIST, slots);
    }

    private void ApplyTagFilter(Json slots)
    {
        State[WORKSHOP_FILTER_LIST] = slots;
        Set(WORKSHOP_FILTER_SHOW, false);
        // Zeros are empty slots and are not sent: [2, 0] filters by tag 2 alone, and [0, 0] passes
        // an empty list.
        Lists.FilterTags(Json.List(slots.Where(tag => tag.Int > 0)));
    }

    private static Json EmptyTagFilter() => Json.List([0, 0]);
}
