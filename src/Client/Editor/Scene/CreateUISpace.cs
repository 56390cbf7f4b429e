namespace Game.Spaces;

using Game.Managers;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using Message = CreateSystemMessage;
using Request = CreateSystemEvent;

/// <summary>
/// The map editor. It holds the <see cref="MapDraft"/>, answers the requests of <c>CreatePage</c>, and turns the pointer
/// into edits with the tool and the element that the page has chosen.
/// </summary>
public partial class CreateUISpace : DraftUISpace
{
    /// <summary>Looks down on the map for its thumbnail.</summary>
    public Camera ThumbCamera = null!;
    public DragSelectPositions DragSelectPositions = null!;

    /// <summary>The tool to which the end of a pick returns.</summary>
    private Handle _tmpHandle;

    protected override int BlocksPerDecoration => 3;

    private static GameSingleManager Profile => GameSingleManager.single;

    public override void InitAfter()
    {
        if (Profile.IsLogin())
            Open();
        else
            Page.Receive(SystemMessage.LoginFinish, Open);
    }

    public override void OnUpdate()
    {
        base.OnUpdate();
        if (!_isDragging)
            _unsaved?.Keep();
    }

    /// <summary>Marks a cell and brings it into view.</summary>
    public void ShowError(Vector2Int cell)
    {
        SelectTag.ShowErrorTag(FormatPosition(cell));
        freeCamera.ToPosition(Cells.Centre(cell), onlyMove: true);
    }

    protected override void WhenDestroyed()
    {
        _unsaved?.Forget();
        base.WhenDestroyed();
    }

    private void Open()
    {
        if (Draft is not null)
            return;
        Render();
        Connect();
    }

    private void Render()
    {
        OpenBoard();
        Draft.StatusChanged += OnStatusChanged;
        OnPage();
        if (auto)
            LoadOnline(id);
        else
            LoadSelected();
    }

    protected override void OnPage()
    {
        base.OnPage();
        Page.On(Request.HandleEvent, (string tool) => Choose(() => _handle = Parse(tool, otherwise: _handle)));
        Page.On(Request.TypeEvent, (string layer) => Choose(() => _type = Parse(layer, otherwise: _type)));
        Page.On(Request.SelectElement, (int elementId) => Choose(() => ChooseElement(elementId)));
        Page.On(Request.DragElement, (int elementId) => Choose(() => ChooseElement(elementId)));
        Page.On(Request.CancelElement, HideSelection);
        Page.On(Request.CloseDetails, TakeRoomBack);

        Page.On(Request.SaveElement, (Json record) => Draft.Elements.SaveElement(record));
        Page.On(Request.SaveMap, (Json map) => ChangeMap(map));
        Page.On(Request.Save, SaveFlow);
        Page.On(Request.Check, CheckFlow);
        Page.On(Request.Test, TestFlow);
        Page.On(Request.SaveOfficial, () => SaveOfficialFlow(() => EditTip("保存成功")));
        Page.On(Request.TestOfficial, () => SaveOfficialFlow(() => Page.Send(Message.Test, Kind)));

        Page.On(Request.SelectPosition, () => BeginPick(Handle.SelectPosition));
        Page.On(Request.SelectPositions, () => BeginPick(Handle.SelectPositions));
        Page.On(Request.SelectPositions, (int _) => BeginPick(Handle.SelectPositions));
        Page.On(Request.CancelPosition, EndPick);
        Page.On(Request.CancelPositions, EndPick);
        Page.On(Request.SelectTarget, () => _selectTarget = true);
        Page.On(Request.CancelTarget, () => _selectTarget = false);

        Page.On(Request.AddEvent, (Json evt) => ChangeEvents(events => events.AddEvent(evt)));
        Page.On(Request.RemoveEvent, (int index) => ChangeEvents(events => events.RemoveEvent(index)));
        Page.On(Request.UpdateEvent, (Json evt) => ChangeEvents(events => events.UpdateEvent(evt)));
        Page.On(Request.GetEvents, SendEvents);
    }

    /// <summary>Another tool, layer or element ends the selection.</summary>
    private void Choose(Action choice)
    {
        choice();
        Page.Send(Message.CancelElement);
    }

    private void ChangeEvents(Action<MapEvents> change)
    {
        change(Draft.Events);
        SendEvents();
    }

    private void SendEvents()
    {
        var pieces = Json.Object();
        foreach (var (cell, record) in Draft.Elements.Records)
        {
            var usualName = Texts.Translate(Define.GetRefererData("element", record["id"].Text)["name"].Text);
            var ownName = record["detail"]["name"].Text;
            pieces[MathTools.ToString(cell)] = Json.Object()
                .With("name", ownName.Length > 0 ? ownName : usualName)
                .With("side", record["detail"]["identity"])
                .With("canChange", MapElements.CanChangeByEvent(MapElements.DefinitionOf(record)));
        }
        Page.Send(Message.Pieces, pieces);
        Page.Send(Message.EventList, Draft.Events.GetEventListJSON());
    }

    /// <summary>
    /// After a second, in which the player reads what is coming. It waits for a drag to end, because a dragged building
    /// is not on the board.
    /// </summary>
    private void Later(Action step) =>
        GameCenter.single.WaitSeconds(
            1,
            () =>
            {
                if (IsGone)
                    return;
                if (_isDragging)
                    Later(step);
                else
                    step();
            }
        );
}
