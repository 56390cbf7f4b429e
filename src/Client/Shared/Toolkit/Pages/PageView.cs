namespace project.core.view;

using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view.elements;

/// <summary>The base of every full-screen page: a moving background under a fading panel, on the page layer.</summary>
public abstract class PageView : Element
{
    protected const int AnimDuration = 200;
    private const int ExitDuration = 100;

    private readonly ShaderBG? _shaderBg;
    private Element? _panel;
    private TimedCall? _fade;
    private Action? _onClose;
    private bool _announcePagePushed;
    private TimedCall? _announceSchedule;

    /// <param name="shaderMaterial">the background's material; empty for a page without a background</param>
    protected PageView(string shaderMaterial = ShaderBG.DefaultMaterial)
    {
        IsPage = true;
        IsDisplayed = false;
        this.CoverParent();
        if (!string.IsNullOrEmpty(shaderMaterial))
            _shaderBg = this.Append(new ShaderBG(shaderMaterial));
        // The open-page count is static, so a page that is destroyed with its scene must decrement it.
        On<Detached>(_ => PopAnnounceIfPushed());
    }

    public static void BindSound(Element? button, SoundType sound) => button?.OnClick(() => ViewTools.Play(sound));

    /// <summary>Puts an element made in code where a placeholder of the template stands.</summary>
    public static void ReplaceElement(Element? placeholder, Element element)
    {
        if (placeholder?.Parent is not { } parent)
            return;
        parent.Insert(parent.IndexOf(placeholder), element);
        placeholder.Remove();
    }

    /// <param name="onClose">runs once, at the start of the next <see cref="Hide"/></param>
    public virtual void Show(Action? onClose = null)
    {
        _onClose = onClose;
        IsDisplayed = true;
        OverlayManager.Show(this, OverlayManager.LayerPage);
        _shaderBg?.Play();
        AnimateIn();
        ViewRoot.UpdateViewSafeArea(this);
        ViewTools.Play(SoundType.Show);
        _announceSchedule?.Stop();
        _announceSchedule = After(AnimDuration, PushAnnounce);
    }

    public virtual void Hide()
    {
        _announceSchedule?.Stop();
        AnimateOut(FinishHiding);

        // Cleared first: the action may show this page again, with another one.
        var onClose = _onClose;
        _onClose = null;
        onClose?.Invoke();
    }

    /// <summary>Builds the page from a template whose part "panel" fades with the page.</summary>
    protected void LoadTemplate(string templateName, object? viewModel = null)
    {
        this.CloneTemplate(templateName, viewModel);
        RegisterPanel(Part("panel"));
    }

    /// <summary>The panel fades with the page, and Escape presses its "close-btn".</summary>
    protected void RegisterPanel(Element? panel)
    {
        _panel = panel;
        panel?.Find("close-btn")?.AnswersEscape = true;
    }

    /// <summary>Puts a header whose back button hides the page where the template has the class "page-header".</summary>
    protected PageHeader ReplaceHeader(string titleKey)
    {
        var header = new PageHeader(titleKey, Hide) { BackBtn = { Name = "back" } };
        BindSound(header.BackBtn, SoundType.Click);
        ReplaceElement(Find(withClass: "page-header"), header);
        return header;
    }

    /// <summary>For the <see cref="PageSelector.OnSelect"/> of a sidebar or of tabs.</summary>
    protected static Action<string> WithSwitchSound(Action<string> select) =>
        key =>
        {
            ViewTools.Play(SoundType.Switch);
            select(key);
        };

    protected void AnimateIn()
    {
        _fade?.Stop();
        _fade = _panel?.FadeIn(AnimDuration);
    }

    /// <summary>A show during the fade cancels it, and <paramref name="onComplete"/> with it.</summary>
    protected void AnimateOut(Action onComplete)
    {
        _fade?.Stop();
        if (_panel is null)
        {
            onComplete();
            return;
        }
        _fade = _panel.FadeOut(ExitDuration, onComplete);
    }

    protected void PopAnnounceIfPushed()
    {
        _announceSchedule?.Stop();
        if (_announcePagePushed)
        {
            _announcePagePushed = false;
            AnnouncementBar.PopPageMode();
        }
    }

    private void PushAnnounce()
    {
        if (!_announcePagePushed)
        {
            _announcePagePushed = true;
            AnnouncementBar.PushPageMode();
        }
    }

    private void FinishHiding()
    {
        IsDisplayed = false;
        _shaderBg?.Stop();
        OverlayManager.Hide(this);
        PopAnnounceIfPushed();
    }
}
