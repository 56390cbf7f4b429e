namespace project.game.view;

using Game.Defines;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using project.game.component;

/// <summary>
/// The trophy boards: of all matches, of a mode, of a commander, or of both. The owner fetches a board when the page asks
/// for it, and hands it to <see cref="UpdateRankData"/>.
/// </summary>
public sealed partial class RankPage : PageView
{
    public const string TemplateName = "RankPage";

    private const string MapTab = "map";
    private const string CharacterTab = "character";

    private readonly PageTabs _tabs = new();
    private readonly ScrollView _subSelector;
    private readonly ScrollView _listContainer;
    private readonly Element _selfInfo;
    private readonly Dictionary<string, SubItem> _subKeyByTab = [];
    private readonly Dictionary<string, Board> _rankCache = [];
    private string _tabKey = MapTab;
    private string _lastQueriedKey = "";
    private GameLabel? _loadingHint;

    public RankPage()
    {
        AddClass("rank-page");
        LoadTemplate(TemplateName);
        ReplaceHeader("RANK_TITLE");

        _selfInfo = Part("self-info");
        _subSelector = Part<ScrollView>("sub-selector");
        _listContainer = Part<ScrollView>("list-container");
        _subSelector.Content.Style.FlexDirection = Direction.Row;
        ViewRoot.EnableDragScroll(_subSelector);
        ViewRoot.EnableDragScroll(_listContainer);

        _tabs.SetTabs([(MapTab, TabName(MapTab)), (CharacterTab, TabName(CharacterTab))]);
        _tabs.OnSelect = WithSwitchSound(SelectTab);
        ReplaceElement(Part("rank-tabs"), _tabs);
    }

    /// <summary>Asks the owner for the board of this key.</summary>
    public Action<string>? OnQueryRank { get; set; }

    /// <summary>Asks the owner for the player's place on the board of this key.</summary>
    public Action<string>? OnQueryPlayerRank { get; set; }

    public override void Show(Action? onClose = null)
    {
        _subKeyByTab.Clear();
        SelectTab(MapTab);
        RefreshRank();
        base.Show(onClose);
    }

    /// <param name="playerRank">0 when the player is not on the board</param>
    public void UpdateRankData(string key, Json list, int playerRank, int playerValue)
    {
        if (key == "")
            return;
        _rankCache[key] = new Board(list, playerRank, playerValue);
        if (key == _lastQueriedKey)
            ShowBoard(_rankCache[key]);
    }

    /// <summary>The board that was asked for last has not come. Rows that are known already stay.</summary>
    public void ShowFailure() => _loadingHint?.SetTextOrKey("MENU_RANKS_OVERDUE");

    private static string TabName(string tab) => tab == MapTab ? "RANK_MAP" : "RANK_CHARACTER";

    private static IEnumerable<SubItem> SubItems(string tab) =>
        tab == MapTab
            ? MapSelect.Modes.Select(id => new SubItem($"{id}", $"MAP_MATCH_{id}", "Map", $"match-{id}"))
            : GameCoreManager
                .single.GetCharacterList()
                .Where(character => character.Show)
                .Select(character => new SubItem($"{character.Id}", character.Name, "Portrait", character.Key));

    private void SelectTab(string tabKey)
    {
        _tabKey = tabKey;
        _tabs.Select(tabKey);
        foreach (var tab in (string[])[MapTab, CharacterTab])
            _tabs.UpdateTabLabel(tab, Texts.Translate(_subKeyByTab.GetValueOrDefault(tab)?.Name ?? TabName(tab)));
        _subSelector.Clear();
        foreach (var item in SubItems(tabKey))
            AddSubItem(item);
    }

    private void AddSubItem(SubItem item)
    {
        var element = _subSelector.Append("rank-sub-item");
        element.SetClass("rank-sub-item--selected", item == _subKeyByTab.GetValueOrDefault(_tabKey));
        var look = _tabKey == CharacterTab ? "rank-sub-item-char-img" : "rank-sub-item-img";
        element.Append(new IconView(), look).Load(item.IconFolder, item.Icon);
        element.Append("rank-sub-item-bar").Append(new GameLabel(item.Name), "rank-sub-item-text");
        element.OnClick(SoundType.Switch, () => SelectSub(item));
    }

    /// <summary>A click on the chosen item takes the choice back.</summary>
    private void SelectSub(SubItem item)
    {
        if (item == _subKeyByTab.GetValueOrDefault(_tabKey))
            _subKeyByTab.Remove(_tabKey);
        else
            _subKeyByTab[_tabKey] = item;

        SelectTab(_tabKey);
        RefreshRank();
    }

    /// <summary>A board without rows is asked for again each time: the request may have been lost.</summary>
    private void RefreshRank()
    {
        var mapId = _subKeyByTab.GetValueOrDefault(MapTab)?.Key;
        var characterId = _subKeyByTab.GetValueOrDefault(CharacterTab)?.Key;
        var key = RankComponent.BuildTrophyKey(mapId, characterId);
        _lastQueriedKey = key;
        _listContainer.Offset = default;

        var board = _rankCache.GetValueOrDefault(key);
        ShowBoard(board);
        if (board is not { List.Count: > 0 })
        {
            OnQueryRank?.Invoke(key);
            OnQueryPlayerRank?.Invoke(key);
        }
    }

    private sealed record SubItem(string Key, string Name, string IconFolder, string Icon);

    private sealed record Board(Json List, int PlayerRank, int PlayerValue);
}
