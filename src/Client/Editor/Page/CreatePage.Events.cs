namespace project.game.page;

using Hexmarch;
using Kiv;
using project.core.view;
using project.game.view;
using Message = Game.Spaces.CreateSystemMessage;
using Request = Game.Spaces.CreateSystemEvent;

// The scripted events, and picking a building on the map: as the target of an event, or as the goal of the map.
public sealed partial class CreatePage
{
    /// <summary>Null lists all events, the empty text those of the whole map, a cell those of its building.</summary>
    private string? _eventFilterPosition;

    /// <summary>For each listed row, the event's index in the full list.</summary>
    private List<int> _eventIndexMapping = [];

    private static CreateView? View => ViewRoot.Get<CreateView>();
    private bool ListsCellEvents => !string.IsNullOrEmpty(_eventFilterPosition);
    private bool IsPickingForEvent => state[Keys.EventSelectTarget].Text.Length > 0;

    /// <summary>An event of a building has no target to pick.</summary>
    private Action? TargetPick => ListsCellEvents ? null : EnterEventSelectTarget;

    private void OnEvents()
    {
        Page.OnClick(Keys.ChangeEvent, OpenEvents);
        Page.OnClick(Keys.ShowMapEvents, OpenMapEvents);
        Page.OnClick(Keys.SelectTargetHandle, PickGoal);
        Page.OnEvent(Keys.SelectTargetHandle, UIEvent.Cancel, EndTargetPick);
        Page.Receive(Message.Pieces, (Json pieces) => View?.Pieces = pieces);
        Page.Receive(Message.EventList, (Json events) => ShowEvents(events));
        Page.Receive(Message.SelectTarget, (string cell) => TakeTarget(cell));
    }

    private void OpenEvents()
    {
        _eventFilterPosition = state[Keys.DetailShow].Flag ? state[Keys.ElementDetail]["offset"].Text : "";
        Page.Trigger(Request.GetEvents);
    }

    private void OpenMapEvents()
    {
        CloseDetail();
        OpenEvents();
    }

    private void ShowEvents(Json events)
    {
        state[Keys.EventList] = events;
        var listed = FilterEventList(events);
        if (View is { HasEventListDialog: true } view)
        {
            view.RefreshEventList(listed);
        }
        else
        {
            View?.ShowEventListDialog(
                listed,
                AddEvent,
                EditEvent,
                DeleteEvent,
                () => _eventFilterPosition = null,
                !ListsCellEvents
            );
        }
    }

    private Json FilterEventList(Json all)
    {
        _eventIndexMapping = [.. Enumerable.Range(0, all.Count).Where(index => IsListed(all[index]))];
        return Json.List(_eventIndexMapping.Select(index => all[index]));

        bool IsListed(Json evt) =>
            _eventFilterPosition is null || evt["source"]["position"].Text == _eventFilterPosition;
    }

    private void AddEvent()
    {
        var blank = _eventFilterPosition is { Length: > 0 } cell
            ? Json.Object()
                .With("target", EventDialogVM.BuildingAt(cell))
                .With("source", EventDialogVM.BuildingAt(cell))
            : null;
        View?.ShowEventDialog(blank, evt => Page.Trigger(Request.AddEvent, evt), TargetPick);
    }

    private void EditEvent(int row)
    {
        if (row >= _eventIndexMapping.Count)
            return;
        var index = _eventIndexMapping[row];
        state[Keys.EventIndex] = index;
        View?.ShowEventDialog(
            state[Keys.EventList][index],
            evt => Page.Trigger(Request.UpdateEvent, evt.With(MapEvents.IndexKey, index)),
            TargetPick
        );
    }

    private void DeleteEvent(int row)
    {
        if (row < _eventIndexMapping.Count)
            Page.Trigger(Request.RemoveEvent, _eventIndexMapping[row]);
    }

    private void EnterEventSelectTarget()
    {
        state[Keys.EventSelectTarget] = "target";
        View?.PauseEventDialog();
        View?.PauseEventListDialog();
        BeginTargetPick();
    }

    private void PickGoal()
    {
        state[Keys.SettingShow] = false;
        BeginTargetPick();
    }

    private void BeginTargetPick()
    {
        Set(Keys.SelectTargetShow, true);
        Page.Trigger(Request.SelectTarget);
        RefreshHandle("select");
    }

    private void TakeTarget(string cell)
    {
        if (IsPickingForEvent)
        {
            View?.SetEventTargetPosition(cell);
            EndTargetPick();
            return;
        }
        ConfirmDialog.Ask(
            "选择目标标题",
            "选择目标描述",
            () =>
            {
                SaveSetting(MapData, "target", cell);
                EndTargetPick();
            }
        );
    }

    /// <summary>Ends the pick and reopens the panel or dialogs that it has hidden.</summary>
    private void EndTargetPick()
    {
        Page.Trigger(Request.CancelTarget);
        Set(Keys.SelectTargetShow, false);
        if (!IsPickingForEvent)
        {
            OpenSettings();
            return;
        }
        state[Keys.EventSelectTarget] = "";
        View?.ResumeEventListDialog();
        View?.ResumeEventDialog();
    }
}
