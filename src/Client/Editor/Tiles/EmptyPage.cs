namespace Game.Spaces;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using Request = EmptySystemEvent;

/// <summary>The page of the tile editor: the kinds of pieces and their templates. <see cref="EmptySpace"/> makes it.</summary>
public sealed class EmptyPage : NodePage
{
    public const string PAGE_KEY = "EmptyPage";

    [EventKey]
    private const string SwitchAssets = "switchAssets",
        MergeTerrain = "megreTerrain",
        RandomTerrain = "randomTerrain",
        ConfirmTerrain = "confirmTerrain",
        CancelTerrain = "cancelTerrain",
        SwitchMode = "switchMode",
        Action = "action";

    [StateKey]
    private const string ConfirmShow = "confirmShow",
        IsEditing = "editing",
        Started = "start",
        Mode = "mode",
        Assets = "assets";

    private static readonly (string Mode, string PaletteType, string EventKey, SystemValue Request)[] Modes =
    [
        ("block", "block", "switchBlock", Request.Block),
        ("plane", "cover", "switchPlane", Request.Plane),
        ("item", "item", "switchItem", Request.Item),
        ("sub", "sub", "switchSub", Request.Sub),
        ("area", "area", "switchArea", Request.Area),
    ];

    private readonly BasePage Page;
    private readonly Json state = Json.Object().With(Started, true).With(IsEditing, true);
    private readonly List<EmptySpace.ItemList> _palettes;

    public EmptyPage(BasePage page, List<EmptySpace.ItemList> palettes)
    {
        Page = page;
        _palettes = palettes;
        foreach (var (mode, type, _, _) in Modes)
        {
            var templates = palettes.Where(palette => palette.type == type).SelectMany(palette => palette.list);
            state[$"{mode}List"] = Json.List(templates.Select(template => (Json)template.Name));
        }
        page.RegisterRootPage(this, state);
    }

    public static void RegisterRefData()
    {
        PageKeys.Declare(typeof(EmptyPage), PAGE_KEY);
        foreach (var (mode, _, eventKey, _) in Modes)
        {
            RefData.AddRef("eventKey", eventKey, "");
            RefData.AddRef(PAGE_KEY, $"{mode}Show", "");
            RefData.AddRef(PAGE_KEY, $"{mode}List", "");
        }
    }

    public void OnInit()
    {
        foreach (var (_, type, eventKey, request) in Modes)
            Page.OnClick(eventKey, () => SwitchTo(type, request));
        Page.OnClick("out", () => Page.Trigger(SystemEvent.JumpScene, "Main"));
        Page.OnClick(SwitchMode, () => Page.Trigger(Request.Switch));
        Page.OnClick(ConfirmTerrain, () => Page.Trigger(Request.Confirm));
        Page.OnClick(CancelTerrain, () => Page.Trigger(Request.Cancel));
        Page.OnEvent(Action, UIEvent.Down, () => Page.Trigger(Request.ActionStart));
        Page.OnEvent(Action, UIEvent.Up, () => Page.Trigger(Request.ActionEnd));
        Page.OnClick(SwitchAssets, (string name) => Page.Trigger(Request.Assets, TemplateOf(name)));
        Page.OnClick(RandomTerrain, (string name) => Page.Trigger(Request.Random, TemplateOf(name)));
        Page.OnClick(MergeTerrain, () => Page.Trigger(Request.Merge));
        Page.Receive(EmptySystemMessage.Chosen, (SceneObject template) => Show(template));
        Page.Receive(EmptySystemMessage.NeedConfirm, () => Page.Set(ConfirmShow, true));
        Page.Receive(EmptySystemMessage.Building, () => Page.Set(ConfirmShow, false));
        Page.Receive(EmptySystemMessage.Editing, (bool isEditing) => Page.Set(IsEditing, isEditing));
    }

    public void OnDestroy() { }

    private SceneObject TemplateOf(string name) =>
        _palettes.SelectMany(palette => palette.list).First(template => template.Name == name);

    private void SwitchTo(string paletteType, SystemValue request)
    {
        Show(paletteType, assets: "");
        Page.Trigger(request);
    }

    private void Show(SceneObject template) =>
        Show(_palettes.First(palette => palette.list.Contains(template)).type, template.Name);

    private void Show(string paletteType, string assets)
    {
        foreach (var (mode, type, _, _) in Modes)
        {
            state[$"{mode}Show"] = type == paletteType;
            if (type == paletteType)
                state[Mode] = mode;
        }
        Page.Set(Assets, assets);
    }
}
