namespace project.game.page;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.view;

// The workshop's frame: its tabs, the search and the filters. Without an account only the player's own maps work.
public sealed partial class MainPage
{
    private const string StageTab = "stage",
        BattleTab = "battle",
        HallTab = "hall",
        CollectTab = "collect",
        FollowTab = "follow",
        MyTab = "my";

    private const float WorkshopRefreshSeconds = 10;

    /// <summary>The filter has one slot for the tags of size, 1 to 3, and one for those of difficulty, 4 to 6.</summary>
    private const int TagsPerFilterSlot = 3;

    private float lastRefreshTime = float.NegativeInfinity;

    private void InitWorkshopEvents()
    {
        Page.OnClick(SHOW_WORKSHOP_PAGE, OpenWorkshop);
        Page.OnEvent(SHOW_WORKSHOP_PAGE, UIEvent.Back, LeaveWorkshop);
        Page.OnEvent(SHOW_WORKSHOP_PAGE, UIEvent.Switch, (string target) => SwitchWorkshopTab(target));
        Page.OnEvent(SHOW_WORKSHOP_PAGE, UIEvent.Refresh, RefreshWorkshopTab);
        Page.OnEvent(SHOW_WORKSHOP_PAGE, UIEvent.Search, () => View?.ShowSearch(SearchMaps));
        InitFilterEvents();
        InitMapDetailEvents();
        InitOwnMapEvents();
        InitAuthorEvents();
    }

    private void InitFilterEvents()
    {
        Page.OnEvent(WORKSHOP_TYPE_HANDLE, UIEvent.Click, () => Set(WORKSHOP_SELECT_TYPE_SHOW, true));
        Page.OnEvent(WORKSHOP_TYPE_HANDLE, UIEvent.Switch, (string type) => ApplyTypeFilter(type));
        Page.OnEvent(WORKSHOP_TYPE_HANDLE, UIEvent.Close, () => Set(WORKSHOP_SELECT_TYPE_SHOW, false));

        Page.OnClick(WORKSHOP_FILTER_HANDLE, OpenTagFilter);
        Page.OnClick(WORKSHOP_FILTER_HANDLE, (string tag) => ToggleFilterTag(tag));
        Page.OnEvent(WORKSHOP_FILTER_HANDLE, UIEvent.Close, () => Set(WORKSHOP_FILTER_SHOW, false));
        Page.OnEvent(WORKSHOP_FILTER_HANDLE, UIEvent.Confirm, () => ApplyTagFilter(state[WORKSHOP_FILTER_LIST]));
        Page.OnEvent(WORKSHOP_FILTER_HANDLE, UIEvent.Del, () => ApplyTagFilter(EmptyTagFilter()));
    }

    private void OpenWorkshop()
    {
        Set(WORKSHOP_PAGE, true);
        View?.SetAnnouncementToPageMode();
        if (IsOffline)
        {
            SwitchWorkshopTab(MyTab);
        }
        else if (!state[WORKSHOP_TYPE].Exists)
        {
            SwitchWorkshopTab(StageTab);
        }
    }

    /// <summary>A room is made from one of the battle maps.</summary>
    private void OpenWorkshopForRoom()
    {
        Set(WORKSHOP_PAGE, true);
        View?.SetAnnouncementToPageMode();
        SwitchWorkshopTab(BattleTab);
    }

    private void LeaveWorkshop()
    {
        Set(WORKSHOP_PAGE, false);
        if (state[NETWORK_PAGE].Flag)
        {
            PlayerRoom.Find();
        }
        else
        {
            View?.SetAnnouncementToDefaultMode();
        }
    }

    /// <param name="target">a tab, or a tab and one of its lists: "stage-new"</param>
    private void SwitchWorkshopTab(string target)
    {
        var parts = target.Split('-');
        var kind = parts is [_, { Length: > 0 } named, ..] ? named : null;
        Set(WORKSHOP_TYPE, parts[0]);
        // The player changes these two lists from the other tabs.
        LoadWorkshopTab(force: parts[0] is CollectTab or FollowTab, kind);
    }

    private void RefreshWorkshopTab()
    {
        if (Stage.Clock.Time - lastRefreshTime < WorkshopRefreshSeconds)
        {
            Toast.Info("操作太快了！请稍等！");
            return;
        }
        lastRefreshTime = Stage.Clock.Time;
        LoadWorkshopTab(force: true, kind: null);
    }

    private void LoadWorkshopTab(bool force, string? kind)
    {
        var tab = state[WORKSHOP_TYPE].Text;
        if (IsOffline && tab != MyTab)
            return;
        switch (tab)
        {
            case StageTab:
                RefreshStage(force, kind);
                break;
            case BattleTab:
                RefreshBattle(force, kind);
                break;
            case HallTab:
                RefreshHall();
                break;
            case CollectTab:
                RefreshCollect(force);
                break;
            case FollowTab:
                RefreshFollow(force);
                break;
            case MyTab:
                RefreshMy(force, kind);
                break;
        }
    }

    private void SearchMaps(string keyword)
    {
        state[WORKSHOP_SEARCH_KEYWORD] = keyword;
        RefreshStage(true, SearchKind);
    }

    private void ApplyTypeFilter(string type)
    {
        state[WORKSHOP_SELECT_TYPE] = type;
        Set(WORKSHOP_SELECT_TYPE_SHOW, false);
        RefreshFilteredStages();
    }

    private void OpenTagFilter()
    {
        if (!state[WORKSHOP_FILTER_LIST].Exists)
            state[WORKSHOP_FILTER_LIST] = EmptyTagFilter();
        Set(WORKSHOP_FILTER_SHOW, true);
    }

    private void ToggleFilterTag(string id)
    {
        if (!int.TryParse(id, out var tag) || tag is < 1 or > 2 * TagsPerFilterSlot)
            return;
        var slots = state[WORKSHOP_FILTER_LIST].Copy();
        var slot = (tag - 1) / TagsPerFilterSlot;
        slots[slot] = slots[slot].Int == tag ? 0 : tag;
        Set(WORKSHOP_FILTER_LIST, slots);
    }

    private void ApplyTagFilter(Json slots)
    {
        state[WORKSHOP_FILTER_LIST] = slots;
        state[WORKSHOP_SELECT_TAGS] = Json.List(slots.Where(tag => tag.Int > 0));
        Set(WORKSHOP_FILTER_SHOW, false);
        RefreshFilteredStages();
    }

    /// <summary>The other cached lists were fetched with the former filter.</summary>
    private void RefreshFilteredStages()
    {
        stageListTmp.Clear();
        RefreshStage(true, null);
    }

    private static Json EmptyTagFilter() => Json.List([0, 0]);
}
