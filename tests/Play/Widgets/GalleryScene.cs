namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>Every widget, bound to one state: a HUD, a page of controls, lists and values, a dialog and a drawer.</summary>
public class GalleryScene : ViewScene
{
    private static readonly string Folder = Path.Combine(Places.Root, "tests", "Play", "Widgets", "content");
    private static readonly string[] Units =
    [
        "footman",
        "archer",
        "mason",
        "warden",
        "wraith",
        "acolyte",
        "frostman",
        "shadow",
        "hireling",
        "boat",
    ];

    private readonly BasePage _page = new();
    private readonly List<string> _heard = [];

    private Json State => _page.state;

    protected override DocumentTemplate DefaultView => null!;

    protected override void Build()
    {
        base.Build();
        Resources.AddFolder(Folder);
        AddTexts();
        _page.state = Json.Parse(
            """
            { "user": { "name": "Alexandra", "avatar": "adult_3", "side": "Player1" }, "gold": 1250, "crystal": 0, "price": 300,
              "endTime": 185, "news": 3, "tab": "controls", "kind": "units", "level": 4, "stars": 3, "attack": 17, "defence": 0.35,
              "xp": 140, "xpMax": 200, "volume": 70, "quality": 2, "qualities": ["低", "中", "高"], "showRoutes": true, "difficulty": 0,
              "unitIndex": 1, "skillIndex": -1,
              "skills": [{ "icon": "fire-wave", "price": 200 }, { "icon": "hunting-horn", "price": 450 }, { "icon": "zeppelin", "price": 2000 }] }
            """
        );
        State["units"] = Json.List(Units.Select(UnitRow));
        Handle();
        _page.BindNode(Templates.Find("Gallery")!.Clone().Get<NodeHelper>()!);
    }

    protected override void Frame(float seconds)
    {
        _page.Update();
        base.Frame(seconds);
    }

    [Theory]
    [InlineData(English, 1920, 1080)]
    public void EveryScreenFits(string language, int width, int height)
    {
        Open(language, width, height);
        Look("hud");
        Set("settingShow", true);
        Look("dialog");
        Set("settingShow", false);
        Set("drawerShow", true);
        Look("drawer");
        Set("drawerShow", false);
        Set("pageShow", true);
        Look("controls");
        Set("tab", "lists");
        Look("lists");
    }

    private static Json UnitRow(string key, int index) =>
        Json.Object()
            .With("key", key)
            .With("name", $"unit.{key}")
            .With("desc", $"unit.{key}.desc")
            .With("price", 250 * (index + 1))
            .With("stars", index % 4);

    /// <summary>The gallery's own texts, over the game's. A line is the key, the English text, and the Chinese one if it differs.</summary>
    private static void AddTexts()
    {
        var language = Localization.Instance.Current;
        var texts = Localization.Cov(Resource.GetLocalLanguage(Localization.LanguageLocalFileName(language))!.Text);
        foreach (var cells in File.ReadLines(Path.Combine(Folder, "gallery-texts.txt")).Select(line => line.Split('|')))
            texts[cells[0]] = language == Language.English ? cells[1] : cells.ElementAtOrDefault(2) ?? cells[0];
        var file = string.Join('\n', texts.Select(text => $"{text.Key}: {text.Value}"));
        Localization.Instance.Update(new Dictionary<Language, string> { [language] = file });
    }

    private void Set(string key, Json value)
    {
        State[key] = value;
        _page.RefreshUI();
    }

    private void Handle()
    {
        foreach (
            var (eventKey, flag) in new[]
            {
                ("showPage", "pageShow"),
                ("showSetting", "settingShow"),
                ("showDrawer", "drawerShow"),
            }
        )
        {
            _page.OnClick(eventKey, () => Set(flag, true));
            _page.OnEvent(eventKey, UIEvent.Close, () => Set(flag, false));
        }
        _page.OnEvent("showSetting", UIEvent.Cancel, () => Set("settingShow", false));
        _page.OnEvent("showSetting", UIEvent.Confirm, () => Set("settingShow", false));
        _page.OnChange("tab", (string tab) => Set("tab", tab));
        _page.OnEvent("kind", UIEvent.Switch, (string kind) => Set("kind", kind));
        _page.OnClick("unit", (int index) => Set("unitIndex", index));
        _page.OnChange("option", (string key, bool on) => Set(key, on));
        _page.OnChange("name", (string name) => Set("user", State["user"].With("name", name)));
        _page.OnChange("search", (string text) => Set("search", text));
        _page.OnEvent("level", UIEvent.Add, () => Set("level", State["level"].Int + 1));
        _page.OnEvent("level", UIEvent.Reduce, () => Set("level", State["level"].Int - 1));
        foreach (var key in new[] { "volume", "quality", "difficulty" })
            _page.OnChange(key, (int value) => Set(key, value));
        _page.OnClick("fast", () => Set("fast", !State["fast"].Flag));
        foreach (var key in new[] { "pause", "locked", "submit" })
            _page.OnClick(key, () => _heard.Add(key));
        foreach (
            var gesture in new[] { UIEvent.Down, UIEvent.Up, UIEvent.Click, UIEvent.DoubleClick, UIEvent.LongPress }
        )
            _page.OnEvent("skillDrag", gesture, (int index) => _heard.Add($"{gesture} {index}"));
    }
}
