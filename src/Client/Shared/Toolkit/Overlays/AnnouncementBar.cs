namespace project.core.view;

using Hexmarch.Engine.Documents;

public sealed record AnnouncementData(string Title, string Content);

/// <summary>
/// The ticker of the main menu: announcements pass from right to left, one after the other, for ever.
/// </summary>
public sealed class AnnouncementBar : Element
{
    /// <summary>Units a second.</summary>
    private const float ScrollSpeed = 150;

    /// <summary>Milliseconds that the bar gets to be laid out before the text starts.</summary>
    private const int StartDelay = 50;
    private const float AssumedFrameWidth = 800;
    private const float AssumedTextWidth = 500;

    private static readonly ElementSlot<AnnouncementBar> _current = new();
    private static int _pageModeRef;

    private readonly Element _textWrap;
    private readonly GameLabel _textLabel;
    private IReadOnlyList<AnnouncementData> _announcements = [];
    private int _currentIndex;
    private TimedCall? _scrollSchedule;
    private float _scrollX;

    public AnnouncementBar()
    {
        AddClass("announcement-bar");
        IsDisplayed = false;
        this.Append("announcement-icon");
        _textWrap = this.Append("announcement-text-wrap");
        _textLabel = _textWrap.Append(new GameLabel(), "announcement-text");
        this.IgnorePointer();
        _current.Value = this;
        ApplyDisplayMode();
    }

    public enum DisplayMode
    {
        Page,
        Default,
    }

    /// <summary>One more page is open. While any is, the bar has its whole width: no button stands beside it.</summary>
    public static void PushPageMode()
    {
        _pageModeRef++;
        _current.Value?.ApplyDisplayMode();
    }

    public static void PopPageMode()
    {
        _pageModeRef = Math.Max(0, _pageModeRef - 1);
        _current.Value?.ApplyDisplayMode();
    }

    /// <summary>Starts with the first announcement. An empty list changes nothing.</summary>
    public void Show(IReadOnlyList<AnnouncementData>? data)
    {
        if (data is not { Count: > 0 })
            return;
        _announcements = [.. data];
        _currentIndex = 0;
        Resume();
    }

    /// <summary>Shows the bar again, with the announcement at which it was hidden.</summary>
    public void Resume()
    {
        if (_announcements.Count == 0)
            return;
        IsDisplayed = true;
        OverlayManager.Show(this, OverlayManager.LayerAnnouncement);
        StartScroll();
    }

    public void Hide()
    {
        StopScroll();
        IsDisplayed = false;
        OverlayManager.Hide(this);
    }

    /// <summary>Lasts until the next page opens or closes.</summary>
    public void SetDisplayMode(DisplayMode displayMode)
    {
        SetClass("announcement-bar--default", displayMode == DisplayMode.Default);
        SetClass("announcement-bar--page", displayMode == DisplayMode.Page);
    }

    private void ApplyDisplayMode() => SetDisplayMode(_pageModeRef > 0 ? DisplayMode.Page : DisplayMode.Default);

    private void StartScroll()
    {
        StopScroll();
        SetCurrentText();
        ResetScrollPosition();
        _scrollSchedule = After(
            StartDelay,
            () =>
            {
                ResetScrollPosition();
                _scrollSchedule = Every(ViewTools.TickInterval, ScrollTick);
            }
        );
    }

    private void StopScroll() => _scrollSchedule?.Stop();

    private void ScrollTick()
    {
        MoveTo(_scrollX - ScrollSpeed * ViewTools.TickInterval / 1000);
        var textWidth = _textLabel.Width > 0 ? _textLabel.Width : AssumedTextWidth;
        if (_scrollX < -textWidth)
        {
            _currentIndex = (_currentIndex + 1) % _announcements.Count;
            SetCurrentText();
            ResetScrollPosition();
        }
    }

    private void SetCurrentText()
    {
        var current = _announcements[_currentIndex];
        _textLabel.text = $"{current.Title}  {current.Content}".ReplaceLineEndings(" ");
    }

    private void ResetScrollPosition() => MoveTo(_textWrap.Width > 0 ? _textWrap.Width : AssumedFrameWidth);

    // A translation needs no new layout.
    private void MoveTo(float x)
    {
        _scrollX = x;
        _textLabel.Style.Translate = (x, 0);
    }
}
