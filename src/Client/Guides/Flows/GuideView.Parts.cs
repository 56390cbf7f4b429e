namespace project.core.view;

using Hexmarch.Engine.Documents;
using Kiv;
using SkiaSharp;

// The overlay's elements, and their places around a target. Their looks are in content/styles/toolkit/guides.css.
public sealed partial class GuideView
{
    private const float HoleMargin = 8;
    private const float FingerWidth = 40;
    private const float FingerGap = 4;
    private const float FingerTravel = 12;
    private const float BubbleWidth = 300;
    private const float BubbleGapBelow = 90;
    private const float BubbleGapAbove = 16;
    private const float EdgeMargin = 20;
    private const int BreathMs = 800;
    private const int FingerMs = 600;

    private readonly Element _maskTop;
    private readonly Element _maskBottom;
    private readonly Element _maskLeft;
    private readonly Element _maskRight;
    private readonly Element _highlight;
    private readonly Element _finger;
    private readonly Element _bubble;
    private readonly GameLabel _bubbleTitle;
    private readonly GameLabel _bubbleDesc;
    private readonly Element _dialogueBox;
    private readonly GameLabel _speakerLabel;
    private readonly GameLabel _contentLabel;
    private readonly Element _teachContainer;
    private readonly GameLabel _teachTitle;
    private readonly GameLabel _teachDesc;
    private readonly ActionButton _teachBtn;
    private readonly Element _stepIndicator;
    private readonly GameLabel _stepText;
    private readonly Element _skipBtn;

    private GuideView()
    {
        AddClass("guide-root");
        TakesPointer = false;
        On<Detached>(_ => OnRemoved());

        _maskTop = AddMask("guide-mask-top");
        _maskBottom = AddMask("guide-mask-bottom");
        _maskLeft = AddMask("guide-mask-left");
        _maskRight = AddMask("guide-mask-right");
        _highlight = this.Append("guide-highlight");
        _highlight.IgnorePointer();
        _finger = this.Append("guide-finger");
        _finger.IgnorePointer();

        _bubble = this.Append("guide-bubble");
        _bubble.OnClick(Acknowledge);
        _bubbleTitle = _bubble.Append(new GameLabel(), "guide-bubble-title");
        _bubbleDesc = _bubble.Append(new GameLabel(), "guide-bubble-desc");

        _dialogueBox = this.Append("guide-dialogue");
        _dialogueBox.OnClick(Acknowledge);
        _speakerLabel = _dialogueBox.Append(new GameLabel(), "guide-dialogue-speaker");
        _contentLabel = _dialogueBox.Append(new GameLabel(), "guide-dialogue-content");
        _dialogueBox.Append(new GameLabel("点击继续"), "guide-dialogue-next");

        _teachContainer = this.Append("guide-teach");
        _teachContainer.Append("dialog-mask guide-teach-mask");
        var panel = _teachContainer.Append("dialog-panel guide-teach-panel");
        var header = panel.Append("dialog-header guide-teach-header");
        _teachTitle = header.Append(new GameLabel(), "dialog-title");
        header.Append(new CloseButton()).OnClick(SoundType.Click, Acknowledge);
        _teachDesc = panel.Append(new GameLabel(), "guide-teach-desc");
        _teachBtn = panel.Append(new ActionButton(AcknowledgeKey), "btn-confirm guide-teach-btn");
        _teachBtn.OnClick(SoundType.Click, Acknowledge);

        _stepIndicator = this.Append("guide-step");
        _stepText = _stepIndicator.Append(new GameLabel(), "guide-step-text");
        _skipBtn = this.Append("guide-skip");
        _skipBtn.Append(new GameLabel("跳过"), "guide-skip-text");
        _skipBtn.OnClick(SoundType.Click, () => Close(_onSkip));

        foreach (var part in Children)
            part.IsDisplayed = false;
    }

    private Element AddMask(string side)
    {
        var mask = this.Append($"guide-mask {side}");
        mask.OnClick(OnMaskClick);
        return mask;
    }

    private void Place(SKRect onPanel, string? title, string? desc)
    {
        var corner = ToLocal(new(onPanel.Left, onPanel.Top));
        var target = SKRect.Create(corner.X, corner.Y, onPanel.Width, onPanel.Height);
        if (_mode == GuideMode.Focus)
        {
            CutHole(SKRect.Inflate(target, HoleMargin, HoleMargin));
            BlockInput();
        }
        // Below a target at the lower edge it would be out of sight.
        _finger.IsDisplayed = target.Bottom + FingerGap + FingerWidth < Height;
        _finger.Style.Left = target.MidX - FingerWidth / 2;
        _finger.Style.Top = target.Bottom + FingerGap;
        Swing(_finger, 0, FingerTravel, FingerMs, down => _finger.Style.Translate = (0, down));
        PlaceBubble(target, title, desc);
    }

    private void CutHole(SKRect hole)
    {
        Put(_maskTop, new(0, 0, Width, hole.Top));
        Put(_maskBottom, new(0, hole.Bottom, Width, Height));
        Put(_maskLeft, new(0, hole.Top, hole.Left, hole.Bottom));
        Put(_maskRight, new(hole.Right, hole.Top, Width, hole.Bottom));
        Put(_highlight, hole);
        Swing(_highlight, 0.5f, 1, BreathMs, opacity => _highlight.Style.Opacity = opacity);
    }

    private void PlaceBubble(SKRect target, string? title, string? desc)
    {
        _bubble.IsDisplayed = true;
        _bubbleTitle.IsDisplayed = !string.IsNullOrEmpty(title);
        _bubbleTitle.text = title ?? "";
        _bubbleDesc.text = desc ?? "";
        if (target.MidY < Height / 2)
            _bubble.Style.Top = target.Bottom + BubbleGapBelow;
        else
            _bubble.Style.Bottom = Height - target.Top + BubbleGapAbove;
        var left = Math.Min(target.MidX - BubbleWidth / 2, Width - BubbleWidth - EdgeMargin);
        _bubble.Style.Left = Math.Max(EdgeMargin, left);
    }

    private static void Put(Element part, SKRect rect)
    {
        part.IsDisplayed = true;
        part.Style.Left = rect.Left;
        part.Style.Top = rect.Top;
        part.Style.Width = Math.Max(0, rect.Width);
        part.Style.Height = Math.Max(0, rect.Height);
    }

    /// <summary>Animates back and forth while the element is on the screen.</summary>
    private static void Swing(Element part, float from, float to, int milliseconds, Action<float> apply) =>
        part.Animate(
            from,
            to,
            milliseconds,
            apply,
            EaseType.easeInOutSine,
            () => Swing(part, to, from, milliseconds, apply)
        );
}
