/*
 * Builds a notice that runs its whole life by itself. The static calls choose a level, and Show
 * puts the element under the active dialog root and passes it to the overlay manager on the toast
 * layer. The constructor starts the fade-in and schedules the removal, so callers have nothing to
 * close.
 */
namespace project.core.view;

using Hexmarch.Engine.Documents;

/// <summary>
/// A one-line message above everything else that fades in, rises and fades out. It takes a key or a ready text.
/// </summary>
public sealed class Toast : Element
{
    private const int AnimInDuration = 300;
    private const int DisplayDuration = 500;
    private const int AnimOutDuration = 2000;
    private const float StartOffset = -100;
    private const float EndOffset = -200;

    public Toast(string message, Level level)
    {
        AddClass("toast-container");
        var bubble = this.Append($"toast {ClassOf(level)}");
        bubble.Append(new GameLabel(message), "toast-label");
        this.IgnorePointer();
        MoveTo(StartOffset);
        this.FadeIn(AnimInDuration);
        // The wait runs from construction, not from the end of the fade-in: 300 to appear, 200 at
        // rest, then 2000 of rising and fading, about 2500 in all. The element is removed by the
        // fade-out's callback.
        After(
            DisplayDuration,
            () =>
            {
                Animate(StartOffset, EndOffset, AnimOutDuration, MoveTo);
                this.FadeOut(AnimOutDuration, Remove);
            }
        );
    }

    public enum Level
    {
        Info,
        Warn,
        Error,
    }

    public static void Info(string message) => Show(message, Level.Info);

    public static void Warn(string message) => Show(message, Level.Warn);

    public static void Error(string message) => Show(message, Level.Error);

    private static void Show(string message, Level level)
    {
        // Without an active root the message is dropped, not queued.
        if (DialogView.GetActiveRoot() is { } root)
        {
            OverlayManager.Show(root.Append(new Toast(message, level)), OverlayManager.LayerToast);
        }
    }

    private void MoveTo(float offset) => Style.Translate = (0, offset);

    private static string ClassOf(Level level) =>
        level switch
        {
            Level.Error => "toast--error",
            Level.Warn => "toast--warn",
            _ => "toast--info",
        };
}
