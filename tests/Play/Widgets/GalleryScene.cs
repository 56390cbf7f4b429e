/*
 * Shows a gallery of widgets bound to one Json state, and plays on it with pointer, wheel and
 * keys. Build fills the state, registers the handlers and then binds the template, and Frame keeps
 * the page updated. Handlers either write their value back through Set, which also refreshes the
 * widgets, or add a word to _heard. The tests act by visible text or name, then compare the state
 * or the words heard, while the screenshots taken by Look fail on layout faults too.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>Every widget, bound to one state: a HUD, a page of controls, lists and values, a dialog and a drawer.</summary>
public class GalleryScene : ViewScene
{
    private static readonly string Folder = Path.Combine(Places.Root, "tests", "Play", "Widgets", "content");
    /// <summary>
    /// The order matters: the first three form the reserve, the next two the army, and the
    /// scrolling test expects "boat" at index 9.
    /// </summary>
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
    /// <summary>
    /// What the handlers of buttons and gestures were called for, in order. ExpectHeard empties it,
    /// so a test can check one gesture after another.
    /// </summary>
    private readonly List<string> _heard = [];

    /// <summary>
    /// Read from the page each time, because Build gives the page a new state object.
    /// </summary>
    private Json State => _page.state;

    protected override DocumentTemplate DefaultView => DocumentTemplate.Read("GalleryView.xml", "<Document />");

    protected override void Build()
    {
        base.Build();
        Resources.AddFolder(Folder);
        AddTexts();
        // Tests count on several of these values: quality 2 shows "高", unitIndex 1 is the row that
        // a drag must leave selected, and the price 450 marks the skill at index 1.
        _page.state = Json.Parse(
            """
            { "user": { "name": "Alexandra", "avatar": "adult_3", "side": "Player1" }, "gold": 1250, "crystal": 0, "price": 300,
              "endTime": 185, "news": 3, "tab": "controls", "kind": "units", "level": 4, "stars": 3, "attack": 17, "defence": 0.35,
              "xp": 140, "xpMax": 200, "volume": 70, "quality": 2, "qualities": ["低", "中", "高"], "showRoutes": true, "difficulty": 0,
              "unitIndex": 1, "skillIndex": -1, "mail": 120, "latency": 160, "talents": [0.9, 0.6, 0.8, 0.35, 0.7, 0.5],
              "shares": [{ "side": "red", "land": 50 }, { "side": "blue", "land": 30 }, { "side": "green", "land": 20 }],
              "skills": [{ "icon": "fire-wave", "price": 200 }, { "icon": "hunting-horn", "price": 450 }, { "icon": "zeppelin", "price": 2000 }] }
            """
        );
        State["units"] = Json.List(Units.Select(UnitRow));
        // Reserve starts as footman, archer and mason, and army as warden and wraith, so no troop
        // stands in both lists.
        State["reserve"] = Json.List(Units.Take(3).Select(UnitRow));
        State["army"] = Json.List(Units.Skip(3).Take(2).Select(UnitRow));
        Handle();
        HandleDrags();

        _page.BindNode(Templates.Find("Gallery")!.Clone().Get<NodeHelper>()!);
    }

    protected override void Frame(float seconds)
    {
        _page.Update();
        base.Frame(seconds);
    }

    /// <summary>
    /// The sizes cover 16:9 at two scales, a very wide screen and a square one, each in both
    /// languages, whose texts differ in length.
    /// </summary>
    [Theory]
    [InlineData(English, 1280, 720)]
    [InlineData(English, 1920, 1080)]
    [InlineData(English, 2560, 1080)]
    [InlineData(English, 1000, 1000)]
    [InlineData(Chinese, 1280, 720)]
    [InlineData(Chinese, 1920, 1080)]
    [InlineData(Chinese, 2560, 1080)]
    [InlineData(Chinese, 1000, 1000)]
    public void EveryScreenFits(string language, int width, int height)
    {
        Open(language, width, height);
        var size = $"{width}x{height}";
        Look($"hud-{size}");
        // Each popup is closed before the next one opens, so that no picture shows two of them.
        foreach (var popup in new[] { "setting", "drawer", "question" })
        {
            Set($"{popup}Show", true);
            Look($"{popup}-{size}");
            Set($"{popup}Show", false);
        }

        // The same kind of question, this time raised by ConfirmDialog instead of the page's own
        // popup.
        ConfirmDialog.Show("删除", "删除说明", null);
        Look($"question-as-document-{size}");
        ConfirmDialog.Hide();

        Set("pageShow", true);
        foreach (var tab in new[] { "controls", "lists", "helpers" })
        {
            Set("tab", tab);
            Look($"{tab}-{size}");
        }
    }

    [Fact]
    public void ButtonsAnswerThePointerAndTheirKeyUnlessTheyAreDisabledOrCovered()
    {
        OpenAndSettle();
        var pause = PlaceOf("暂停");
        MoveTo(pause);
        RunUntil(() => Shows("暂停"), "the tooltip shows");
        Look("tooltip");
        // The click and the key P are heard once each. The locked button has a handler too, so it
        // would add a third word if it answered.
        Click(pause);
        Press(Key.P);
        ClickOn("未解锁");
        Assert.Equal(["pause", "pause"], _heard);

        ClickOn("设置");
        Assert.True(Shows("音量"));
        // The open dialog now covers the pause button. The click at its old place closes the
        // dialog and must not reach the button, so the count stays at two.
        Click(pause);
        Settle();
        Assert.False(Shows("音量"));
        Assert.Equal(2, _heard.Count);
    }

    [Fact]
    public void ControlsReportWhatThePlayerChooses()
    {
        OpenAndSettle();
        ClickOn("部件");

        // The closed dropdown shows its present value, index 2, so a click on "高" opens it. "低" is
        // the first of the qualities and gives 0.
        ClickOn("高");
        Look("dropdown");
        ClickOn("低");
        Assert.Equal(0, State["quality"].Int);

        ClickOn("显示路线");
        Assert.False(State["showRoutes"].Flag);

        ClickOn("困难");
        Assert.Equal(1, State["difficulty"].Int);

        var slider = PlaceOf("volume");
        // The drag is long enough to run from 70 past the slider's lower end, where the value must
        // stop at 0.
        Drag(slider, slider - new Vector2(400, 0));
        Assert.Equal(0, State["volume"].Int);

        ClickOn("name");
        Press(Key.End);
        // The name stops at 12 characters: the 9 of "Alexandra" and "p t". The P pressed after
        // that goes to the field and not to the pause button, so only the submit is heard.
        Type("p the Great");
        Press(Key.P);
        Press(Key.Enter);
        Assert.Equal("Alexandrap t", State["user"]["name"].Text);
        Assert.Equal(["submit"], _heard);
    }

    [Fact]
    public void AListScrollsAndItsRowsReportTheirIndex()
    {
        OpenAndSettle();
        ClickOn("部件");
        ClickOn("列表");
        var list = PlaceOf("units");

        // A drag that begins on a row scrolls, and does not click the row.
        Drag(list, list + new Vector2(0, 60));
        Assert.Equal(1, State["unitIndex"].Int);

        MoveTo(list);
        // The wheel is turned far enough for the last row, and the second that follows lets the
        // list come to rest before the row is looked for.
        Scroll(-30);
        Run(1);
        ClickOn("unit.boat.desc");
        Assert.Equal(9, State["unitIndex"].Int);
    }

    [Fact]
    public void ClicksDoubleClicksAndLongPressesAreToldApart()
    {
        OpenAndSettle();
        // The tile is found by its price, 450, which belongs to the second skill. Its events
        // therefore carry the index 1.
        var tile = PlaceOf("450");

        Click(tile);
        Settle();
        ExpectHeard("Down 1", "Up 1", "Click 1");

        // A double click is heard without any Click, so a single one can be reported only after
        // the wait for a second has passed. That is why each step settles before it compares.
        Click(tile);
        Click(tile);
        Settle();
        ExpectHeard("Down 1", "Up 1", "Down 1", "Up 1", "DoubleClick 1");

        // Start and end are the same place, so this is a press held for 0.6 seconds. LongPress
        // comes while the button is still down, and no Click follows the release.
        Drag(tile, tile, beforeRelease: () => Run(0.6f));
        Settle();
        ExpectHeard("Down 1", "LongPress 1", "Up 1");
    }

    [Fact]
    public void ATroopIsDraggedFromOneListIntoAnotherAndToItsFront()
    {
        OpenAndSettle();
        Set("tab", "helpers");
        ClickOn("部件");
        var army = PlaceOf("army");

        // Let go 150 pixels away from the army, the troop stays where it was.
        Drag(PlaceOf("unit.archer"), army - new Vector2(0, 150));
        Assert.Equal(["warden", "wraith"], Keys("army"));

        // Dropped on the army, the troop leaves the reserve and joins at the end.
        Drag(PlaceOf("unit.archer"), army);
        Settle();
        Assert.Equal(["footman", "mason"], Keys("reserve"));
        Assert.Equal(["warden", "wraith", "archer"], Keys("army"));

        // One troop's width on the screen. With three troops the middle one lies at the list's
        // centre, so this drag takes the archer from place 2 to place 0.
        var slot = new Vector2(116 * SystemInput.scale, 0);
        Drag(army + slot, army - slot);
        Look("dragged");
        Assert.Equal(["archer", "warden", "wraith"], Keys("army"));
    }

    /// <summary>
    /// The index is the place in the list being built, not in Units: the warden costs 1000 among
    /// all units, where it is at index 3, and 250 at the head of the army.
    /// </summary>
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
        // Update gets one whole text file for the language, so the game's texts are read first,
        // the gallery's lines are laid over them, and everything is joined again as "key: value".
        // A Chinese line without a third cell uses its key as the text.
        var texts = Localization.Cov(Resource.GetLocalLanguage(Localization.LanguageLocalFileName(language))!.Text);
        foreach (var cells in File.ReadLines(Path.Combine(Folder, "gallery-texts.txt")).Select(line => line.Split('|')))
            texts[cells[0]] = language == Language.English ? cells[1] : cells.ElementAtOrDefault(2) ?? cells[0];
        var file = string.Join('\n', texts.Select(text => $"{text.Key}: {text.Value}"));
        Localization.Instance.Update(new Dictionary<Language, string> { [language] = file });
    }

    private void OpenAndSettle()
    {
        Open(English);
        Settle();
    }

    private void ExpectHeard(params string[] events)
    {
        Assert.Equal(events, _heard);
        _heard.Clear();
    }

    private IEnumerable<string> Keys(string list) => State[list].Select(troop => troop["key"].Text);

    private void HandleDrags()
    {
        // The release is reported by the dragged reserve row, which does not say what lies under
        // the pointer. The army's Enter and Exit keep that in this flag, which the three handlers
        // share.
        var isOverArmy = false;
        _page.OnEvent("army", UIEvent.Enter, () => isOverArmy = true);
        _page.OnEvent("army", UIEvent.Exit, () => isOverArmy = false);
        _page.OnEvent(
            "reserve",
            UIEvent.Up,
            (int index) =>
            {
                if (isOverArmy)
                    MoveTroop("reserve", index, State["army"].Count);
            }
        );
        // The event gives the new place first and the old one second, the reverse of what
        // MoveTroop takes.
        _page.OnChange("armyOrder", (int place, int from) => MoveTroop("army", from, place));
    }

    /// <summary>
    /// Takes the troop out of its list before the army is read. Within the army the place therefore
    /// counts without the moved troop: from warden, wraith, archer, the archer is removed and then
    /// inserted at 0. Across lists, a place equal to the army's count appends.
    /// </summary>
    private void MoveTroop(string list, int from, int placeInArmy)
    {
        var troop = State[list][from];
        State[list] = Json.List(State[list].Where((_, index) => index != from));
        var army = State["army"].ToList();
        army.Insert(placeInArmy, troop);
        Set("army", Json.List(army));
    }

    /// <summary>
    /// Changing the state alone does not redraw anything, so handlers and tests go through here.
    /// Bool, int and string values convert to Json by themselves.
    /// </summary>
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
            // The loop makes a new flag for each round, so each pair of handlers keeps its own.
            _page.OnClick(eventKey, () => Set(flag, true));
            _page.OnEvent(eventKey, UIEvent.Close, () => Set(flag, false));
        }
        _page.OnEvent("showSetting", UIEvent.Cancel, () => Set("settingShow", false));
        _page.OnEvent("showSetting", UIEvent.Confirm, () => Set("settingShow", false));
        _page.OnChange("tab", (string tab) => Set("tab", tab));
        _page.OnEvent("kind", UIEvent.Switch, (string kind) => Set("kind", kind));
        _page.OnClick("unit", (int index) => Set("unitIndex", index));
        // One handler serves several switches, because the event brings the state key along with
        // the new value.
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
        {
            // Gives words such as "DoubleClick 1", the gesture and the index of the tile.
            _page.OnEvent("skillDrag", gesture, (int index) => _heard.Add($"{gesture} {index}"));
        }
    }
}
