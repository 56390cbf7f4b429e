namespace project.core.view;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>
/// The base of every modal dialog: a centred panel over a dimming mask, on the dialog layer. A hidden dialog stays in
/// the tree and can be shown again.
/// </summary>
public abstract class DialogView : Element
{
    protected const int AnimDuration = 200;
    private const int ExitDuration = 100;
    private const double DoubleClickSeconds = 0.5;

    private static readonly Vector2 ClosedScale = new(0.6f);
    private static readonly string[] ButtonNames = ["close-btn", "cancel-btn", "confirm-btn"];

    private readonly List<TimedCall> _motion = [];
    private Element? _mask;
    private Element? _panel;
    private double _deletedAt = double.MinValue;

    protected DialogView()
    {
        IsPage = true;
        IsDisplayed = false;
        this.CoverParent();
        Style.AlignItems = Align.Center;
        Style.JustifyContent = Justify.Center;
    }

    /// <summary>Enter presses "confirm-btn". A dialog that spends something says no.</summary>
    protected virtual bool IsConfirmedByEnter => true;

    /// <summary>The root of the topmost document, where shared dialogs and overlays put themselves.</summary>
    public static Element? GetActiveRoot() =>
        Scenes.FindAll<Document>().Where(document => document.Root is not null).MaxBy(document => document.Order)?.Root;

    public virtual void ShowDialog()
    {
        IsDisplayed = true;
        OverlayManager.Show(this, OverlayManager.LayerDialog);
        AnimateIn();
    }

    public virtual void Hide() =>
        AnimateOut(() =>
        {
            IsDisplayed = false;
            OverlayManager.Hide(this);
        });

    /// <summary>
    /// Builds the dialog from a template with the usual parts. A click on "mask" hides the dialog, "panel" is animated,
    /// and those of "close-btn", "cancel-btn" and "confirm-btn" that it has play the click sound.
    /// </summary>
    protected void LoadTemplate(string templateName, object? viewModel = null)
    {
        AddClass("dialog-overlay");
        this.CloneTemplate(templateName, viewModel);
        RegisterParts(Part("mask"), Part("panel"));
        _mask!.OnClick(Hide);
        foreach (var name in ButtonNames)
            PageView.BindSound(Find(name), SoundType.Click);
        Find("confirm-btn")?.AnswersEnter = IsConfirmedByEnter;
    }

    /// <summary>Builds the usual frame in code, for a dialog without a template.</summary>
    protected DialogFrame BuildFrame(string titleKey = "")
    {
        var frame = new DialogFrame(this, titleKey);
        RegisterParts(frame.Mask, frame.Panel);
        return frame;
    }

    protected void RegisterParts(Element? mask, Element? panel)
    {
        _mask = mask;
        _panel = panel;
    }

    protected void AnimateIn()
    {
        StopMotion();
        if (_panel is { } panel)
        {
            // Two steps, a frame apart: the style sheet's transition carries the scale from one to the other.
            panel.Style.Scale = ClosedScale;
            _motion.Add(panel.NextTick(() => panel.Style.Scale = Vector2.One));
            _motion.Add(panel.FadeIn(AnimDuration));
        }
        if (_mask is not null)
            _motion.Add(_mask.FadeIn(AnimDuration));
    }

    /// <summary>A show during the fade cancels it, and <paramref name="onComplete"/> with it.</summary>
    protected void AnimateOut(Action onComplete)
    {
        StopMotion();
        // A text field of a hidden dialog must not keep the keyboard.
        if (Panel.Focus is { } focused && focused.IsInside(this))
            focused.Unfocus();
        if (_panel is { } panel)
        {
            _motion.Add(panel.NextTick(() => panel.Style.Scale = ClosedScale));
            _motion.Add(panel.FadeOut(ExitDuration));
        }
        if (_mask is null)
        {
            onComplete();
            return;
        }
        _motion.Add(_mask.FadeOut(ExitDuration, onComplete));
    }

    /// <summary>
    /// Gives the keyboard to a field of the dialog that was just shown, unless it is hidden again first.
    /// </summary>
    protected void FocusSoon(Element? field)
    {
        if (field is not null)
            _motion.Add(field.NextTick(field.TakeFocus));
    }

    /// <summary>
    /// Deletes a row of a list. The next one moves under the pointer, where the second click of a double click would delete it too.
    /// </summary>
    protected void DeleteOnce(Action delete)
    {
        if (Stage.Clock.RealTime - _deletedAt < DoubleClickSeconds)
            return;
        _deletedAt = Stage.Clock.RealTime;
        delete();
    }

    /// <summary>Puts mask and panel at rest, without an animation.</summary>
    protected void SetPartsOpacity(float opacity)
    {
        StopMotion();
        _mask?.Style.Opacity = opacity;
        _panel?.Style.Opacity = opacity;
        _panel?.Style.Scale = Vector2.One;
    }

    private void StopMotion()
    {
        _motion.ForEach(call => call.Stop());
        _motion.Clear();
    }
}
