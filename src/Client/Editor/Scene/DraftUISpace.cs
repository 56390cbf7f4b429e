namespace Game.Spaces;

using System.Numerics;
using Game.Defines;
using Kiv;
using Message = DraftSystemMessage;
using Request = DraftSystemEvent;

/// <summary>
/// What the map editor and the map maker share: a <see cref="MapDraft"/>, and the tools with which the pointer changes
/// it. The tool, the layer and the element are the page's choice.
/// </summary>
public abstract partial class DraftUISpace : BoardUISpace
{
    /// <summary>What the pointer does.</summary>
    public enum Handle
    {
        None,
        Move,
        Select,
        Link,
        Brush,
        Clear,
        SelectPosition,
        SelectPositions,
    }

    /// <summary>The layer that it works on.</summary>
    public enum Type
    {
        None,
        Landforms,
        Terrains,
        Roads,
        Builds,
        Elements,
        Decorations,
    }

    public CreateGameSpace gameSpace = null!;
    public DragElement DragElement = null!;
    public DragRoad DragRoad = null!;
    public SelectTag SelectTag = null!;
    public TipElement TipElement = null!;
    public CellCursor cursor = null!;

    protected Handle _handle;
    protected Type _type;

    /// <summary>What the page has chosen to paint with or to place.</summary>
    protected DefineElement? _element;
    private string _elementName = "";
    private Strokes _strokes = null!;
    private Beautifier _beautifier = null!;

    /// <summary>There once the scene has opened its board.</summary>
    public MapDraft Draft { get; private set; } = null!;

    /// <summary>One try for so many blocks of the board.</summary>
    protected abstract int BlocksPerDecoration { get; }

    public override void Init() => gameSpace.Init();

    public override void OnUpdate()
    {
        if (Draft is null)
            return;
        if (_beautifier.IsRunning)
        {
            _beautifier.Step();
            ReportBeautifyEnd();
        }
        ShowHint();
    }

    protected virtual void OnPage()
    {
        Page.On(Request.ClearEvent, () => _element = null);
        Page.On(Request.SelectElementDown, BeginPaletteDrag);
        Page.On(Request.SelectElementDrag, () => ScreenDrag(PointerPosition.X, PointerPosition.Y));
        Page.On(Request.SelectElementUp, EndPaletteDrag);
        Page.On(Request.BeautifyStart, StartBeautify);
    }

    protected void OpenBoard()
    {
        Draft = gameSpace.Render();
        _strokes = new(Draft);
        _beautifier = new(Draft);
        _ = new ElementViews(Draft);
    }

    /// <summary>An unknown tool or layer, or "none", changes nothing.</summary>
    protected static T Parse<T>(string name, T otherwise)
        where T : struct, Enum =>
        Enum.TryParse(name, ignoreCase: true, out T value) && !value.Equals(default(T)) ? value : otherwise;

    protected void ChooseElement(int elementId)
    {
        _elementName = Define.GetRefererData("element", $"{elementId}")["name"].Text;
        _element = GameCoreManager.single.GetElement(elementId);
    }

    private void StartBeautify()
    {
        _beautifier.Start(BlocksPerDecoration);
        ReportBeautifyEnd();
    }

    protected void EditTip(string text, bool warn = false) =>
        Page.Send(warn ? Message.ErrorMessage : Message.InfoMessage, text);

    private void ReportBeautifyEnd()
    {
        if (!_beautifier.IsRunning)
            Page.Send(Message.BeautifyEnd);
    }
}
