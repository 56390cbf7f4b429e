namespace project.core.view;

using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>The list of lessons beside a finished one, to pick another. The result's own buttons go on and leave.</summary>
public sealed class GuidePanel : Element
{
    private const int AnimDuration = 200;

    private static readonly ElementSlot<GuidePanel> _instance = new();

    private readonly ScrollView _listContainer;
    private Action<int>? _onSelect;
    private TimedCall? _fade;

    private GuidePanel()
    {
        AddClass("guide-panel");
        IsDisplayed = false;
        _listContainer = this.Append("guide-panel-wrapper").Append(new ScrollView(), "guide-panel-list");
        ViewRoot.EnableDragScroll(_listContainer);
    }

    /// <summary>The panel on the topmost document of this scene.</summary>
    public static GuidePanel Instance
    {
        get
        {
            if (_instance.Value?.Panel is null)
            {
                _instance.Value = new();
                DialogView.GetActiveRoot()?.Add(_instance.Value);
            }
            return _instance.Value;
        }
    }

    /// <param name="list">rows of the table "mapSingle"; without any, nothing is shown</param>
    /// <param name="finishedIds">the lessons that the player has finished</param>
    /// <param name="onSelect">gets the id of the lesson to play; the panel stays open</param>
    public void Show(Json list, IReadOnlySet<int> finishedIds, Action<int>? onSelect)
    {
        _onSelect = onSelect;
        _listContainer.Clear();
        var lessons = LessonEntry.Read(list, finishedIds);
        if (lessons.Count == 0)
            return;

        lessons.ForEach(AddLesson);
        IsDisplayed = true;
        _fade?.Stop();
        _fade = this.FadeIn(AnimDuration);
    }

    /// <summary>At once: the next scene loads behind the cover, and no frame would be left for a fade.</summary>
    public void Hide()
    {
        _onSelect = null;
        _fade?.Stop();
        IsDisplayed = false;
    }

    private void AddLesson(LessonEntry lesson)
    {
        var row = _listContainer.Append("guide-panel-item list-item-dark");
        lesson.MarkRow(row);
        var nameRow = row.Append("guide-panel-name-row");
        lesson.AddLevelTag(nameRow);
        nameRow.Append(new GameLabel(lesson.Record["name"].Text), "guide-panel-name list-item-primary");
        if (lesson.IsFinished)
            row.Append("guide-panel-stamp").Append("guide-stamp-icon");
        if (lesson.IsLocked)
            row.Append("guide-item-lock");
        else
            row.OnClick(SoundType.Switch, () => _onSelect?.Invoke(lesson.Id));
    }
}
