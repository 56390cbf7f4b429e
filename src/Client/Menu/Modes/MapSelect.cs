namespace project.game.view;

using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

public sealed class MapSelectVM(Action onClose)
{
    public Command CloseCommand { get; } = new(onClose);
    public Observable<string> TrophyText { get; } = new("0");
}

/// <summary>The page on which the player chooses what the Battle button plays, or goes to the castle.</summary>
public sealed partial class MapSelect : PageView
{
    public const string TemplateName = "MapSelect";

    private readonly MapSelectVM _vm;
    private readonly ScrollView _scroll;
    private readonly Element _trophies;
    private Action<int>? _onConfirm;
    private Action<int, string>? _onEdit;
    private Action? _onShowUnlock;
    private List<CastleMapItem> _castleMaps = [];
    private Action<int>? _onCastleEdit;
    private Action? _onCastlePlay;
    private int? _playerTrophy;

    public MapSelect()
    {
        AddClass("map-select-page");
        _vm = new MapSelectVM(Hide);
        LoadTemplate(TemplateName, _vm);
        BindSound(Part("close-btn"), SoundType.Back);
        _trophies = Part("trophies");
        _trophies.OnClick(SoundType.Click, () => _onShowUnlock?.Invoke());
        _scroll = Part<ScrollView>("map-scroll");
        ViewRoot.EnableDragScrollHorizontal(_scroll);
    }

    /// <param name="onEdit">gets the mode and the map file to edit, which is empty for a new one</param>
    /// <param name="totalTrophy">none for a player without an account: no trophies are shown, and none are needed</param>
    /// <param name="onCastleEdit">gets the layout to edit, 0 for a new one</param>
    public void Show(
        List<SectionData> sections,
        Action<int>? onConfirm,
        Action<int, string>? onEdit,
        int? totalTrophy,
        Action? onShowUnlock,
        List<CastleMapItem>? castleMaps,
        Action<int>? onCastleEdit,
        Action? onCastlePlay
    )
    {
        _onConfirm = onConfirm;
        _onEdit = onEdit;
        _playerTrophy = totalTrophy;
        _onShowUnlock = onShowUnlock;
        _castleMaps = castleMaps ?? [];
        _onCastleEdit = onCastleEdit;
        _onCastlePlay = onCastlePlay;
        _vm.TrophyText.Value = $"{totalTrophy}";
        _trophies.IsDisplayed = totalTrophy is not null;
        _scroll.Clear();
        foreach (var section in sections)
            _scroll.Add(BuildSection(section));
        Show();
    }

    public override void Hide()
    {
        _onConfirm = null;
        base.Hide();
    }

    private Element BuildSection(SectionData section)
    {
        var element = new Element { Class = "map-section" };
        element.Append(new GameLabel(section.Title), "map-section-title");
        var row = element.Append("map-section-cards");
        Element? column = null;
        foreach (var card in section.Maps)
        {
            if (card.Full)
            {
                row.Append(CreateCard(card), "map-card--full");
                continue;
            }
            column ??= new() { Class = "map-card-column" };
            column.Append(CreateCard(card), "map-card--half");
            if (column.Children.Count == 2)
            {
                row.Add(column);
                column = null;
            }
        }
        if (column is not null)
            row.Add(column);
        if (section.Desc != "")
            element.Append(new GameLabel(section.Desc), "map-section-desc");
        return element;
    }

    private void OnSelectMap(int mapId)
    {
        // Hiding forgets the callback, so a second click during the fade reports nothing.
        var onConfirm = _onConfirm;
        Hide();
        onConfirm?.Invoke(mapId);
    }
}
