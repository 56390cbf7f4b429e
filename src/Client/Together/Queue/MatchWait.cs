namespace project.game.view;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

public sealed class MatchWaitVM(Action onCancel)
{
    public Command CancelCommand { get; } = new(onCancel);
}

/// <summary>Covers the menu while the player waits for opponents. It reports a cancel; its owner hides it.</summary>
public sealed class MatchWait : Element
{
    public const string TemplateName = "MatchWait";

    private const string SearchingKey = "MATCH_SEARCHING";
    private const float DegreesPerStep = 1.5f;
    private const float HuePerStep = 0.003f;

    private static readonly string[] TipKeys = ["MATCH_TIP_1", "MATCH_TIP_2", "MATCH_TIP_3", "MATCH_TIP_4"];

    private readonly Element _iconBg;
    private readonly GameLabel _statusLabel;
    private readonly GameLabel _tipLabel;
    private readonly GameLabel _figures = GameLabel.Plain("");
    private Action? _onCancel;
    private TimedCall? _rotateSchedule;
    private float _iconRotation;
    private float _hue;
    private float _since;
    private int _people;

    public MatchWait()
    {
        AddClass("match-wait-overlay");
        IsDisplayed = false;
        this.CloneTemplate(TemplateName, new MatchWaitVM(OnCancel));
        _iconBg = Part("icon-bg");
        _statusLabel = Part<GameLabel>("status-label");
        _tipLabel = Part<GameLabel>("tip-label");
        Part("figures").Add(_figures);
    }

    public void Show(Action? onCancel)
    {
        _onCancel = onCancel;
        _statusLabel.locKey = SearchingKey;
        _tipLabel.locKey = TipKeys[Random.Shared.Next(TipKeys.Length)];
        IsDisplayed = true;
        // The captain may call while the player reads a page that lies above the menu.
        OverlayManager.Show(this, OverlayManager.LayerVeil);
        _since = Stage.Clock.Time;
        _people = 0;
        _iconRotation = 0;
        _hue = 0;
        RotateIconBg();
        _rotateSchedule?.Stop();
        _rotateSchedule = Every(ViewTools.TickInterval, RotateIconBg);
        ViewTools.Play(SoundType.Show);
    }

    public void Hide()
    {
        _rotateSchedule?.Stop();
        IsDisplayed = false;
        OverlayManager.Hide(this);
        _onCancel = null;
    }

    /// <param name="status">0 and 1 are searching, 2 is ready</param>
    /// <param name="queueCount">everybody who is looking for a match, the player too</param>
    /// <param name="waitTime">is counted here too, so that the clock does not jump</param>
    public void UpdateStatus(int status, int queueCount, long waitTime)
    {
        if (status is >= 0 and <= 2)
            _statusLabel.text = ViewTools.L(status == 2 ? "MATCH_READY" : SearchingKey);
        if (status != 2)
            _people = queueCount;
    }

    private void RotateIconBg()
    {
        _iconRotation += DegreesPerStep;
        _hue = (_hue + HuePerStep) % 1;
        _iconBg.Style.Rotate = _iconRotation;
        _iconBg.Style.BackgroundTint = Colour.FromHsv(_hue, 0.75f, 0.9f);

        var clock = $"{TimeSpan.FromSeconds(Stage.Clock.Time - _since):m\\:ss}";
        var text = _people > 0 ? Texts.Translate("MATCH_QUEUE", _people, clock) : clock;
        if (_figures.text != text)
            _figures.text = text;
    }

    private void OnCancel()
    {
        ViewTools.Play(SoundType.Click);
        _onCancel?.Invoke();
    }
}
