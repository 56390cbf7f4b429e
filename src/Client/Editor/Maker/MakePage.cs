namespace project.game.page;

using Game.Spaces;
using Hexmarch;
using Kiv;
using project.core.component;
using project.core.view;
using project.game.define;
using Message = Game.Spaces.MakeSystemMessage;
using Request = Game.Spaces.MakeSystemEvent;

/// <summary>The page of the map maker: its palettes and tools. The map belongs to <see cref="MakeUISpace"/>.</summary>
public sealed class MakePage : NodePage
{
    public const string PAGE_KEY = "MakePage";

    [StateKey]
    private const string MapNumber = "mapNumber";

    [EventKey]
    private const string Next = "next",
        Prev = "prev";

    private const string Landforms = "Landforms",
        Terrains = "Terrains",
        Roads = "Roads";

    private static readonly string[] Layers = [Landforms, Terrains, Roads, "Builds", "Elements", "Decorations"];

    private readonly BasePage Page;
    private readonly CommonComponent Common;
    private readonly Json state = InitState();
    private readonly CloseGuard _closeGuard;

    /// <summary>A drag on the map is under way.</summary>
    private bool drag;

    /// <summary>
    /// The exit event also fires after a mere hover; only an exit with the button held starts a drag.
    /// </summary>
    private bool _isPiecePressed;

    public MakePage(BasePage page)
    {
        Page = page;
        page.RegisterRootPage(this, state);
        Common = CommonComponent.Of(page);
        _closeGuard = new(() => state["unsaved"].Flag);
        // It keeps the badges that messages set while the map maker is open.
        _ = new GuideComponent(page);
    }

    private string Layer => state["type"].Text;
    private string IndexKey => $"{Layer.ToLowerInvariant()}Index";
    private bool IsDraggingPiece => !state["allowScroll"].Flag;

    /// <summary>Its other keys are those of the editor's page, which declares them.</summary>
    public static void RegisterRefData() => PageKeys.Declare(typeof(MakePage), PAGE_KEY);

    public void OnInit()
    {
        Page.OnClick("save", () => Page.Trigger(Request.Save));
        Page.OnClick(Next, () => LeaveMap(Request.Next));
        Page.OnClick(Prev, () => LeaveMap(Request.Prev));
        Page.OnClick("test", () => Page.Trigger(Request.Test));
        Page.OnClick("out", AskToLeave);
        Page.OnClick("oneClickBeautify", Beautify);
        Page.OnClick("switchType", (string layer) => RefreshType(layer));
        Page.OnClick("selectHandle", (string tool) => RefreshHandle(tool));
        Page.OnEvent("selectElement", UIEvent.Select, (int row) => ChoosePaint(row));
        Page.OnEvent("selectElement", UIEvent.Down, (int row) => PressPiece(row));
        Page.OnEvent("selectElement", UIEvent.Exit, (int _) => PullPiece());
        Page.OnEvent("selectElement", UIEvent.Drag, (int _) => MovePiece());
        Page.OnEvent("selectElement", UIEvent.Up, (int _) => DropPiece());

        Page.Receive(CoreSystemMessage.GameConnect, FillPalettes);
        Page.Receive(Message.DragEnter, () => drag = true);
        Page.Receive(Message.DragExit, () => drag = false);
        Page.Receive(Message.Test, () => JumpTo("Single"));
        Page.Receive(Message.BeautifyEnd, () => Common.LoadingEnd());
        Page.Receive(Message.InfoMessage, (string text) => Toast.Info(text));
        Page.Receive(Message.ErrorMessage, (string text) => Toast.Error(text));
        Page.Receive(Message.MapNumber, (int number) => Set(MapNumber, number));
        Page.Receive(Message.Unsaved, (bool isUnsaved) => Set("unsaved", isUnsaved));
    }

    public void OnDestroy() => _closeGuard.Dispose();

    public void RefreshHandle(string handle)
    {
        if (handle == state["handle"].Text)
            return;
        Set("handle", handle);
        Page.Trigger(Request.HandleEvent, handle);
    }

    /// <summary>Ground, heights and roads are chosen and then painted; the other pieces are dragged out of the palette.</summary>
    public void RefreshType(string type)
    {
        if (type == Layer)
            return;
        Set("type", type);
        Page.Trigger(Request.TypeEvent, type);
        state["handleBrushShow"] = type is Landforms or Terrains;
        state["handleLinkShow"] = type == Roads;
        if (type is Landforms or Terrains or Roads)
        {
            ChoosePaint(state[IndexKey].Int);
            return;
        }
        Page.Trigger(Request.ClearEvent);
        RefreshHandle("select");
    }

    private static Json InitState() =>
        Json.Object()
            .With("allowScroll", true)
            .With("landformsIndex", 0)
            .With("terrainsIndex", 0)
            .With("roadsIndex", 0);

    private static string ListKey(string layer) => $"{layer.ToLowerInvariant()}List";

    private void FillPalettes()
    {
        Common.Ready();
        var elements = Define
            .LoadData("element", ElementInfo.fields)
            .Where(row => row["show"].Flag && row["key"].Text != MapWalls.WallKey)
            .ToLookup(row => row["type"].Text);
        foreach (var layer in Layers)
            state[ListKey(layer)] = Json.List(elements[layer]);
        RefreshType(Landforms);
    }

    private void Beautify()
    {
        Common.LoadingStart("美化中");
        Page.Trigger(Request.BeautifyStart);
    }

    private void AskToLeave() =>
        ConfirmDialog.AskIf(state["unsaved"].Flag, "退出编辑标题", "退出编辑描述", () => JumpTo("Main"));

    private void JumpTo(string scene)
    {
        Common.ReadyJump();
        Page.Trigger(SystemEvent.JumpScene, scene);
    }

    private void LeaveMap(SystemValue request) =>
        ConfirmDialog.AskIf(state["unsaved"].Flag, "EDITOR_UNSAVED", "退出编辑描述", () => Page.Trigger(request));

    private void ChoosePaint(int row)
    {
        Set(IndexKey, row);
        SendPiece(row);
        RefreshHandle(Layer == Roads ? "link" : "brush");
    }

    private void PressPiece(int row)
    {
        _isPiecePressed = true;
        RefreshHandle("select");
        SendPiece(row);
    }

    private void PullPiece()
    {
        if (!_isPiecePressed || drag)
            return;
        Page.Trigger(Request.SelectElementDown);
        Set("allowScroll", false);
    }

    private void MovePiece()
    {
        if (IsDraggingPiece)
            Page.Trigger(Request.SelectElementDrag);
    }

    private void DropPiece()
    {
        _isPiecePressed = false;
        if (!IsDraggingPiece)
            return;
        Page.Trigger(Request.SelectElementUp);
        Page.Trigger(Request.ClearEvent);
        Set("allowScroll", true);
    }

    private void SendPiece(int row) => Page.Trigger(Request.ElementEvent, state[ListKey(Layer)][row]["id"].Int);

    /// <summary>A stroke reports every cell, and only a change is worth binding the page.</summary>
    private void Set(string key, Json value)
    {
        if (state[key].SameAs(value))
            return;
        state[key] = value;
        Page.RefreshUI();
    }
}
