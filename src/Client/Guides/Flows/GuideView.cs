namespace project.core.view;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine.Canvases;
using Hexmarch.Engine.Documents;
using SkiaSharp;

/// <summary>
/// The overlay on which a <see cref="GuideFlow"/> shows a step. There is one at most; it lies on the topmost document
/// and is removed when the step is acknowledged. Screen rectangles are pixels from the bottom left.
/// </summary>
public sealed partial class GuideView : Element
{
    public const string AcknowledgeKey = "知道了";

    private static readonly ElementSlot<GuideView> _instance = new();

    private GuideMode _mode;
    private Action? _onClick;
    private Action? _onSkip;

    /// <summary>
    /// The value of <c>DialogCountResets</c> when the overlay was counted as an open dialog; null if it is not.
    /// </summary>
    private int? _blocked;

    public static bool IsShowing => _instance.Value is not null;

    public static bool HasTarget(string target) => DialogView.GetActiveRoot()?.Find(target) is not null;

    /// <summary>A click on the target or on the bubble acknowledges it. So does a target that is missing.</summary>
    public static void Focus(string target, string? title, string? desc, Action? onClick) =>
        PointAt(target, GuideMode.Focus, title, desc, onClick);

    public static void Focus(SKRect targetRect, string? title, string? desc, Action? onClick) =>
        Begin(GuideMode.Focus, onClick)?.PointAt(targetRect, title, desc);

    public static void Focus(RectNode rt, string? title, string? desc, Action? onClick) =>
        Focus(RectTransformToScreenRect(rt), title, desc, onClick);

    /// <summary>A click on the bubble acknowledges it. So does a target that is missing.</summary>
    public static void Tip(string target, string? desc, Action? onClose) =>
        PointAt(target, GuideMode.Tip, title: null, desc, onClose);

    public static void Tip(Element target, string? desc, Action? onClose) =>
        Begin(GuideMode.Tip, onClose)?.PointAt(target, title: null, desc);

    public static void Tip(SKRect screenRect, string? desc, Action? onClose) =>
        Begin(GuideMode.Tip, onClose)?.PointAt(screenRect, title: null, desc);

    public static void Tip(RectNode rt, string? desc, Action? onClose) =>
        Tip(RectTransformToScreenRect(rt), desc, onClose);

    public static void Dialogue(string? speaker, string? content, Action? onNext)
    {
        if (Begin(GuideMode.Dialogue, onNext) is not { } view)
            return;
        view._speakerLabel.text = speaker ?? "";
        view._contentLabel.text = content ?? "";
        view.ShowOverMask(view._dialogueBox);
    }

    public static void Teach(string? title, string? desc, string? btnText, Action? onNext)
    {
        if (Begin(GuideMode.Teach, onNext) is not { } view)
            return;
        view._teachTitle.text = title ?? "";
        view._teachDesc.text = desc ?? "";
        if (!string.IsNullOrEmpty(btnText))
            view._teachBtn.Caption.text = btnText;
        view.ShowOverMask(view._teachContainer);
    }

    public static void Hide() => _instance.Value?.Remove();

    public static void SetStep(int current, int total)
    {
        _instance.Value?._stepIndicator.IsDisplayed = total > 1;
        _instance.Value?._stepText.text = $"{current}/{total}";
    }

    public static void SetSkippable(bool skippable, Action? onSkip)
    {
        _instance.Value?._onSkip = onSkip;
        _instance.Value?._skipBtn.IsDisplayed = skippable;
    }

    /// <summary>Acknowledges a Focus, for a target that is no element of a document.</summary>
    public static void NotifyTargetClicked()
    {
        if (_instance.Value is { _mode: GuideMode.Focus } view)
            view.Acknowledge();
    }

    public static SKRect RectTransformToScreenRect(RectNode rt)
    {
        var (low, high) = (rt.WorldPoint(Vector2.Zero), rt.WorldPoint(Vector2.One));
        return new SKRect(low.X, low.Y, high.X, high.Y).Standardized;
    }

    /// <summary>The overlay with nothing on it; null in a scene without a document.</summary>
    private static GuideView? Begin(GuideMode mode, Action? onClick)
    {
        Hide();
        _instance.Value = DialogView.GetActiveRoot()?.Append(new GuideView { _mode = mode, _onClick = onClick });
        return _instance.Value;
    }

    private static void PointAt(string name, GuideMode mode, string? title, string? desc, Action? onClick)
    {
        if (DialogView.GetActiveRoot() is not { } root)
            return;
        if (root.Find(name) is not { } target)
        {
            PlatformLog.Warning($"[GuideView] target not found: {name}");
            onClick?.Invoke();
            return;
        }
        Begin(mode, onClick)!.PointAt(target, title, desc);
    }

    private void PointAt(Element target, string? title, string? desc)
    {
        if (_mode == GuideMode.Focus)
        {
            Action<Click> clicked = _ => Acknowledge();
            target.On(clicked);
            On<Detached>(_ => target.Off(clicked));
        }
        PlaceSoon(() =>
        {
            if (target.WorldRect is { Width: > 0, Height: > 0 } bounds)
            {
                Place(bounds, title, desc);
                return;
            }
            PlatformLog.Warning("[GuideView] target has no bounds");
            Acknowledge();
        });
    }

    private void PointAt(SKRect screenRect, string? title, string? desc) =>
        PlaceSoon(() =>
        {
            var first = Panel!.FromScreen(new(screenRect.Left, screenRect.Top));
            var second = Panel.FromScreen(new(screenRect.Right, screenRect.Bottom));
            Place(new SKRect(first.X, first.Y, second.X, second.Y).Standardized, title, desc);
        });

    /// <summary>In the next tick, when the layout knows the overlay and the target.</summary>
    private void PlaceSoon(Action place) =>
        NextTick(() =>
        {
            Panel!.Update();
            place();
        });

    private void ShowOverMask(Element content)
    {
        _maskTop.CoverParent();
        _maskTop.IsDisplayed = true;
        content.IsDisplayed = true;
        BlockInput();
    }

    private void BlockInput()
    {
        _blocked = ViewRoot.DialogCountResets;
        ViewRoot.OpenDialog();
    }

    /// <summary>The overlay is hidden, or its scene has ended.</summary>
    private void OnRemoved()
    {
        if (_blocked == ViewRoot.DialogCountResets)
            ViewRoot.CloseDialog();
        _blocked = null;
        if (_instance.Value == this)
            _instance.Value = null;
    }

    private void OnMaskClick()
    {
        if (_mode != GuideMode.Focus)
            Acknowledge();
    }

    private void Acknowledge() => Close(_onClick);

    /// <summary>The overlay goes first, so that the action can show the next step.</summary>
    private void Close(Action? then)
    {
        Remove();
        then?.Invoke();
    }
}
