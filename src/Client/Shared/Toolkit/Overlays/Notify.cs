namespace project.core.view;

using System.Numerics;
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

    /// <summary>Nobody reads more at once, and a map's events may say something in every frame.</summary>
    private const int MostPassing = 3;

    private static readonly ElementSlot<Notify> _persistent = new();

    private readonly GameLabel _label;
    private readonly TimedCall _fadeIn;

    public Notify(string message, bool persistent)
    {
        AddClass("notify-container");
        SetClass("notify--persistent", persistent);
        var content = this.Append("notify-content");
        content.Append("notify-icon");
        _label = content.Append(new GameLabel(message), "notify-label");
        // The author of a map writes such texts too, and tags could cover the whole screen.
        _label.Inner.IsRich = false;
        this.IgnorePointer();

        _fadeIn = this.FadeIn(ScaleInDuration, EaseType.easeOutBack);
        content.Style.Scale = new Vector2(0.3f);
        content.NextTick(() => content.Style.Scale = Vector2.One);
        if (!persistent)
            After(ScaleInDuration + DisplayDuration, Dismiss);
    }

    public static void Show(string message)
    {
        if (DialogView.GetActiveRoot() is not { } root)
            return;
        var passing = root.Children.OfType<Notify>().Where(notice => notice != _persistent.Value).ToList();
        if (passing.Count >= MostPassing)
            passing[0].Remove();
        root.Add(new Notify(message, persistent: false));
    }

    /// <summary>Shows the persistent notice, or changes its text in place.</summary>
    public static void ShowPersistent(string message)
    {
        if (_persistent.Value is { Panel: not null })
        {
            _persistent.Value._label.SetTextOrKey(message);
            return;
        }
        _persistent.Value?.Remove();
        _persistent.Value = DialogView.GetActiveRoot()?.Append(new Notify(message, persistent: true));
    }

    public static void DismissPersistent()
    {
        _persistent.Value?.Dismiss();
        _persistent.Value = null;
    }

    private void Dismiss()
    {
        _fadeIn.Stop();
        this.FadeOut(FadeOutDuration, Remove);
    }
}
