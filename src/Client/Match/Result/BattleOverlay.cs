namespace project.core.view;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view.elements;

/// <summary>
/// The layer that a battle shows twice: the ready sequence before the first move, and the report after the end. The
/// battle page supplies the player cards and the sounds.
/// </summary>
public sealed partial class BattleOverlay : Element
{
    private const float MaskOpacity = 0.7f;
    private const int PopInMs = 300;
    private const int FadeOutMs = 500;
    private const string Ready = "READY",
        Start = "START";

    private static readonly ElementSlot<BattleOverlay> _instance = new();

    private Config _config = new();
    private Action? _onReadyComplete;
    private GameLabel _readyLabel = null!;
    private string _phase = "";

    /// <summary>When the phase ends, in the game's scaled time: the match's own start delay runs on that clock too.</summary>
    private float _phaseTime;

    public BattleOverlay()
    {
        this.CoverParent();
        TakesPointer = false;
    }

    public sealed class Config
    {
        public bool IsMatch;
        public bool TeamMode;

        /// <summary>Gets "Ready", "Clock" and "Start".</summary>
        public Action<string>? PlaySound;

        /// <summary>Keys of the rules' texts. A rule is a boost or a ban.</summary>
        public List<(string Key, bool IsUp)> RuleTags = [];
        public Json? PlayerList;
        public string SelfUserId = "";

        /// <summary>The cards of the ready sequence, of a match's report, and of any other report.</summary>
        public Func<Json, Element>? CreateCard,
            CreateReportCard,
            CreateDefaultCard;

        /// <summary>What stands beside the player's own card after a match of more than two sides.</summary>
        public Func<List<Json>, Element>? CreateStandings;

        /// <summary>Buttons that stand beside a report's way out.</summary>
        public List<(string Key, Action OnClick)> ReportActions = [];

        /// <summary>Why and when the battle has ended; a ready sentence, or empty.</summary>
        public string EndReason = "";

        /// <summary>The key of a sentence above the buttons, or empty. It may have a place for a value.</summary>
        public string ReportNote = "",
            ReportNoteValue = "";

        /// <summary>What the way out is called.</summary>
        public string LeaveKey = "BATTLE_LEAVE";
    }

    /// <summary>Null in a scene without a document.</summary>
    /// <param name="isMatch">the rules and the players are shown</param>
    /// <param name="onComplete">is not called when the sequence is hidden or replaced before its end</param>
    /// <param name="config">its <see cref="Config.IsMatch"/> asks for the countdown</param>
    public static BattleOverlay? ShowReady(bool isMatch, Action? onComplete, Config? config)
    {
        var overlay = Replace(config, isDimmed: true);
        overlay?._onReadyComplete = onComplete;
        overlay?.BuildReady(isMatch);
        return overlay;
    }

    public static void Hide()
    {
        Overlay.Hide();
        _instance.Value?.Remove();
        _instance.Value = null;
    }

    /// <summary>The countdown would lie above the pause panel.</summary>
    public static void SetVisible(bool visible) => _instance.Value?.IsDisplayed = visible;

    private static BattleOverlay? Replace(Config? config, bool isDimmed)
    {
        if (DialogView.GetActiveRoot() is not { } root)
            return null;
        Hide();
        if (isDimmed)
            Overlay.Show(MaskOpacity);
        var overlay = _instance.Value = root.Append(new BattleOverlay { _config = config ?? new() });
        OverlayManager.Show(overlay, OverlayManager.LayerVeil);
        return overlay;
    }

    private void BuildReady(bool isMatch)
    {
        AddClass("ready-overlay");
        _readyLabel = this.Append(new GameLabel("GAME_READY"), "ready-overlay-label");
        if (isMatch)
        {
            BuildRuleTags();
            BuildPlayerPanel(_config.TeamMode);
        }
        this.IgnorePointer();
        _phase = Ready;
        _phaseTime = Stage.Clock.Time + 1;
        _config.PlaySound?.Invoke("Ready");
        Every(ViewTools.TickInterval, ReadyTick);
    }

    private void BuildRuleTags()
    {
        if (_config.RuleTags.Count == 0)
            return;
        var tags = this.Append("ready-rule-tags");
        foreach (var (key, isUp) in _config.RuleTags)
        {
            var tag = tags.Append("ready-rule-tag");
            tag.Add(new GameLabel(key));
            tag.Append(isUp ? "ready-rule-tag-icon-up" : "ready-rule-tag-icon-ban");
        }
    }

    private void BuildPlayerPanel(bool teamMode)
    {
        if (_config.PlayerList is not { Count: > 0 } players)
            return;
        if (!teamMode)
        {
            AddCards(this.Append("ready-player-panel"), players, _config.CreateCard);
            return;
        }
        var panel = this.Append("ready-team-panel");
        AddCards(panel.Append("ready-team-side"), players.Where(player => player["group"].Int < 2), _config.CreateCard);
        panel.Append(new GameLabel("VS"), "ready-team-vs");
        AddCards(
            panel.Append("ready-team-side"),
            players.Where(player => player["group"].Int >= 2),
            _config.CreateCard
        );
    }

    private static void AddCards(Element row, IEnumerable<Json> players, Func<Json, Element>? createCard)
    {
        if (createCard is null)
            return;
        foreach (var player in players)
            row.Add(createCard(player));
    }

    private void ReadyTick()
    {
        if (Stage.Clock.Time < _phaseTime)
            return;
        switch (_phase)
        {
            case Ready when _config.IsMatch:
                SetPhase("3", 1, "Clock");
                break;
            case "3":
                SetPhase("2", 1, "Clock");
                break;
            case "2":
                SetPhase("1", 1, "Clock");
                break;
            case Ready or "1":
                SetPhase(Start, 2, "Start");
                ReadyFadeOut();
                break;
            case Start:
                ReadyComplete();
                break;
        }
    }

    private void SetPhase(string phase, float duration, string sound)
    {
        _phase = phase;
        _phaseTime += duration;
        _readyLabel.SetTextOrKey(phase == Start ? "GAME_START" : phase);
        PopIn(0);
        _readyLabel.Animate(0, 1, PopInMs, PopIn, EaseType.easeOutCubic);
        _config.PlaySound?.Invoke(sound);

        void PopIn(float part)
        {
            _readyLabel.Style.Scale = new(2 - part);
            _readyLabel.Style.Opacity = part;
        }
    }

    private void ReadyFadeOut()
    {
        Overlay.FadeOut(FadeOutMs);
        this.FadeOut(FadeOutMs);
    }

    private void ReadyComplete()
    {
        _phase = "DONE";
        Remove();
        _instance.Value = null;
        _onReadyComplete?.Invoke();
    }
}
