/*
 * Shows short messages on the active root. Show adds a new notice each time, which dismisses
 * itself; ShowPersistent keeps one in a static field and reuses it while it is attached to a
 * panel.
 */
namespace project.core.view;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>
/// A notice with an icon. Passing notices fade out by themselves; the one persistent notice stays until dismissed.
/// </summary>
public sealed class Notify : Element
{
    private const int ScaleInDuration = 300;
    private const int DisplayDuration = 2000;
    private const int FadeOutDuration = 800;

    private static Notify? _persistent;

    static Notify() => Scenes.Closed += static () => _persistent = _persistent?.Panel is null ? null : _persistent;

    private readonly GameLabel _label;
    /// <summary>
    /// Kept so that Dismiss can stop it; otherwise fading in and fading out could run at the same
    /// time.
    /// </summary>
    private readonly TimedCall _fadeIn;

    public Notify(string message, bool persistent)
    {
        AddClass("notify-container");
        SetClass("notify--persistent", persistent);
        var content = this.Append("notify-content");
        content.Append("notify-icon");
        _label = content.Append(new GameLabel(message), "notify-label");
        this.IgnorePointer();

        _fadeIn = this.FadeIn(ScaleInDuration, EaseType.easeOutBack);
        content.Style.Scale = new Vector2(0.3f);
        // Waits a tick because two values set in the same one would leave only the last, with no
        // growth to see.
        content.NextTick(() => content.Style.Scale = Vector2.One);
        if (!persistent)
        {
            // Fading out begins after 300 + 2000 = 2300 and takes 800, so the notice is removed
            // after about 3100.
            After(ScaleInDuration + DisplayDuration, Dismiss);
        }
    }

    public static void Show(string message) => DialogView.GetActiveRoot()?.Add(new Notify(message, persistent: false));

    /// <summary>Shows the persistent notice, or changes its text in place.</summary>
    public static void ShowPersistent(string message)
    {
        if (_persistent is { Panel: not null })
        {
            _persistent._label.SetTextOrKey(message);
            return;
        }
        _persistent?.Remove();
        // Without an active root this stays null, and the next call tries again.
        _persistent = DialogView.GetActiveRoot()?.Append(new Notify(message, persistent: true));
    }

    public static void DismissPersistent()
    {
        // The field is cleared while the notice still fades, so a new message meanwhile gets its
        // own notice.
        _persistent?.Dismiss();
        _persistent = null;
    }

    private void Dismiss()
    {
        _fadeIn.Stop();
        this.FadeOut(FadeOutDuration, Remove);
    }
}
