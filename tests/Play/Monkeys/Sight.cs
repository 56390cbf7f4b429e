namespace Hexmarch.Tests.Monkeys;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>What a monkey makes of the screen at one moment: where it is, and what it can press.</summary>
public sealed class Sight
{
    private readonly ScreenContent _screen = new();

    public Sight()
    {
        var layer = _screen.Items.Select(LayerName).LastOrDefault(name => name is not null);
        IsSceneUncovered = layer is null;
        Place = layer is null ? History.CurrentScene : $"{History.CurrentScene}/{layer}";
    }

    /// <summary>The scene, and the topmost page or dialog in it: "Main", "Main/showSetting", "Main/RankPage".</summary>
    public string Place { get; }
    public bool IsSceneUncovered { get; }

    public bool IsInQueue => _screen.Items.Exists(item => item.Source is project.game.view.MatchWait);

    public IEnumerable<ScreenItem> Controls => _screen.Items.Where(item => IsControl(item) && !Seen(item).IsEmpty);

    public static Vector2 MiddleOf(ScreenItem item) => ScreenContent.Middle(Seen(item));

    public static bool IsField(ScreenItem item) =>
        item.Source is TextInput || (item.Source as SceneObject)?.Get<InputField>() is not null;

    /// <summary>The same for all rows of one list, so that a long list does not outweigh a single button.</summary>
    public static string KindOf(ScreenItem item) => $"{EventKeyOf(item)} {item.Path}";

    /// <summary>No mask, cover or other control lies over its middle.</summary>
    public bool CanPress(ScreenItem control) =>
        _screen.Pick(MiddleOf(control))?.SelfAndAncestors.Contains(control) == true;

    public bool CanPress(string name) => Controls.Any(control => control.Name == name && CanPress(control));

    /// <summary>Its name, its tooltip and the texts on it.</summary>
    public IEnumerable<string> WordsOn(ScreenItem control) =>
        _screen
            .Items.SkipWhile(item => item != control)
            .TakeWhile(item => item.SelfAndAncestors.Contains(control))
            .SelectMany(item => new[] { item.Name, item.Tip, item.Text });

    private static SkiaSharp.SKRect Seen(ScreenItem item) =>
        SkiaSharp.SKRect.Intersect(item.Seen(item.Bounds), ScreenContent.Window);

    /// <summary>Also cards and rows, which listen to the pointer without being buttons.</summary>
    private static bool IsControl(ScreenItem item) =>
        item.IsControl
        || item.Source switch
        {
            Element element => element.TakesPointer && (element.Hears<Click>() || element.Hears<PointerDown>()),
            SceneObject one => one.Components.Any(component => component is IPointerClick or IPointerDown),
            _ => false,
        };

    private static string? LayerName(ScreenItem item)
    {
        if (item.Source is DialogView or PageView)
            return item.Source.GetType().Name;
        if (item.Source is not SceneObject one)
            return null;
        if (one.Get<PopupHelper>() is { } popup)
            return popup.eventKey == "" ? "dialog" : popup.eventKey;
        return one.Get<StyledBox>()?.HasClass("page-back-btn") == true ? EventKeyOf(item) : null;
    }

    private static string? EventKeyOf(ScreenItem item) =>
        (item.Source as SceneObject)
            ?.Components.OfType<NodeHelper>()
            .Select(node => node.eventKey)
            .FirstOrDefault(key => key != "");
}
