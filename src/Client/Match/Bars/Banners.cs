namespace project.game.view;

using System.Numerics;
using Game.Spaces;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>
/// A line of news that grows into the HUD, stays for a moment and removes itself. All news and toasts of a battle have one
/// place below the bars. A toast answers the player and comes at once: shown news moves down for it. Other news waits until
/// the place is free, and is dropped when it has grown old. None covers the label of an order that is being dragged.
/// </summary>
public abstract class HudBanner(string styleClass, int fadeInMs, int stayMs, int fadeOutMs) : Element
{
    private const int LookInterval = 100;
    private const int LongestWait = 8000;

    /// <summary>With the gap below it.</summary>
    private const float ToastHeight = 84;

    private readonly OrderCount? _orderCount = Scenes.Find<OrderCount>();

    protected Element Content { get; } = new() { Class = $"{styleClass}-content" };

    /// <summary>Clears the place for something bigger.</summary>
    public static void DismissAll(Element? root)
    {
        foreach (var banner in root?.Children.OfType<HudBanner>().ToList() ?? [])
            banner.Remove();
    }

    protected void AddName(string name, Colour colour, string nameClass) =>
        Content.Append(GameLabel.Plain(name), nameClass).Style.Color = SideLook.OnPaper(colour);

    protected void ShowOn(Element? root)
    {
        if (root?.Panel is null)
            return;
        AddClass(styleClass);
        root.Add(this);
        var drop = After(LongestWait, Remove);
        TimedCall look = null!;
        look = Every(
            LookInterval,
            () =>
            {
                if (!IsPlaceFree())
                    return;
                look.Stop();
                drop.Stop();
                Begin();
            }
        );
    }

    private bool IsAiming => _orderCount is { IsOpen: true };

    private bool IsPlaceFree() =>
        !Toast.IsShowing && !GuideView.IsShowing && !IsAiming && Parent!.Children.OfType<HudBanner>().First() == this;

    private void Begin()
    {
        Add(Content);
        this.IgnorePointer();
        Content.Style.Scale = new Vector2(0.5f);
        Content.Style.Opacity = 0;
        Content.FadeIn(fadeInMs);
        Content.NextTick(() => Content.Style.Scale = Vector2.One);
        After(stayMs, () => Content.FadeOut(fadeOutMs, Remove));
        Every(
            ViewTools.TickInterval,
            () =>
            {
                Content.Style.Translate = (0, Toast.IsShowing ? ToastHeight : 0);
                Content.IsDisplayed = !IsAiming;
            }
        );
    }
}

/// <summary>Tells that a player was the first to do something.</summary>
public sealed class TagBanner : HudBanner
{
    private const int Duration = 3000;

    private static Element? _cachedRoot;

    private TagBanner()
        : base("tag-banner", fadeInMs: 300, Duration, fadeOutMs: 500) { }

    public static void CacheRoot(Element? root) => _cachedRoot = root;

    public static void Show(string tagName, string playerName, Colour playerColor)
    {
        var banner = new TagBanner();
        banner.Content.Append(new GameLabel(tagName), "tag-banner-tag");
        banner.AddName(playerName, playerColor, "tag-banner-name");
        banner.ShowOn(_cachedRoot);
    }
}

/// <summary>Tells who has beaten another player.</summary>
public sealed class KillBanner : HudBanner
{
    private const int Duration = 2000;

    private static Element? _cachedRoot;

    private KillBanner()
        : base("kill-banner", fadeInMs: 200, Duration, fadeOutMs: 300) { }

    public static void CacheRoot(Element? root) => _cachedRoot = root;

    public static void Show(string attackerName, Colour attackerColor, string targetName, Colour targetColor)
    {
        var banner = new KillBanner();
        banner.AddName(attackerName, attackerColor, "kill-banner-name");
        banner.Content.Append("kill-banner-icon");
        banner.AddName(targetName, targetColor, "kill-banner-name");
        banner.ShowOn(_cachedRoot);
    }
}
