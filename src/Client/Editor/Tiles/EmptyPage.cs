namespace Game.Spaces;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using Request = EmptySystemEvent;

/// <summary>The page of the tile editor: the four kinds of pieces and their templates. <see cref="EmptySpace"/> makes it.</summary>
public sealed class EmptyPage : NodePage
{
    public const string PAGE_KEY = "EmptyPage";

    private static readonly (string Mode, string PaletteType, string EventKey, SystemValue Request)[] Modes =
    [
        ("block", "block", "switchBlock", Request.Block),
        ("plane", "cover", "switchPlane", Request.Plane),
        ("item", "item", "switchItem", Request.Item),
        ("sub", "sub", "switchSub", Request.Sub),
    ];

    private readonly BasePage Page;
    private readonly Json state = Json.Object().With("start", true);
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
        RefData.AddRef(PAGE_KEY, "start", "开始");
        RefData.AddRef(PAGE_KEY, "mode", "当前模式");
        RefData.AddRef(PAGE_KEY, "assets", "当前资源");
        foreach (var (mode, _, eventKey, _) in Modes)
        {
            RefData.AddRef("eventKey", eventKey, $"切换{mode}");
            RefData.AddRef(PAGE_KEY, $"{mode}Show", $"{mode}显示");
            RefData.AddRef(PAGE_KEY, $"{mode}List", $"{mode}列表");
        }
    }

    public void OnInit()
    {
        foreach (var (_, _, eventKey, request) in Modes)
            Page.OnClick(eventKey, () => Page.Trigger(request));
        Page.OnClick("switchAssets", (string name) => Page.Trigger(Request.Assets, TemplateOf(name)));
        Page.OnClick("randomTerrain", (string name) => Page.Trigger(Request.Random, TemplateOf(name)));
        Page.OnClick("megreTerrain", () => Page.Trigger(Request.Merge));
        Page.Receive(EmptySystemMessage.Chosen, (SceneObject template) => Show(template));
    }

    public void OnDestroy() { }

    private SceneObject TemplateOf(string name) =>
        _palettes.SelectMany(palette => palette.list).First(template => template.Name == name);

    private void Show(SceneObject template)
    {
        var chosen = _palettes.First(palette => palette.list.Contains(template));
        foreach (var (mode, type, _, _) in Modes)
        {
            state[$"{mode}Show"] = type == chosen.type;
            if (type == chosen.type)
                state["mode"] = mode;
        }
        state["assets"] = template.Name;
        Page.RefreshUI();
    }
}
