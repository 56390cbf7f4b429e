/*
 * Shows the change log in one dialog with two layers: a list of entries and a detail overlay above
 * it. Show rebuilds the list and opens it, and a click on an entry fills the overlay. ShowLatest
 * skips the list and opens the overlay on the newest entry, if the version kept in the device's
 * store differs. _isDirectOpen tells the two ways apart: it decides whether closing the notes
 * closes the dialog, and OnHistoryClick turns the second way into the first.
 */
namespace project.core.view;

using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>The list of the game's versions, and over it the notes of one of them.</summary>
public sealed class ChangelogDialog : DialogView
{
    public const string TemplateName = "ChangelogDialog";

    /// <summary>In the device's store: the newest version that this device has run.</summary>
    public const string ViewedPrefsKey = "changelog_viewed_version";

    private readonly ScrollView _listContainer;
    private readonly Element _detailOverlay;

    /// <summary>
    /// The dialog was opened on the newest notes: the list is not behind them, and closing them closes it.
    /// </summary>
    private bool _isDirectOpen;

    public ChangelogDialog()
    {
        LoadTemplate(TemplateName);
        _listContainer = Part<ScrollView>("list-container");
        ViewRoot.EnableDragScroll(_listContainer);
        _detailOverlay = Part("detail");
        ViewRoot.EnableDragScroll(Part<ScrollView>("detail-scroll"));
        Part("close-btn").OnClick(Hide);
        Part("detail-mask").OnClick(HideDetail);
        Part("detail-close-btn").OnClick(SoundType.Click, HideDetail);
        Part("history-btn").OnClick(SoundType.Click, OnHistoryClick);
    }

    public void Show()
    {
        ShowList();
        ShowDialog();
    }

    /// <summary>
    /// Opens the newest version's notes, once after each update. Nothing is shown after a first install.
    /// </summary>
    public bool ShowLatest()
    {
        if (ChangelogEntry.LoadAll() is not [var latest, ..])
        {
            LogTools.Log("[ChangelogDialog] ShowLatest: changelog:list is empty");
            return false;
        }
        var viewed = CacheTools.GetVal(ViewedPrefsKey, "", player: false);
        // Only equality is tested: a stored 1.2 against a latest 1.1 also counts as unread.
        if (viewed == latest.Version)
        {
            LogTools.Log("[ChangelogDialog] ShowLatest: already viewed {0}", [latest.Version]);
            return false;
        }
        // Stored before the first-install check: a new device shows nothing now, but the next
        // version will differ from this one and open its notes.
        CacheTools.SetVal(ViewedPrefsKey, latest.Version, player: false);
        if (viewed == "")
            return false;
        // Set before ShowDetail, which reads it to show or hide the "detail-actions" part.
        _isDirectOpen = true;
        ShowDialog();
        SetPartsOpacity(0);
        ShowDetail(latest);
        return true;
    }

    public override void Hide()
    {
        _detailOverlay.IsDisplayed = false;
        base.Hide();
    }

    private void ShowList()
    {
        _isDirectOpen = false;
        _detailOverlay.IsDisplayed = false;
        var entries = ChangelogEntry.LoadAll();
        Part("empty-label").IsDisplayed = entries.Count == 0;
        _listContainer.IsDisplayed = entries.Count > 0;
        _listContainer.Clear();
        entries.ForEach(AddEntry);
    }

    private void AddEntry(ChangelogEntry entry)
    {
        var item = _listContainer.Append("changelog-item list-item");
        var header = item.Append("changelog-item-header");
        header.Append(GameLabel.Plain($"v{entry.Version}"), "changelog-item-version");
        header.Append(GameLabel.Plain(entry.Date), "changelog-item-date");
        if (entry.Summarize() is { Length: > 0 } summary)
            item.Append(new GameLabel(summary, localize: false), "changelog-item-content");
        item.OnClick(() => ShowDetail(entry));
    }

    private void ShowDetail(ChangelogEntry entry)
    {
        Part<GameLabel>("detail-version").text = $"v{entry.Version}";
        Part<GameLabel>("detail-date").text = entry.Date;
        Part<GameLabel>("detail-content").text = entry.FormatContent();
        // The overlay is reused for each entry, so without this the notes could open where the
        // last ones were scrolled to.
        Part<ScrollView>("detail-scroll").Offset = default;
        Part("detail-actions").IsDisplayed = _isDirectOpen;
        _detailOverlay.IsDisplayed = true;
    }

    private void HideDetail()
    {
        _detailOverlay.IsDisplayed = false;
        // Notes opened from the list only uncover it again.
        if (_isDirectOpen)
            Hide();
    }

    private void OnHistoryClick()
    {
        // Clears _isDirectOpen and hides the notes, so that notes opened from here on return to
        // the list.
        ShowList();
        SetPartsOpacity(1);
    }
}
