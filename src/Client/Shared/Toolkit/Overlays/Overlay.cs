namespace project.core.view.elements;

using Hexmarch;
using Hexmarch.Engine.Documents;

/// <summary>The one dim mask over the whole screen, behind a battle's countdown and its report.</summary>
public sealed class Overlay : BlockingOverlay
{
    private static readonly ElementSlot<Overlay> _instance = new();

    public static bool IsShowing => _instance.Value is { Panel: not null };

    /// <summary>Replaces the mask that is shown. Null without a document.</summary>
    public static Overlay? Show(float alpha)
    {
        if (DialogView.GetActiveRoot() is not { } root)
            return null;
        Hide();
        _instance.Value = root.Append(new Overlay { Style = { BackgroundColor = Colour.Black.WithAlpha(alpha) } });
        OverlayManager.Show(_instance.Value, OverlayManager.LayerVeil);
        return _instance.Value;
    }

    public static void Hide()
    {
        _instance.Value?.Remove();
        _instance.Value = null;
    }

    /// <summary>Lets input through at once, and removes the mask when it has faded.</summary>
    public static void FadeOut(int durationMs)
    {
        if (_instance.Value is { TakesPointer: true } mask)
        {
            mask.StopBlocking();
            ViewTools.FadeOut(mask, durationMs, mask.Remove);
        }
    }
}
