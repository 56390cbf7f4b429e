namespace project.game.page;

using Hexmarch;
using Kiv;
using project.core.component;
using project.core.view;
using Keys = CreatePage.Keys;
using Message = Game.Spaces.DraftSystemMessage;
using Request = Game.Spaces.DraftSystemEvent;

/// <summary>
/// What the pages of the map editor and the map maker share: the tool, the palettes and their drags, and leaving. Both
/// use the keys of the editor's page.
/// </summary>
public abstract class DraftPage : NodePage
{
    protected const string Landforms = "Landforms",
        Terrains = "Terrains",
        Roads = "Roads",
        Builds = "Builds",
        Elements = "Elements",
        Decorations = "Decorations";

    protected readonly BasePage Page;
    protected readonly CommonComponent Common;
    protected readonly Json state;

    private static readonly string[] Layers = [Landforms, Terrains, Roads, Builds, Elements, Decorations];
    private readonly CloseGuard _closeGuard;

    /// <summary>A drag on the map is under way.</summary>
    private bool drag;

    /// <summary>The button went down on a piece of the palette and is still held.</summary>
    private bool _isPiecePressed;

    protected DraftPage(BasePage page, Json state)
    {
        Page = page;
        this.state = state;
        page.RegisterRootPage(this, state);
        Common = CommonComponent.Of(page);
        _closeGuard = new(() => HasUnsavedWork, save: () => Page.Trigger(Request.Save));
        // It keeps the badges that messages set while the page is open.
        _ = new GuideComponent(page);
    }

    /// <summary>False for a piece that is drawn on the map, such as a wall.</summary>
    protected virtual bool IsPieceDraggable => true;

    /// <summary>The chosen piece stays chosen after it was dropped on the map.</summary>
    protected virtual bool KeepsDroppedPiece => false;

    protected string Layer => state[Keys.Type].Text;
    protected bool HasUnsavedWork => state[Keys.Unsaved].Flag;
    private bool IsDraggingPiece => !state[Keys.AllowScroll].Flag;

    public virtual void OnInit()
    {
        Page.OnClick(Keys.Out, () => LeaveMap("退出编辑标题", () => JumpTo("Main")));
        Page.OnClick(Keys.OneClickBeautify, Beautify);
        Page.OnClick(Keys.SelectHandle, (string tool) => RefreshHandle(tool));
        Page.OnEvent(Keys.SelectElement, UIEvent.Select, (int row) => ChoosePiece(row));
        Page.OnEvent(Keys.SelectElement, UIEvent.Down, (int row) => _isPiecePressed = PressPiece(row));
        Page.OnEvent(Keys.SelectElement, UIEvent.Exit, (int _) => LeavePiece());
        Page.OnEvent(Keys.SelectElement, UIEvent.Drag, (int _) => DragPiece());
        Page.OnEvent(Keys.SelectElement, UIEvent.Up, (int _) => ReleasePiece());
        Page.Receive(Message.DragEnter, () => drag = true);
        Page.Receive(Message.DragExit, () => drag = false);
        Page.Receive(Message.BeautifyEnd, () => Common.LoadingEnd());
        Page.Receive(Message.Unsaved, (bool isUnsaved) => SetIfOther(Keys.Unsaved, isUnsaved));
    }

    public virtual void OnDestroy() => _closeGuard.Dispose();

    public void RefreshHandle(string tool)
    {
        if (tool == state[Keys.Handle].Text)
            return;
        Set(Keys.Handle, tool);
        Page.Trigger(Request.HandleEvent, tool);
    }

    protected static string ListKey(string layer) => $"{layer.ToLowerInvariant()}List";

    protected static string IndexKey(string layer) => $"{layer.ToLowerInvariant()}Index";

    protected void FillPalettes(IEnumerable<Json> elements)
    {
        var shown = elements.Where(row => row["show"].Flag).ToLookup(row => row["type"].Text);
        foreach (var layer in Layers)
            state[ListKey(layer)] = Json.List(shown[layer]);
    }

    /// <summary>Choosing a piece that is painted also selects its tool.</summary>
    protected abstract void ChoosePiece(int row);

    /// <summary>The button went down on a piece. False when that piece cannot be dragged out.</summary>
    protected abstract bool PressPiece(int row);

    /// <summary>The button went up on the piece on which it went down.</summary>
    protected virtual void ClickPiece() => Toast.Info("EDITOR_GUIDE_DRAG");

    /// <summary>Asks first what shall become of unsaved work.</summary>
    protected void LeaveMap(string titleKey, Action then) => _closeGuard.Ask(titleKey, then);

    protected void JumpTo(string scene)
    {
        Common.ReadyJump();
        Page.Trigger(SystemEvent.JumpScene, scene);
    }

    protected void Set(string key, Json value) => Page.Set(key, value);

    /// <summary>A stroke reports every cell, and binding the page for each would slow it down.</summary>
    protected void SetIfOther(string key, Json value)
    {
        if (!state[key].SameAs(value))
            Set(key, value);
    }

    /// <summary>Starts a palette drag. The exit event also fires after a mere hover, which is ignored.</summary>
    private void LeavePiece()
    {
        if (!_isPiecePressed || drag || IsDraggingPiece || !IsPieceDraggable)
            return;
        Page.Trigger(Request.SelectElementDown);
        Set(Keys.AllowScroll, false);
    }

    private void DragPiece()
    {
        if (IsDraggingPiece)
            Page.Trigger(Request.SelectElementDrag);
    }

    private void ReleasePiece()
    {
        if (!_isPiecePressed)
            return;
        _isPiecePressed = false;
        if (!IsDraggingPiece)
        {
            ClickPiece();
            return;
        }
        Page.Trigger(Request.SelectElementUp);
        if (!KeepsDroppedPiece)
            Page.Trigger(Request.ClearEvent);
        Set(Keys.AllowScroll, true);
    }

    private void Beautify()
    {
        Common.LoadingStart("美化中");
        Page.Trigger(Request.BeautifyStart);
    }
}
