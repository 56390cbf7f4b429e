namespace project.core.view;

using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>
/// A mask with a spinner, a message and a progress bar, shown while the game loads or waits for the network.
/// </summary>
public sealed class LoadingOverlay : BlockingOverlay
{
    private const int TurnDuration = 1000;

    /// <summary>Milliseconds until a way out is offered.</summary>
    private const int CancelDelay = 3000;

    private static readonly ElementSlot<LoadingOverlay> _instance = new();

    private readonly GameLabel _text;
    private readonly Element _barFill;
    private readonly ActionButton _cancelButton;
    private Action? _cancel;

    public LoadingOverlay()
    {
        AddClass("loading-overlay");
        StartSpin(this.Append("loading-ring"));
        _text = this.Append(new GameLabel { IsDisplayed = false }, "loading-text");
        var track = this.Append(new Element { IsDisplayed = false }, "loading-bar");
        _barFill = track.Append("loading-bar-fill");
        _cancelButton = this.Append(new ActionButton("BTN_CANCEL") { AnswersEscape = true }, "loading-cancel");
        _cancelButton.IsDisplayed = false;
        _cancelButton.OnClick(SoundType.Click, () => _cancel?.Invoke());
    }

    public static bool IsShowing => _instance.Value is { Panel: not null };

    /// <param name="text">a key or a ready text; an empty one leaves the message as it is</param>
    /// <param name="cancel">
    /// The way out of a wait that a server may draw out; it has to see to it that the overlay goes. Without one, that of an
    /// earlier call stays.
    /// </param>
    /// <param name="cancelKey">what the way out is called</param>
    public static void Show(string? text = null, Action? cancel = null, string cancelKey = "BTN_CANCEL")
    {
        _instance.Value = Ensure(_instance.Value);
        if (_instance.Value is not { } overlay)
            return;
        if (!string.IsNullOrEmpty(text))
        {
            overlay._text.SetTextOrKey(text);
            overlay._text.IsDisplayed = true;
        }
        if (cancel is not null)
            overlay.OfferToCancel(cancel, cancelKey);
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

    private void OfferToCancel(Action cancel, string caption)
    {
        // A text that counts the seconds is shown again and again.
        if (cancel == _cancel)
            return;
        _cancel = cancel;
        _cancelButton.Caption.locKey = caption;
        _cancelButton.IsDisplayed = false;
        After(CancelDelay, () => _cancelButton.IsDisplayed = true);
    }

    private static void StartSpin(Element ring) =>
        ring.Animate(0, 360, TurnDuration, angle => ring.Style.Rotate = angle, done: () => StartSpin(ring));
}
