namespace project.core.view;

using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>
/// A one-line message above everything else that fades in, rises and fades out. It takes a key or a ready text.
/// Warnings and errors also play a sound.
/// </summary>
public sealed class Toast : Element
{
    private const int AnimInDuration = 300;
    private const int DisplayDuration = 500,
        ReadingTimeOfALetter = 50,
        LongestReadingTime = 3000;
    private const int AnimOutDuration = 2000;
    private const float StartOffset = -100;
    private const float EndOffset = -200;
    private const float Gap = 8;
    private const int MostShown = 3;

    private readonly string _message;
    private readonly Level _level;
    private float _rise = StartOffset;
    private bool _hasBeenRead,
        _isLeaving;

    public Toast(string message, Level level)
    {
        _message = message;
        _level = level;
        AddClass("toast-container");
        var bubble = this.Append($"toast {ClassOf(level)}");
        // A message may contain a player's name or server text, so inline tags are shown as plain text.
        bubble.Append(new GameLabel(message), "toast-label").Inner.IsRich = false;
        this.IgnorePointer();
        Place();
        Every(ViewTools.TickInterval, Place);
        this.FadeIn(AnimInDuration);
        // Before it begins to fade.
        var readingTime = Math.Min(ReadingTimeOfALetter * ViewTools.L(message).Length, LongestReadingTime);
        After(DisplayDuration + readingTime, () => _hasBeenRead = true);
    }

    public enum Level
    {
        Info,
        Warn,
        Error,
    }

    public static bool IsShowing => Shown.Any();

    private static IEnumerable<Toast> Shown => DialogView.GetActiveRoot()?.Children.OfType<Toast>() ?? [];

    public static void Info(string message) => Show(message, Level.Info);

    public static void Warn(string message) => Show(message, Level.Warn);

    /// <summary>A failure. The log has it too, for whoever helps the player.</summary>
    public static void Error(string message)
    {
        PlatformLog.Warning($"The player reads: {ViewTools.L(message)}");
        Show(message, Level.Error);
    }

    /// <summary>Takes away a message that is no longer true.</summary>
    public static void Dismiss(string message) => Shown.FirstOrDefault(toast => toast._message == message)?.Remove();

    /// <summary>Clears the place for something bigger.</summary>
    public static void DismissAll()
    {
        foreach (var toast in Shown.ToList())
            toast.Remove();
    }

    private static void Show(string message, Level level)
    {
        if (DialogView.GetActiveRoot() is not { } root)
            return;
        if (level != Level.Info)
            EffectSound.Play(SoundType.Hit, null);
        // A repeated message is shown only once.
        Dismiss(message);
        OverlayManager.Show(root.Append(new Toast(message, level)), OverlayManager.LayerToast);
        // Trifles do not push a warning away that is still being read.
        if (Shown.Count() > MostShown)
            Shown.SkipLast(1).MinBy(toast => (!toast._isLeaving, toast._level))!.Remove();
    }

    /// <summary>The newest toast has the usual place, and each earlier one stands above the next.</summary>
    private void Place()
    {
        var toasts = Parent?.Children.OfType<Toast>().ToList() ?? [];
        // Nor does it rise into an earlier one that is still being read.
        if (_hasBeenRead && !_isLeaving && toasts.TakeWhile(toast => toast != this).All(toast => toast._isLeaving))
            Leave();
        var lift = toasts.SkipWhile(toast => toast != this).SkipLast(1).Sum(toast => toast.Height + Gap);
        Style.Translate = (0, _rise - lift);
    }

    private void Leave()
    {
        _isLeaving = true;
        Animate(StartOffset, EndOffset, AnimOutDuration, rise => _rise = rise);
        this.FadeOut(AnimOutDuration, Remove);
    }

    private static string ClassOf(Level level) =>
        level switch
        {
            Level.Error => "toast--error",
            Level.Warn => "toast--warn",
            _ => "toast--info",
        };
}
