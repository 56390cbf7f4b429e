namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>
/// A scene with the game's centre, its texts and a view root, in a data folder of its own. Tests find controls by what
/// they say and click them with the pointer.
/// </summary>
public abstract class ViewScene : TestScene
{
    public const string Chinese = "中文";
    public const string English = "English";

    private string _language = Chinese;

    protected static Element Root => DialogView.GetActiveRoot()!;
    protected static Panel Panel => Root.Panel!;

    /// <summary>The document of the default view. Its name is that of the view's class.</summary>
    protected abstract DocumentTemplate DefaultView { get; }

    /// <summary>The scene's own style sheet, beside the toolkit's.</summary>
    protected virtual string? ThemeSheet => null;

    protected void Open(string language, int width = 1280, int height = 720)
    {
        _language = language;
        Open(width, height);
    }

    protected override void Build()
    {
        // The folder goes with the stage, and after the centre has saved for the last time.
        var folder = new DataFolder();
        var size = Size;
        GameCenter.Init();
        Display.SetSize(size.X, size.Y, fullScreen: false);
        var cleanup = new SceneObject("cleanup");
        cleanup.Persist();
        cleanup.Add<Cleanup>().Folder = folder;
        // The tables' manager asks for its bundles once a process, and an earlier test may have given it others.
        Project.LoadBundle([new("Common"), new("LocalData"), new("OnlineData")], _ => { }, _ => { });
        Localization.Instance.Refresh(_language);
        AddViewRoot();
    }

    /// <summary>What a scene's file does with a <c>PanelSettings</c> and a <c>ViewRoot</c>.</summary>
    protected ViewRoot AddViewRoot()
    {
        var views = new SceneObject("views") { Active = false };
        var panel = views.Add<PanelSettings>();
        var root = views.Add<ViewRoot>();
        root.panelSettings = panel;
        root.defaultView = DefaultView;
        root.panelStyleSheet = Resources.Load<StyleSheet>("toolkit");
        root.themeStyleSheet = ThemeSheet is null ? null : Resources.Load<StyleSheet>(ThemeSheet);
        views.Active = true;
        return root;
    }

    /// <summary>Everything that can be read now, in the order of the tree.</summary>
    protected static List<string> ShownTexts(Element? inside = null) =>
        [.. ShownLabels(inside).Select(label => label.Text)];

    /// <summary>The topmost label that shows this text, or the local text of this key.</summary>
    protected static Label Saying(string textOrKey, Element? inside = null)
    {
        var text = ViewTools.L(textOrKey);
        var label = ShownLabels(inside).LastOrDefault(label => label.Text == text);
        Assert.True(label is not null, $"nothing says \"{text}\", only: {string.Join(" | ", ShownTexts(inside))}");
        return label;
    }

    /// <summary>The topmost element of this class that is displayed.</summary>
    protected static Element Shown(string withClass) => AllShown(withClass)[^1];

    protected static List<Element> AllShown(string withClass) =>
        Panel.Root.FindAll<Element>(withClass: withClass).FindAll(IsShown);

    protected static bool IsShown(Element element) =>
        element.Panel is not null && element.SelfAndAncestors().All(above => above.IsDisplayed);

    protected void Click(string textOrKey) => Click(Saying(textOrKey));

    protected void Click(Element element) => Click(Middle(element));

    /// <summary>Clicks the window's corner, where a dialog has its mask.</summary>
    protected void ClickBeside() => Click(new Vector2(20, 20));

    /// <summary>Waits until dialogs and pages have faded in or out.</summary>
    protected void Settle() => Run(0.35f);

    /// <summary>The middle of an element in pixels from the bottom left.</summary>
    protected static Vector2 Middle(Element element) => ToScreen(new(element.WorldRect.MidX, element.WorldRect.MidY));

    protected static Vector2 ToScreen(Vector2 onPanel) =>
        new(onPanel.X * Panel.Scale, Size.Y - 1 - onPanel.Y * Panel.Scale);

    /// <summary>Takes the screenshot NAME-zh or NAME-en.</summary>
    protected Seen Look(string name)
    {
        Settle();
        return Screenshot($"{name}-{Localization.Instance.GetLanguageAbbreviation()}");
    }

    private static IEnumerable<Label> ShownLabels(Element? inside) =>
        (inside ?? Panel.Root).FindAll<Label>().Where(label => label.Text != "" && IsShown(label));

    private sealed class Cleanup : Component
    {
        public DataFolder? Folder { get; set; }

        protected override void WhenDestroyed()
        {
            Localization.Instance.Refresh(Chinese);
            Folder?.Dispose();
        }
    }
}
