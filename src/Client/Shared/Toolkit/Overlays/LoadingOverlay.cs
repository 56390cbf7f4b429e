namespace project.core.view;

using Hexmarch.Engine.Documents;

/// <summary>
/// A mask with a spinner, a message and a progress bar, shown while the game loads or waits for the network.
/// </summary>
public sealed class LoadingOverlay : BlockingOverlay
{
    private const int TurnDuration = 1000;

    private static readonly ElementSlot<LoadingOverlay> _instance = new();

    private readonly GameLabel _text;
    private readonly Element _barFill;

    public LoadingOverlay()
    {
        AddClass("loading-overlay");
        StartSpin(this.Append("loading-ring"));
        _text = this.Append(new GameLabel { IsDisplayed = false }, "loading-text");
        var track = this.Append(new Element { IsDisplayed = false }, "loading-bar");
        _barFill = track.Append("loading-bar-fill");
    }

    public static bool IsShowing => _instance.Value is { Panel: not null };

    /// <param name="text">a key or a ready text; an empty one leaves the message as it is</param>
    public static void Show(string? text = null)
    {
        _instance.Value = Ensure(_instance.Value);
        if (_instance.Value is not null && !string.IsNullOrEmpty(text))
        {
            _instance.Value._text.SetTextOrKey(text);
            _instance.Value._text.IsDisplayed = true;
        }
    }

    /// <summary>Shows the overlay with its bar, which then stays until the overlay is hidden.</summary>
    public static void SetProgress(float ratio, string? text = null)
    {
        Show(text);
        if (_instance.Value?._barFill is { } fill)
        {
            fill.Parent!.IsDisplayed = true;
            fill.Style.Width = Length.Percent(ToPercent(ratio));
        }
    }

    public static void Hide()
    {
        _instance.Value?.Remove();
        _instance.Value = null;
    }

    /// <summary>Clamps to 0..100. NaN (from 0 / 0) gives 0.</summary>
    internal static float ToPercent(float ratio) => ratio > 0 ? Math.Min(ratio, 1) * 100 : 0;

    private static void StartSpin(Element ring) =>
        ring.Animate(0, 360, TurnDuration, angle => ring.Style.Rotate = angle, done: () => StartSpin(ring));
}
