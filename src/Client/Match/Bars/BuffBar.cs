namespace project.game.view;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>
/// The nine stages of a match whose production speeds up. Empty slots show what is to come; a stage that is reached lands in
/// its slot, with its name below the bar for a moment. While the pointer rests on the bar, a legend is open below it.
/// </summary>
public sealed class BuffBar : Element
{
    private const int MaxSlots = 9;
    private const int ExperienceStage = 7;
    private const int LandingMs = 700;
    private const int CaptionMs = 2500;
    private const int BeatMs = 1000;

    private static readonly Keyframes Landing = new((0, 3), (0.5f, 1.4f), (0.7f, 0.8f), (0.85f, 1.15f), (1, 1));
    private static readonly Keyframes Beat = new((0, 1), (0.12f, 1.12f), (0.24f, 0.95f), (0.36f, 1.06f), (0.48f, 1));

    /// <summary>The bar of the HUD that is on screen.</summary>
    private static BuffBar? _shown;

    private readonly Element[] _slots = new Element[MaxSlots];
    private readonly Element[] _slotIcons = new Element[MaxSlots];
    private readonly GameLabel _caption;
    private readonly List<TimedCall> _slotHeartbeats = [];
    private int _filledCount;
    private TimedCall? _captionEnd;

    public BuffBar()
    {
        this.CoverParent();
        // First, so that the legend covers it.
        _caption = this.Append(new GameLabel(), "battle-buff-caption");
        _caption.IsDisplayed = false;
        Row = this.Append("battle-buff-bar");
        for (var i = 0; i < MaxSlots; i++)
        {
            _slots[i] = Row.Append("battle-buff-slot");
            _slots[i].Style.BackgroundImage = BuffOf(stage: i + 1).Icon;
            _slotIcons[i] = _slots[i].Append("battle-buff-icon");
            _slotIcons[i].IsDisplayed = false;
        }
        AddLegend();
        this.IgnorePointer();
        Row.TakesPointer = true;
        On<Attached>(_ => _shown = this);
        On<Detached>(_ => _shown = _shown == this ? null : _shown);
    }

    /// <summary>Holds the slots.</summary>
    public Element Row { get; }

    /// <summary>The slot of the newest buff.</summary>
    public Element? LatestBuff => _filledCount > 0 ? _slots[_filledCount - 1] : null;

    public static void OnProductionAccel(int stage)
    {
        var (icon, key) = BuffOf(stage);
        _shown?.FlyToSlot(icon, key);
    }

    public void FlyToSlot(Texture? icon, string locKey)
    {
        if (_filledCount >= MaxSlots)
            return;
        var slot = _slotIcons[_filledCount++];
        slot.Style.BackgroundImage = icon;
        slot.IsDisplayed = true;
        StartSlotHeartbeat(slot);
        ViewTools.Play(SoundType.BuffGet);

        _caption.SetTextOrKey(locKey);
        _caption.IsDisplayed = true;
        _captionEnd?.Stop();
        _captionEnd = After(CaptionMs, () => _caption.IsDisplayed = false);
    }

    public void PauseAll() => _slotHeartbeats.ForEach(beat => beat.Pause());

    private static (Texture? Icon, string Key) BuffOf(int stage)
    {
        var (picture, key) = stage switch
        {
            < ExperienceStage => ("buff-jsxl", "BUFF_PRODUCTION_UP"),
            ExperienceStage => ("buff-exp", "BUFF_EXP_DOUBLE"),
            _ => ("buff-gc", "BUFF_SIEGE_UP"),
        };
        return (Resource.LoadAsset<Texture>($"Icons/Card/{picture}"), key);
    }

    private void AddLegend()
    {
        var legend = Row.Append("battle-buff-legend");
        legend.Append(GameLabel.Plain(ViewTools.L("BUFF_STAGES")), "battle-buff-legend-title");
        foreach (var (buff, stages) in Enumerable.Range(1, MaxSlots).CountBy(BuffOf))
        {
            var row = legend.Append("battle-buff-legend-row");
            row.Append("battle-buff-legend-icon").Style.BackgroundImage = buff.Icon;
            row.Append(GameLabel.Plain(ViewTools.L(buff.Key) + (stages > 1 ? $" × {stages}" : "")));
        }
    }

    /// <summary>The icon lands with a bounce and then beats.</summary>
    private void StartSlotHeartbeat(Element icon)
    {
        var elapsed = 0f;
        _slotHeartbeats.Add(Every(ViewTools.TickInterval, Step));

        void Step()
        {
            elapsed += EmblemFlight.Tick;
            var isLanding = elapsed < LandingMs;
            icon.SetClass("battle-buff-icon-impact", isLanding);
            var scale = isLanding ? Landing.At(elapsed / LandingMs) : Beat.At((elapsed - LandingMs) % BeatMs / BeatMs);
            icon.Style.Scale = new Vector2(scale);
        }
    }
}
