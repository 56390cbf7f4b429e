namespace Game.Spaces;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using Request = EmptySystemEvent;

/// <summary>The page of the tile editor: the kinds of pieces and their templates. <see cref="EmptySpace"/> makes it.</summary>
public sealed class EmptyPage : NodePage
{
    public const string PAGE_KEY = "EmptyPage";

    private static readonly (string Mode, string PaletteType, string EventKey, SystemValue Request)[] Modes =
    [
        ("block", "block", "switchBlock", Request.Block),
        ("plane", "cover", "switchPlane", Request.Plane),
        ("item", "item", "switchItem", Request.Item),
        ("sub", "sub", "switchSub", Request.Sub),
        ("area", "area", "switchArea", Request.Area),
    ];

    private readonly BasePage Page;
    private readonly Json state = Json.Object().With("start", true).With("editing", true);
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
        RefData.AddRef("dataKey", PAGE_KEY, "empty页面");
        RefData.AddRef("eventKey", "switchAssets", "切换资源");
        RefData.AddRef("eventKey", "megreTerrain", "合并修改");
        RefData.AddRef("eventKey", "randomTerrain", "随机创建");
        RefData.AddRef("eventKey", "confirmTerrain", "确认修改");
        RefData.AddRef("eventKey", "cancelTerrain", "取消修改");
        RefData.AddRef("eventKey", "switchMode", "切换模式");
        RefData.AddRef("eventKey", "action", "操作");
        RefData.AddRef(PAGE_KEY, "confirmShow", "确认显示");
        RefData.AddRef(PAGE_KEY, "editing", "编辑中");
        RefData.AddRef(PAGE_KEY, "start", "开始");
        RefData.AddRef(PAGE_KEY, "mode", "当前模式");
        RefData.AddRef(PAGE_KEY, "assets", "当前资源");
        foreach (var (mode, _, eventKey, _) in Modes)
        {
            var name = char.ToUpperInvariant(mode[0]) + mode[1..];
            RefData.AddRef("eventKey", eventKey, $"切换{name}");
            RefData.AddRef(PAGE_KEY, $"{mode}Show", $"{name}显示");
            RefData.AddRef(PAGE_KEY, $"{mode}List", $"{name}列表");
        }
    }

    public void OnInit()
    {
        foreach (var (_, type, eventKey, request) in Modes)
            Page.OnClick(eventKey, () => SwitchTo(type, request));
        Page.OnClick("switchMode", () => Page.Trigger(Request.Switch));
        Page.OnClick("confirmTerrain", () => Page.Trigger(Request.Confirm));
        Page.OnClick("cancelTerrain", () => Page.Trigger(Request.Cancel));
        Page.OnEvent("action", UIEvent.Down, () => Page.Trigger(Request.ActionStart));
        Page.OnEvent("action", UIEvent.Up, () => Page.Trigger(Request.ActionEnd));
        Page.OnClick("switchAssets", (string name) => Page.Trigger(Request.Assets, TemplateOf(name)));
        Page.OnClick("randomTerrain", (string name) => Page.Trigger(Request.Random, TemplateOf(name)));
        Page.OnClick("megreTerrain", () => Page.Trigger(Request.Merge));
        Page.Receive(EmptySystemMessage.Chosen, (SceneObject template) => Show(template));
        Page.Receive(EmptySystemMessage.NeedConfirm, () => Set("confirmShow", true));
        Page.Receive(EmptySystemMessage.Building, () => Set("confirmShow", false));
        Page.Receive(EmptySystemMessage.Editing, (bool isEditing) => Set("editing", isEditing));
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
                state["mode"] = mode;
        }
        Set("assets", assets);
    }

    private void Set(string key, Json value)
    {
        state[key] = value;
        Page.RefreshUI();
    }
}
