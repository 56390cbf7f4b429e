namespace project.game.view;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

public sealed class CastleVM;

/// <summary>
/// The interface of the castle: one bar for each phase, the editor's tools and palette, and the result. It only shows and
/// reports; <c>CastlePage</c> gives it what its buttons do.
/// </summary>
public sealed class CastleView : DocumentView<CastleVM>
{
    /// <param name="Kind">the key of the building, by which the style sheet marks those that shoot</param>
    public sealed record BuildingOption(int Id, string Name, string Kind);

    private const int MostStars = 3;

    private static readonly string[] Sections =
    [
        "hud",
        "home-bar",
        "scout-bar",
        "edit-bar",
        "edit-palette",
        "edit-tools",
        "result-panel",
    ];

    /// <summary>In the order of the edit modes.</summary>
    private static readonly string[] Tools =
    [
        "castle-tool-drag",
        "castle-tool-road",
        "castle-tool-clear",
        "castle-tool-wall",
        "castle-tool-clearwall",
    ];

    /// <summary>What each button does, by its name.</summary>
    private readonly Dictionary<string, Action?> _actions = [];
    private readonly List<Element> _palItems = [];

    /// <param name="onLeave">also ends a raid early</param>
    public void ShowHome(Action? onEdit, Action? onSearch, Action? onLeave = null)
    {
        _actions["castle-edit"] = onEdit;
        _actions["castle-search"] = onSearch;
        _actions["castle-leave"] = onLeave;
        ShowOnly("home-bar");
    }

    public void ShowScout(Action? onAttack, Action? onBack)
    {
        _actions["castle-attack"] = onAttack;
        _actions["castle-back"] = onBack;
        ShowOnly("scout-bar");
    }

    public void ShowEdit(Action? onSave, Action? onBack)
    {
        _actions["castle-save"] = onSave;
        _actions["castle-editback"] = onBack;
        ShowOnly("edit-bar", "edit-palette", "edit-tools");
        SetActiveTool(0);
    }

    public void ShowAttack() => ShowOnly("hud");

    public void ShowResult(int stars, int destroyPct, Action? onQuit, Action? onAgain = null, Action? onRebuild = null)
    {
        _actions["castleQuit"] = onQuit;
        _actions["castle-again"] = onAgain;
        _actions["castle-rebuild"] = onRebuild;
        var won = Math.Clamp(stars, 0, MostStars);
        SetText("result-title", ViewTools.L($"CASTLE_RESULT_{won}"));
        SetText("result-stars", new string('★', won) + new string('☆', MostStars - won));
        SetText("result-pct", Texts.Translate("摧毁 {0}%", destroyPct));
        ShowOnly("result-panel");
        ViewTools.Play(won > 0 ? SoundType.Success : SoundType.Fail);
    }

    public void SetEditTools(Action? onDrag, Action? onRoad, Action? onClear, Action? onWall, Action? onClearWall)
    {
        foreach (var (name, action) in Tools.Zip([onDrag, onRoad, onClear, onWall, onClearWall]))
            _actions[name] = action;
    }

    public void SetBuildingPalette(IReadOnlyList<BuildingOption>? options, Action<int>? onPick, Action? onRelease)
    {
        _palItems.Clear();
        var palette = Root.Part("edit-palette");
        palette.Clear();
        foreach (var option in options ?? [])
            _palItems.Add(palette.Append(MakeItem(option, onPick, onRelease), "castle-pal-item"));
    }

    /// <summary>Whether a building that is dropped at this pixel goes back into the palette.</summary>
    public bool IsOverPalette(Vector2 pixel)
    {
        var palette = Root.Part("edit-palette");
        if (!palette.IsDisplayed || palette.Panel is not { } panel)
            return false;
        var place = new Vector2(pixel.X, panel.Pixels.Y - pixel.Y) / panel.Scale;
        var low = palette.ToPanel(Vector2.Zero);
        var high = palette.ToPanel(palette.Size);
        return place.X >= low.X && place.Y >= low.Y && place.X <= high.X && place.Y <= high.Y;
    }

    /// <summary>The tip stays until the next one, or the next phase.</summary>
    public void SetEditTip(string text, bool warn)
    {
        var tip = Root.Part<GameLabel>("edit-tip");
        tip.SetTextOrKey(text);
        tip.SetClass("castle-tip--warn", warn);
        tip.IsDisplayed = text.Length > 0;
    }

    public void SetArmy(int n)
    {
        SetText("army-label", Localization.Pair(ViewTools.L("CASTLE_ARMY"), n));
        Root.Part("deploy-hint").IsDisplayed = n > 0;
    }

    public void SetDestruction(int percent) => SetText("destruction-label", Texts.Translate("摧毁 {0}%", percent));

    public void SetTime(int seconds) => SetText("time-label", $"{seconds / 60}:{seconds % 60:00}");

    // Before any start hook: the scene may report its first phase in the frame in which it is created.
    protected override void WhenCreated()
    {
        base.WhenCreated();
        foreach (var button in Root.FindAll<Button>())
            button.OnClick(SoundType.Click, () => Press(button.Name));
        Root.FindAll<Element>(withClass: "castle-back").ForEach(button => button.AnswersEscape = true);
        var quit = Root.Part("castleQuit");
        quit.AnswersEscape = true;
        Root.Part("castle-again").AnswersEnter = true;
        Root.FindAll<Element>(withClass: "castle-passive").ForEach(part => part.IgnorePointer());
        ShowOnly();
    }

    protected override void WhenDestroyed()
    {
        SystemInput.viewDragging = false;
        base.WhenDestroyed();
    }

    private void Press(string button)
    {
        if (Array.IndexOf(Tools, button) is >= 0 and var tool)
            SetActiveTool(tool);
        _actions.GetValueOrDefault(button)?.Invoke();
    }

    private void ShowOnly(params string[] shown)
    {
        foreach (var section in Sections)
            Root.Part(section).IsDisplayed = shown.Contains(section);
        SetEditTip("", warn: false);
    }

    private void SetText(string label, string text) => Root.Part<GameLabel>(label).text = text;

    private void SetActiveTool(int tool)
    {
        for (var i = 0; i < Tools.Length; i++)
            Root.Part(Tools[i]).SetClass("castle-tool--on", i == tool);
    }

    private void HighlightPalette(int id) =>
        _palItems.ForEach(item => item.SetClass("castle-pal-item--on", id.Equals(item.UserData)));

    private Element MakeItem(BuildingOption option, Action<int>? onPick, Action? onRelease)
    {
        var item = new Element { UserData = option.Id };
        item.AddClass($"castle-pal--{option.Kind}");
        item.Append("castle-pal-picture").Style.BackgroundImage = Scenes.Find<PiecePictures>()?.GetPicture(option.Id);
        item.Append(new GameLabel(option.Name.Length > 0 ? option.Name : $"{option.Id}"), "castle-pal-name");
        item.IgnorePointer();
        item.TakesPointer = true;

        item.On<PointerDown>(down =>
        {
            item.CapturePointer(down.Pointer);
            SystemInput.viewDragging = true;
            HighlightPalette(option.Id);
            onPick?.Invoke(option.Id);
            down.Stop();
        });
        item.On<PointerUp>(up =>
        {
            item.ReleasePointer(up.Pointer);
            SystemInput.viewDragging = false;
            onRelease?.Invoke();
            up.Stop();
        });
        return item;
    }
}
