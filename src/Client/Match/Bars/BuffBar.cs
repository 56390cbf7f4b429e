namespace project.game.view;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using project.core.view.elements;

/// <summary>
/// The nine stages of a match whose production speeds up. Empty slots show what is to come; a stage that is reached
/// pops up in the middle of the HUD and flies into its slot. While the pointer rests on the bar, a legend is open below it.
/// </summary>
public sealed class BuffBar : Element
{
    private const int MaxSlots = 9;
    private const int ExperienceStage = 7;
    private const float IconSize = 96;
    private const float LabelGap = 10;
    private const int LandingMs = 350;
    private const int BeatMs = 1000;

    private static readonly Keyframes Landing = new((0, 1), (0.25f, 1.4f), (0.5f, 0.8f), (0.75f, 1.15f), (1, 1));
    private static readonly Keyframes Beat = new((0, 1), (0.12f, 1.12f), (0.24f, 0.95f), (0.36f, 1.06f), (0.48f, 1));

    /// <summary>The bar of the HUD that is on screen.</summary>
    private static BuffBar? _shown;

    private readonly Element[] _slots = new Element[MaxSlots];
    private readonly Element[] _slotIcons = new Element[MaxSlots];
    private readonly Element _flyContainer;
    private readonly Element _flyIcon;
    private readonly GameLabel _flyLabel;
    private readonly List<TimedCall> _slotHeartbeats = [];

    /// <summary>Counts the slot of the buff in flight too.</summary>
    private int _filledCount;
    private bool _flying;
    private (Texture? Icon, string Key)? _pendingFly;

    public BuffBar()
    {
        this.CoverParent();
        Row = this.Append("battle-buff-bar");
        for (var i = 0; i < MaxSlots; i++)
        {
            _slots[i] = Row.Append("battle-buff-slot");
            _slots[i].Style.BackgroundImage = BuffOf(stage: i + 1).Icon;
            _slotIcons[i] = _slots[i].Append("battle-buff-icon");
            _slotIcons[i].IsDisplayed = false;
        }
        AddLegend();
        _flyContainer = this.Append("battle-fly-container");
        _flyIcon = _flyContainer.Append("battle-fly-icon");
        _flyLabel = this.Append(new GameLabel(), "battle-fly-label");
        ShowFlyer(false);
        this.IgnorePointer();
        Row.TakesPointer = true;
        On<Attached>(_ => _shown = this);
        On<Detached>(_ => _shown = _shown == this ? null : _shown);
    }

    /// <summary>Holds the slots.</summary>
    public Element Row { get; }

    /// <summary>The slot of the newest buff, once it has landed there.</summary>
    public Element? LatestBuff => _filledCount > 0 && !_flying ? _slots[_filledCount - 1] : null;

    public static void OnProductionAccel(int stage)
    {
        var (icon, key) = BuffOf(stage);
        _shown?.FlyToSlot(icon, key);
    }

    /// <summary>
    /// One icon is animated at a time and one can be queued; a third puts the queued one into its slot at once.
    /// </summary>
    public void FlyToSlot(Texture? icon, string locKey)
    {
        if (_filledCount >= MaxSlots)
            return;
        if (_flying)
        {
            if (_pendingFly is { } overtaken)
                _slotIcons[TakeSlot(overtaken.Icon)].IsDisplayed = true;
            _pendingFly = (icon, locKey);
            return;
        }
        _flying = true;
        var slot = TakeSlot(icon);
        _flyIcon.Style.BackgroundImage = icon;
        _flyLabel.SetTextOrKey(locKey);
        NextTick(() => StartFlyAnimation(slot));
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

    private int TakeSlot(Texture? icon)
    {
        _slotIcons[_filledCount].Style.BackgroundImage = icon;
        return _filledCount++;
    }

    private void StartFlyAnimation(int slot)
    {
        if (!(Width > 0 && _slots[slot].Width > 0))
        {
            NextTick(() => StartFlyAnimation(slot));
            return;
        }
        ViewTools.Play(SoundType.BuffGet);
        ShowFlight(slot, elapsed: 0);
        ShowFlyer(true);
        _flyContainer.Fly(elapsed => ShowFlight(slot, elapsed), () => Arrive(slot));
    }

    private void ShowFlight(int slot, float elapsed)
    {
        var flown = EmblemFlight.Progress(elapsed);
        var centre = Vector2.Lerp(Size * EmblemFlight.Origin, _slots[slot].CentreIn(this), flown);
        _flyContainer.MoveTo(centre - new Vector2(IconSize / 2));
        _flyContainer.Style.Scale = new Vector2(EmblemFlight.PopScale(elapsed) - 0.45f * flown);
        _flyContainer.Style.Rotate = 720 * flown;
        _flyLabel.MoveTo(centre + new Vector2(0, IconSize * (0.5f - 0.45f * flown) + LabelGap));
        _flyLabel.Style.Opacity = 1 - flown;
    }

    private void Arrive(int slot)
    {
        ViewTools.Play(SoundType.BuffImpact);
        var centre = _slots[slot].CentreIn(this);
        ParticleBurst.Spawn(this, centre.X, centre.Y);
        _flying = false;
        ShowFlyer(false);
        StartSlotHeartbeat(_slotIcons[slot]);
        if (_pendingFly is not { } next)
            return;
        _pendingFly = null;
        FlyToSlot(next.Icon, next.Key);
    }

    /// <summary>The icon lands with a bounce and then beats.</summary>
    private void StartSlotHeartbeat(Element icon)
    {
        icon.IsDisplayed = true;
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

    private void ShowFlyer(bool isShown) => _flyContainer.IsDisplayed = _flyLabel.IsDisplayed = isShown;
}
