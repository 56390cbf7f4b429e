namespace project.game.view;

using System.Globalization;
using Game.Defines;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using static project.core.view.ViewTools;

/// <summary>
/// The scripted events of a map, each summed up in a line. The editor adds, changes and deletes them here; a match only
/// shows them, with those that are done ticked.
/// </summary>
public sealed class EventListDialog : CountedDialog
{
    public const string TemplateName = "EventListDialog";

    private readonly ScrollView _listContainer;
    private Action? _onAdd,
        _onClose;
    private Action<int>? _onEdit,
        _onDelete;
    private Action<string>? _onLocate;
    private IReadOnlySet<int>? _completedIds;

    public EventListDialog()
    {
        LoadTemplate(TemplateName);
        _listContainer = Part<ScrollView>("list-container");
        Part("close-btn").OnClick(Hide);
        Part("add-btn").OnClick(SoundType.Click, () => _onAdd?.Invoke());
        ViewRoot.EnableDragScroll(_listContainer);
    }

    /// <summary>True from Show to Hide, also while it is paused.</summary>
    public bool IsShowing { get; private set; }

    /// <summary>With it, each row says which building its event changes.</summary>
    public Func<string, string>? NameOfCell { get; init; }

    /// <summary>What the reader calls a side.</summary>
    public Func<int, string> NameOfSide { get; init; } = EventDialogVM.NameOfSide;

    /// <param name="isGlobal">the events of the map, not those of one building</param>
    /// <param name="completedIds">events count from 1</param>
    public void Show(
        Json? eventList,
        Action? onAdd,
        Action<int>? onEdit,
        Action<int>? onDelete,
        Action? onClose,
        bool isGlobal,
        Action<string>? onLocate = null,
        IReadOnlySet<int>? completedIds = null
    )
    {
        _onAdd = onAdd;
        _onEdit = onEdit;
        _onDelete = onDelete;
        _onClose = onClose;
        _onLocate = onLocate;
        _completedIds = completedIds;
        IsShowing = true;
        Part("add-btn").IsDisplayed = onAdd is not null;
        Part<GameLabel>("title").locKey = isGlobal ? "EVENT_LIST_OF_MAP" : "EVENT_LIST_OF_BUILDING";
        RefreshList(eventList);
        ShowDialog();
    }

    public override void Hide()
    {
        var onClose = _onClose;
        IsShowing = false;
        _onAdd = _onClose = null;
        _onEdit = _onDelete = null;
        _onLocate = null;
        base.Hide();
        onClose?.Invoke();
    }

    public void RefreshList(Json? eventList)
    {
        eventList ??= Json.Missing;
        _listContainer.Clear();
        _listContainer.IsDisplayed = eventList.Count > 0;
        Part("empty-label").IsDisplayed = eventList.Count == 0;
        foreach (var (index, evt) in eventList.Index())
            AddRow(index, evt);
    }

    /// <param name="nameOfSide">null for the names that the map's author reads</param>
    public static (string Label, string Detail) GetTriggerDisplay(Json evt, Func<int, string>? nameOfSide = null)
    {
        nameOfSide ??= EventDialogVM.NameOfSide;
        var once = evt["repeatCount"].Int == 1 ? " " + L("EVENT_ONLY_ONCE_TAG") : "";
        switch (evt["triggerType"].Int)
        {
            case (int)EventTriggerType.Time when evt["timeMode"].Int == (int)TimeTriggerMode.Periodic:
                return (L("EVENT_TRIGGER_TIME"), $"({L("EVENT_EVERY")} {evt["timeDelay"].Int / 1000}s)");
            case (int)EventTriggerType.Time:
                return (L("EVENT_TRIGGER_TIME"), $"({evt["timeAbsolute"].Int / 1000}s)");
            case (int)EventTriggerType.Message:
                return (L("EVENT_TRIGGER_MESSAGE"), $"({EventDialogVM.GetMessageLabel(evt["messageKey"].Text)}{once})");
            case (int)EventTriggerType.Condition:
                var subject = EventDialogVM.GetConditionLabel(evt["conditionKey"].Text);
                var symbol = EventDialogVM.CompareLabels.ElementAtOrDefault(evt["conditionCompare"].Int) ?? "?";
                return (L("EVENT_TRIGGER_CONDITION"), $"({subject} {symbol} {evt["conditionValue"].Int}{once})");
            case (int)EventTriggerType.Bindling:
                return (L("EVENT_TRIGGER_BINDLING"), $"({nameOfSide(evt["bindlingValue"].Int)}{once})");
            default:
                return ("?", "");
        }
    }

    /// <inheritdoc cref="GetTriggerDisplay"/>
    public static (string Label, string Detail) GetEventTypeName(Json evt, Func<int, string>? nameOfSide = null)
    {
        nameOfSide ??= EventDialogVM.NameOfSide;
        if (evt["actionParams"] is not { IsList: true, Count: > 0 } action)
            return ("?", "");
        var kind = action[0].Text;
        var label = EventDialogVM.GetEventTypeLabel(kind);
        if (action[1].Text.Length == 0)
            return (label, "");
        if (kind == "Bindling")
            return (label, $"({nameOfSide(action[1].Int)})");
        var subType = EventDialogVM.GetSubTypeLabel(action[1].Text);
        if (action[2].Text.Length == 0 || !EventDialogVM.HasParameter(kind))
            return (label, $"({subType})");
        var number = int.TryParse(action[2].Text, CultureInfo.InvariantCulture, out var parsed) ? parsed : 0;
        return (label, FormattableString.Invariant($"({subType} {number:+0;-0})"));
    }

    private static string GetEntityKeyDisplay(Json node) => node["key"].Text is { Length: > 0 } key ? $"({key})" : "";

    private void AddRow(int index, Json evt)
    {
        var info = _listContainer.Append("event-item list-item").Append("event-item-info");
        info.OnClick(SoundType.Switch, () => _onEdit?.Invoke(index));
        if (_completedIds?.Contains(index + 1) == true)
            info.Append("event-item-check").Append("event-item-check-icon");
        else
            info.Append(GameLabel.Plain($"{index + 1}"), "event-item-index");

        var summary = info.Append("event-item-summary");
        var titles = summary.Append("event-item-title-row");
        AddTitle(titles, evt["source"], GetTriggerDisplay(evt, NameOfSide));
        titles.Append(GameLabel.Plain("→"), "event-item-title event-item-arrow");
        AddTitle(titles, evt["target"], GetEventTypeName(evt, NameOfSide));
        if (NameOfCell is not null && evt["target"]["position"].Text is { Length: > 0 } target)
            summary.Append(GameLabel.Plain(NameOfCell(target)), "event-item-target");
        if (evt["text"].Text.Length > 0)
            summary.Append(GameLabel.Plain(evt["text"].Text), "event-item-detail");

        if (evt["enabled"] is { Exists: true, Flag: false })
            info.Append(GameLabel.Plain("OFF"), "event-item-disabled");
        if (_onLocate is not null && evt["source"]["position"].Text is { Length: > 0 } position)
            AddButton(info, "event-item-locate", () => _onLocate?.Invoke(position));
        if (_onDelete is not null)
            AddButton(info, "event-item-del", () => DeleteOnce(() => _onDelete?.Invoke(index)));
    }

    private static void AddTitle(Element row, Json entity, (string Label, string Detail) title)
    {
        Add(GetEntityKeyDisplay(entity), "event-item-title-sub");
        Add(title.Label, "event-item-title");
        Add(title.Detail, "event-item-title-sub");

        void Add(string text, string look)
        {
            if (text.Length > 0)
                row.Append(GameLabel.Plain(text), look);
        }
    }

    private static void AddButton(Element row, string look, Action clicked)
    {
        var button = row.Append(new Button { Name = look }, look);
        button.Append($"{look}-icon");
        button.On<Click>(click =>
        {
            click.Stop();
            Play(SoundType.Click);
            clicked();
        });
    }
}
