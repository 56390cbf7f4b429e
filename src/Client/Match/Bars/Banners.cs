namespace project.game.view;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>A line that grows into the HUD, stays for a moment and removes itself.</summary>
public abstract class HudBanner : Element
{
    protected HudBanner(string styleClass, int fadeInMs, int stayMs, int fadeOutMs)
    {
        AddClass(styleClass);
        Content = this.Append($"{styleClass}-content");
        Content.Style.Scale = new Vector2(0.5f);
        Content.Style.Opacity = 0;
        Content.FadeIn(fadeInMs);
        Content.NextTick(() => Content.Style.Scale = Vector2.One);
        After(stayMs, () => Content.FadeOut(fadeOutMs, Remove));
    }

    protected Element Content { get; }

    protected void AddName(string name, Colour colour, string styleClass) =>
        Content.Append(GameLabel.Plain(name), styleClass).Style.Color = SideLook.IsLight(colour)
            ? colour.Lit(0.65f)
            : colour;

    /// <summary>Banners that stand at the same time stand below each other.</summary>
    protected void ShowOn(Element? root)
    {
        const float LineHeight = 72;
        if (root?.Panel is null)
            return;
        var taken = root.Children.OfType<HudBanner>().Select(banner => banner.UserData).ToList();
        var line = Enumerable.Range(0, taken.Count + 1).First(free => !taken.Contains(free));
        UserData = line;
        Style.MarginTop = line * LineHeight;
        this.IgnorePointer();
        root.Add(this);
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

/// <summary>Tells that one player has beaten another.</summary>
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
