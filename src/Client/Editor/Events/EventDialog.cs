/*
 * Edits one event through a view model that holds the choices while the dialog is open. Show
 * stores the callbacks, gives the view model its sides, resets or loads it, and then fills the
 * controls from it. Dropdowns, selectors and the switch write to the view model at once, whereas
 * text and number fields are read only in OnConfirm. That method checks the target, hides the
 * dialog and hands the collected event to the caller. Whether a target picker was passed to Show
 * decides between a global event and one of a cell.
 */
namespace project.game.view;

using System.Globalization;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>Makes or changes one scripted event of a map: when it fires, and what it does to which building.</summary>
public sealed class EventDialog : CountedDialog
{
    public const string TemplateName = "EventDialog";

    private const int TimeStep = 5,
        TroopStep = 10;

    private readonly EventDialogVM _vm;
    private readonly TextField _textField,
        _paramsField,
        _positionField;
    private readonly IntegerField _timeField,
        _conditionField;
    private readonly GameDropdown _conditionSourceDropdown,
        _conditionCompareDropdown,
        _messageTypeDropdown,
        _bindlingDropdown,
        _subTypeDropdown,
        _targetModeDropdown;
    private readonly Switch _onlySwitch;
    private Action<Json>? _onConfirm;
    private Action? _onSelectTarget;

    public EventDialog()
    {
        // The view model has to exist before the dropdowns below, because their handlers are bound
        // to this instance.
        _vm = new EventDialogVM(Hide, OnConfirm);
        LoadTemplate(TemplateName, _vm);
        _textField = Part<TextField>("event-text");
        _paramsField = Part<TextField>("action-params");
        _positionField = Part<TextField>("target-position");
        _timeField = Part<IntegerField>("time-field");
        _conditionField = Part<IntegerField>("condition-value");
        _onlySwitch = ReplaceElement("only-toggle", new Switch(true, SetOnlyOnce));
        _conditionSourceDropdown = ReplaceWithDropdown("condition-source", index => _vm.ConditionSourceIndex = index);
        _conditionCompareDropdown = ReplaceWithDropdown(
            "condition-compare",
            index => _vm.ConditionCompareIndex = index
        );
        _messageTypeDropdown = ReplaceWithDropdown("message-type", _vm.SetMessageType);
        _subTypeDropdown = ReplaceWithDropdown("sub-type", _vm.SetSubType);
        _targetModeDropdown = ReplaceWithDropdown("target-mode", ChangeTargetMode);
        _bindlingDropdown = ReplaceWithDropdown("bindling-value", _vm.SetOwner);

        // The buttons stop at zero: from 3, one step down would give -2 and yields 0.
        BindSteps("time", steps => _timeField.Value = Math.Max(0, _timeField.Value + steps * TimeStep));
        BindSteps("condition", steps => _conditionField.Value = Math.Max(0, _conditionField.Value + steps));
        BindSteps("params", StepParameter);
        Part("target-select-btn").OnClick(SoundType.Switch, () => _onSelectTarget?.Invoke());
        ViewRoot.EnableDragScroll(Part<ScrollView>("body"));
    }

    public Func<string, string> NameOfCell { get; init; } = cell => cell;

    /// <summary>Whether the building in a cell can get another kind or owner.</summary>
    public Func<string, bool> CanChange { get; init; } = _ => true;

    /// <summary>The sides of the map.</summary>
    public Func<IEnumerable<int>> Sides { get; init; } = () => [];

    /// <param name="onSelectTarget">lets the player pick a building; null for an event that belongs to one</param>
    public void Show(Json? existingEvent, Action<Json>? onConfirm, Action? onSelectTarget)
    {
        // The callbacks are stored before the fields are shown, because ShowFields looks at the
        // picker to decide whether the target section is visible.
        _onConfirm = onConfirm;
        _onSelectTarget = onSelectTarget;
        // A side that the event names stays on offer, also when the map no longer has it.
        var named = existingEvent ?? Json.Missing;
        // This comes before the event is loaded and the owner list is filled, since that list is
        // filtered by these sides. On a map with sides 1 and 2, an event that names side 3 still
        // offers all three.
        _vm.Sides = [.. Sides(), named["bindlingValue"].Int, named["actionParams"][1].Int];
        var eventType = onSelectTarget is null ? EventDialogVM.CellEvent : EventDialogVM.GlobalEvent;
        if (existingEvent is null)
            _vm.ResetFields(eventType);
        else
            _vm.LoadEvent(existingEvent, eventType);
        ShowFields();
        ShowDialog();
    }

    /// <summary>
    /// Dropping the callbacks keeps a closed dialog from calling the code that opened it last.
    /// OnConfirm therefore has to copy its callback before it gets here.
    /// </summary>
    public override void Hide()
    {
        _onConfirm = null;
        _onSelectTarget = null;
        base.Hide();
    }

    public void SetTargetPosition(string position)
    {
        // The view model keeps the plain cell while the field shows its readable name, so the
        // field must not be read back as the target.
        _vm.TargetPosition = position;
        _positionField.SetValueWithoutNotify(NameOfCell(position));
    }

    private void ShowFields()
    {
        Part("target-section").IsDisplayed = _onSelectTarget is not null;
        _textField.SetValueWithoutNotify(_vm.EventText);
        _paramsField.SetValueWithoutNotify(_vm.ActionParams);
        _positionField.SetValueWithoutNotify(NameOfCell(_vm.TargetPosition));
        _positionField.Placeholder = ViewTools.L("EVENT_NO_TARGET");
        _textField.Placeholder = ViewTools.L("EVENT_TEXT_HINT");
        _timeField.SetValueWithoutNotify(_vm.TimeValue);
        _conditionField.SetValueWithoutNotify(_vm.ConditionValue);
        _onlySwitch.SetValueWithoutNotify(_vm.OnlyOnce);
        // The line above sets the switch without its handler, so the note beside the time has to
        // be brought up to date by this call.
        SetOnlyOnce(_vm.OnlyOnce);
        Offer(_conditionCompareDropdown, EventDialogVM.CompareLabels, _vm.ConditionCompareIndex);
        Offer(_messageTypeDropdown, EventDialogVM.MessageTypeLabels, _vm.MessageTypeIndex);
        Offer(_bindlingDropdown, _vm.GetOwnerLabels(), _vm.OwnerIndex);
        // The stored mode is a value, not a position in the list, and a mode that the list lacks
        // selects the first entry.
        var targetMode = EventDialogVM.TargetModeToDropdownIndex(_vm.TargetMode);
        Offer(_targetModeDropdown, EventDialogVM.TargetModeLabels, targetMode);
        ShowChoicesOfMode();
    }

    private void SetOnlyOnce(bool isOn)
    {
        _vm.OnlyOnce = isOn;
        Part<Label>("time-note").Text = _vm.TimeNote;
    }

    private void ChangeTargetMode(int index)
    {
        _vm.SetTargetModeInternal(EventDialogVM.TargetModeValues[index]);
        ShowChoicesOfMode();
    }

    /// <summary>
    /// Triggers, conditions and event types can all differ between modes, so they are rebuilt
    /// together. The sub-types come last because they depend on the event type.
    /// </summary>
    private void ShowChoicesOfMode()
    {
        var trigger = _vm.TriggerTypeToSelectorIndex();
        CreateSelector("trigger-selector-container", _vm.GetTriggerLabels(), trigger, _vm.SetTriggerType);
        CreateSelector("event-type-selector-container", _vm.GetEventTypeLabels(), _vm.EventTypeIndex, ChangeEventType);
        Offer(_conditionSourceDropdown, _vm.GetConditionLabels(), _vm.ConditionSourceIndex);
        UpdateSubTypeDropdown();
    }

    /// <summary>
    /// The type is set first: the description and the sub-types are both looked up from the type
    /// that is current.
    /// </summary>
    private void ChangeEventType(int index)
    {
        _vm.SetEventType(index);
        UpdateSubTypeDropdown();
    }

    private void UpdateSubTypeDropdown()
    {
        Part<Label>("event-type-desc-text").Text = _vm.EventTypeDesc;
        Offer(_subTypeDropdown, _vm.GetSubTypeLabels(), _vm.SubTypeIndex);
    }

    private void OnConfirm()
    {
        // These four fields have no handler that feeds the view model, so what was typed or
        // stepped arrives there only now. It does so before the checks, and a failed check leaves
        // the dialog open with everything kept.
        _vm.EventText = _textField.Value;
        _vm.TimeValue = _timeField.Value;
        _vm.ConditionValue = _conditionField.Value;
        _vm.ActionParams = _paramsField.Value;
        // An event that belongs to a cell has no picker and is not asked for a target.
        if (_onSelectTarget is not null && _vm.TargetPosition.Length == 0)
        {
            Toast.Warn("EVENT_TARGET_NOT_SELECTED");
            return;
        }
        if (EventDialogVM.ReplacesBuilding(_vm.EventTypeKey) && !CanChange(_vm.TargetPosition))
        {
            Toast.Warn("对这种建筑不起作用");
            return;
        }
        // Hide clears the field, so the callback is copied first. The dialog is already closed
        // when the callback runs, which lets the callback show it again without having that
        // undone.
        var onConfirm = _onConfirm;
        Hide();
        onConfirm?.Invoke(_vm.CollectEvent());
    }

    /// <summary>
    /// Unlike the time and the condition, this amount has no lower bound here: one step down from 5
    /// gives -5.
    /// </summary>
    private void StepParameter(int steps)
    {
        var troops = ((Json)_paramsField.Value).Int + steps * TroopStep;
        _paramsField.Value = troops.ToString(CultureInfo.InvariantCulture);
    }

    /// <summary>
    /// The template needs a pair of parts named after the field, such as "time-less" and
    /// "time-more".
    /// </summary>
    private void BindSteps(string field, Action<int> step)
    {
        Part($"{field}-less").OnClick(SoundType.Switch, () => step(-1));
        Part($"{field}-more").OnClick(SoundType.Switch, () => step(1));
    }

    private static void Offer(GameDropdown dropdown, string[] choices, int index)
    {
        // The choices go in first because the index refers to the new list. It is clamped to that
        // list: 5 among three choices becomes 2, and an empty list gives -1. No change handler
        // runs, so filling a dropdown does not alter the view model.
        dropdown.choices = choices;
        dropdown.SetIndexWithoutNotify(Math.Min(Math.Max(index, 0), choices.Length - 1));
    }

    /// <summary>A row of buttons of which one is chosen, in place of the container's last one.</summary>
    private void CreateSelector(string containerName, string[] labels, int activeIndex, Action<int> onChange)
    {
        const string Active = "selector-btn--active";
        var container = Part(containerName);
        // Selectors are rebuilt whenever the mode changes, and without this the old row would stay
        // beside the new one.
        container.Clear();
        var row = container.Append("selector-row");
        foreach (var (index, label) in labels.Index())
        {
            var button = row.Append(new Button(), "selector-btn");
            button.Append(new GameLabel(label, localize: false), "selector-btn-text");
            button.SetClass(Active, index == activeIndex);
            button.OnClick(
                SoundType.Switch,
                () =>
                {
                    // The row is not rebuilt on a click, so the highlight is moved by hand before
                    // the choice is reported.
                    foreach (var other in row.Children)
                        other.SetClass(Active, other == button);
                    onChange(index);
                }
            );
        }
    }

    private GameDropdown ReplaceWithDropdown(string name, Action<int> onChange)
    {
        var dropdown = ReplaceElement(name, new GameDropdown());
        dropdown.AddClass("event-dropdown");
        dropdown.OnValueChanged += onChange;
        return dropdown;
    }

    /// <summary>
    /// Puts a control made in code where the template has a placeholder. The position is looked up
    /// while the placeholder is still in its parent, and the replacement takes over the name, so it
    /// keeps both its place among its siblings and the name it is known by.
    /// </summary>
    private T ReplaceElement<T>(string name, T replacement)
        where T : Element
    {
        var placeholder = Part(name);
        var parent = placeholder.Parent!;
        replacement.Name = name;
        parent.Insert(parent.Children.ToList().IndexOf(placeholder), replacement);
        placeholder.Remove();
        return replacement;
    }
}
