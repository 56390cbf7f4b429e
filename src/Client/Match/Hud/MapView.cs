namespace project.game.component;

using Game.Spaces;
using Kiv;

/// <summary>How the map is shown: the minimap, and whose colours the buildings have.</summary>
public sealed class MapView : HudPart
{
    [StateKey]
    private const string CHANGE_MODE_SHOW = "changeModeShow",
        MINI_MAP_SHOW = "miniMapShow",
        MINI_MAP_SCALE = "miniMapScale",
        SHOW_TYPE = "showType";

    [EventKey]
    private const string SHOW_CHANGE_MODE = "showChangeMode",
        MINI_MAP_HANDLE = "miniMapHandle",
        CHANGE_SHOW_TYPE = "changeShowType";

    private const string StoredMiniMap = "SHOW-USER-MINI-MAP";
    private const string StoredScale = "SHOW-USER-MINI-MAP-SCALE";
    private const string StoredColours = "SHOW-USER-TYPE";

    public MapView(HandleComponent hud)
        : base(hud)
    {
        State
            .With(MINI_MAP_SHOW, CacheTools.GetVal(StoredMiniMap, true, player: false))
            .With(MINI_MAP_SCALE, ChosenScale)
            .With(SHOW_TYPE, CacheTools.GetVal(StoredColours, "player", player: false));

        Page.OnEvent(SHOW_CHANGE_MODE, UIEvent.Click, () => Set(CHANGE_MODE_SHOW, true));
        Page.OnEvent(SHOW_CHANGE_MODE, UIEvent.Close, () => Set(CHANGE_MODE_SHOW, false));
        Page.OnEvent(MINI_MAP_HANDLE, UIEvent.Show, () => ShowMiniMap(true));
        Page.OnEvent(MINI_MAP_HANDLE, UIEvent.Hide, () => ShowMiniMap(false));
        Page.OnEvent(MINI_MAP_HANDLE, UIEvent.Open, () => ScaleMiniMap(2));
        Page.OnEvent(MINI_MAP_HANDLE, UIEvent.Close, () => ScaleMiniMap(1));
        Page.OnEvent(CHANGE_SHOW_TYPE, UIEvent.Switch, SwitchColours);
    }

    /// <summary>1, or 2 for the large minimap.</summary>
    public static int ChosenScale => CacheTools.GetVal(StoredScale, 1, player: false);

    protected internal override void OnMatchReady() =>
        Page.Trigger(CoreSystemEvent.ChangeShowType, State[SHOW_TYPE].Text);

    private void ShowMiniMap(bool show)
    {
        Set(MINI_MAP_SHOW, show);
        CacheTools.SetVal(StoredMiniMap, show, player: false);
    }

    private void ScaleMiniMap(int scale)
    {
        Set(MINI_MAP_SCALE, scale);
        CacheTools.SetVal(StoredScale, scale, player: false);
        FitMiniMap();
    }

    /// <summary>The overview shows the whole land itself, so a large minimap would only be in its way.</summary>
    public void FitMiniMap()
    {
        var scale = Hud.Get<Overview>().IsOpen ? 1 : State[MINI_MAP_SCALE].Float;
        Page.Trigger(CoreSystemEvent.ChangeMiniMapScale, scale);
    }

    private void SwitchColours()
    {
        var colours = State[SHOW_TYPE].Text == "player" ? "relation" : "player";
        Set(SHOW_TYPE, colours);
        CacheTools.SetVal(StoredColours, colours, player: false);
        Page.Trigger(CoreSystemEvent.ChangeShowType, colours);
    }
}
