namespace project.game.view;

using Game.Managers;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using project.game.request;

/// <summary>Tasks and achievements with their progress. The player claims their rewards here, singly or all at once.</summary>
public sealed partial class RewardPage : PageView
{
    public const string TemplateName = "RewardPage";
    public const string Tasks = "task";
    public const string Achievements = "achievement";

    private const string AllTab = "all";

    /// <summary>A little more than the style sheet's gap, so that rounding never breaks a row.</summary>
    private const float Spacing = 25;

    private static readonly (string Key, string Label)[] TaskSubCategories =
    [
        (TaskKind.Daily, "每日任务"),
        (TaskKind.Beginner, "主线任务"),
    ];

    private static readonly (string Key, string Label)[] AchievementSubCategories =
    [
        (AllTab, "全部"),
        ("1", "单人"),
        ("2", "联机"),
        ("3", "工坊"),
    ];

    private readonly PageHeader _header;
    private readonly PageSidebar _sidebar = new();
    private readonly PageTabs _tabs = new();
    private readonly ScrollView _listContainer;
    private readonly FillGrid _grid;
    private readonly FillGrid _achieveGrid;
    private Action? _onClaim;
    private string _primaryCategory = Tasks;
    private string _subCategory = "";

    public RewardPage()
    {
        AddClass("reward-page");
        LoadTemplate(TemplateName);
        _header = ReplaceHeader("REWARD_TASK");

        _listContainer = Part<ScrollView>("list-container");
        _listContainer.Content.Style.FlexDirection = Direction.Row;
        ViewRoot.EnableDragScroll(_listContainer);
        _grid = new FillGrid(_listContainer, 700, Spacing, maxCols: 2, itemClass: "reward-item");
        _achieveGrid = new FillGrid(_listContainer, 700, Spacing, maxCols: 5, itemClass: "achieve-card");

        _sidebar.AddItem(Tasks, "REWARD_TASK", "sidebar-item-icon--task");
        _sidebar.AddItem(Achievements, "REWARD_ACHIEVEMENT", "sidebar-item-icon--achievement");
        _sidebar.OnSelect = WithSwitchSound(SelectPrimary);
        _tabs.OnSelect = WithSwitchSound(SelectSub);
        ReplaceElement(Part("sidebar"), _sidebar);
        ReplaceElement(Part("sub-tabs"), _tabs);
        Part("claim-all-btn").OnClick(SoundType.Click, ClaimAll);
    }

    private bool ShowsTasks => _primaryCategory == Tasks;

    /// <param name="category"><see cref="Tasks"/> or <see cref="Achievements"/></param>
    /// <param name="onClaim">runs after every claim that worked</param>
    public void Show(string category, Action? onClose = null, Action? onClaim = null)
    {
        _onClaim = onClaim;
        SelectPrimary(category);
        Show(onClose);
    }

    /// <summary>After a change of the profile.</summary>
    public void Refresh()
    {
        if (!IsDisplayed)
            return;
        BuildList();
        RefreshBadges();
    }

    private void SelectPrimary(string category)
    {
        _primaryCategory = category;
        _sidebar.Select(category);
        _header.Title.locKey = ShowsTasks ? "REWARD_TASK" : "REWARD_ACHIEVEMENT";
        Part<GameLabel>("footer-text").locKey = ShowsTasks ? "任务说明" : "成就说明";
        Part("summary").IsDisplayed = !ShowsTasks;

        var tabs = ShowsTasks ? TaskSubCategories : AchievementSubCategories;
        _tabs.SetTabs(tabs);
        RefreshBadges();
        SelectSub(tabs[0].Key);
    }

    private void SelectSub(string subKey)
    {
        _subCategory = subKey;
        _tabs.Select(subKey);
        _listContainer.Offset = default;
        BuildList();
    }

    private void BuildList()
    {
        if (ShowsTasks)
            GameRequest.GetTask(_subCategory, records => ShowList(records, BuildTaskList));
        else
            GameRequest.GetAchievementAll(_subCategory, records => ShowList(records, BuildAchievementList));
    }

    private void ShowList(Json records, Action<List<ItemData>> build)
    {
        var items = records.Where(record => record["show"].Flag).Select(ItemData.From).ToList();
        _listContainer.Clear();
        build(items);
        Part("list-empty").IsDisplayed = items.Count == 0;
        Part<GameLabel>("summary-score-value").text = $"{GameSingleManager.single.GetUserAttr("achievementScore")}";
    }

    private void UpdateClaimAllBtn(bool enabled)
    {
        var button = Part("claim-all-btn");
        button.IsEnabled = enabled;
        button.SetClass("reward-claim-all-btn--disabled", !enabled);
    }

    /// <summary>Claims what is done on every tab, not only on the open one.</summary>
    private void ClaimAll()
    {
        if (ShowsTasks)
            GameRequest.ReceiveTasks([.. TaskSubCategories.Select(tab => tab.Key)], OnClaimed);
        else
            GameRequest.ReceiveAchievement(OnClaimed);
    }

    private void OnClaimed(bool succeeded)
    {
        if (!succeeded)
            return;
        ViewTools.Play(SoundType.Reward);
        Refresh();
        _onClaim?.Invoke();
    }

    private void RefreshBadges()
    {
        var hasClaimableTask = false;
        foreach (var (tab, _) in TaskSubCategories)
        {
            GameRequest.GetTask(
                tab,
                tasks =>
                {
                    _tabs.SetBadge(tab, tasks.Any(GameRequest.IsClaimable));
                    hasClaimableTask |= tasks.Any(GameRequest.IsClaimable);
                }
            );
        }
        _sidebar.SetBadge(Tasks, hasClaimableTask);
        if (ShowsTasks)
            UpdateClaimAllBtn(hasClaimableTask);
        GameRequest.GetAchievement(AllTab, ShowAchievementBadges);
    }

    private void ShowAchievementBadges(Json records)
    {
        var claimableTypes = records.Where(GameRequest.IsClaimable).Select(record => record["type"].Text).ToHashSet();
        _sidebar.SetBadge(Achievements, claimableTypes.Count > 0);
        if (!ShowsTasks)
            UpdateClaimAllBtn(claimableTypes.Count > 0);
        foreach (var (tab, _) in AchievementSubCategories)
            _tabs.SetBadge(tab, tab == AllTab ? claimableTypes.Count > 0 : claimableTypes.Contains(tab));
    }
}
