namespace project.core.view.elements;

using Hexmarch;

/// <summary>The one dim mask over the whole screen, behind a battle's countdown and its report.</summary>
public sealed class Overlay : BlockingOverlay
{
    private static Overlay? _instance;

    public static bool IsShowing => _instance is { Panel: not null };

    /// <summary>Replaces the mask that is shown. Null without a document.</summary>
    public static Overlay? Show(float alpha)
    {
        if (DialogView.GetActiveRoot() is not { } root)
            return null;
        Hide();
        _instance = root.Append(new Overlay { Style = { BackgroundColor = Colour.Black.WithAlpha(alpha) } });
        OverlayManager.Show(_instance, OverlayManager.LayerVeil);
        return _instance;
    }

    public static void Hide()
    {
        _instance?.Remove();
        _instance = null;
    }

    /// <summary>Lets input through at once, and removes the mask when it has faded.</summary>
    public static void FadeOut(int durationMs)
    {
        if (_instance is { TakesPointer: true } mask)
        {
            mask.StopBlocking();
            ViewTools.FadeOut(mask, durationMs, mask.Remove);
        }
    }
}
