namespace project.game.component;

using Hexmarch;
using Kiv;

/// <summary>The dock at the bottom left: the tabs of buildings, heroes and talents, and the player's figures.</summary>
public sealed class Dock : HudPart
{
    /// <summary>The open tab: "build", "unit", "card", or none.</summary>
    [StateKey]
    private const string MODE_ACTION_TYPE = "modeActionType",
        SCORE_SHOW = "scoreShow",
        MATCH_RULES = "matchRules";

    [EventKey]
    private const string MODE_ACTION_HANDLE = "modeActionHandle";

    public Dock(HandleComponent hud)
        : base(hud)
    {
        State[MODE_ACTION_TYPE] = "build";
        Page.OnClick(MODE_ACTION_HANDLE, (string tab) => Once(tab, () => ToggleTab(tab)));
    }

    public bool IsOpen(string tab) => State[MODE_ACTION_TYPE].Text == tab;

    public void ShowScore() => Set(SCORE_SHOW, true);

    protected internal override void OnMatchReady()
    {
        if (Tables.MapConfig is { } rules)
            State[MATCH_RULES] = Json.List(rules.GetRuleKeys().Select(rule => (Json)rule));
    }

    private void ToggleTab(string tab)
    {
        var opens = !IsOpen(tab);
        Set(MODE_ACTION_TYPE, opens ? tab : "");
        if (opens)
            Hud.Guide?.ClearBadge($"select-{tab}");
    }
}
