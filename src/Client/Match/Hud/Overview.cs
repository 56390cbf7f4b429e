namespace project.game.component;

using Game.Spaces;
using Hexmarch;
using Kiv;
using project.core.view;

/// <summary>
/// The table view, which shows the whole land from above. Buildings can be joined into groups there, and commanded
/// together.
/// </summary>
public sealed class Overview : HudPart
{
    /// <summary>"default", "table", or "machine" while the map alone chooses workshops.</summary>
    [StateKey]
    public const string SHOW_MODE = "showMode";

    [StateKey]
    private const string FORMATION_KEY = "formationKey",
        HAS_GROUPED = "hasGrouped";

    [EventKey, StateKey]
    private const string TABLE_MODE = "tableMode";

    [EventKey]
    private const string CHANGE_MODE = "changeMode",
        FORMATION_HANDLE = "formationHandle";

    public const string DefaultView = "default";
    private const string TableView = "table";
    private const string StoredMode = "SHOW-USER-MODE";
    private const string StoredTableMode = "HANDLE-USER-TABLE-MODE";

    public Overview(HandleComponent hud)
        : base(hud)
    {
        State
            .With(SHOW_MODE, DefaultView)
            .With(TABLE_MODE, CacheTools.GetVal(StoredTableMode, "direct", player: false))
            .With(FORMATION_KEY, "1");

        Page.OnClick(CHANGE_MODE, (string mode) => ChangeView(mode));
        Page.OnEvent(CHANGE_MODE, UIEvent.Switch, SwitchView);
        Page.Receive(CoreSystemMessage.ChangeMode, (string mode) => OnViewChanged(mode));
        Page.OnClick(TABLE_MODE, (string mode) => ChangeTableMode(mode));
        Page.OnEvent(FORMATION_HANDLE, UIEvent.Switch, (string formation) => SwitchFormation(formation));
        Page.Receive(CoreSystemMessage.SelectBuild, (Json _) => Set(HAS_GROUPED, true));

        Page.OnEvent(Aiming.COMMAND_DRAG, UIEvent.Down, (string command) => BeginAreaCommand(command));
        Page.OnEvent(Aiming.COMMAND_DRAG, UIEvent.Drag, (string _) => Page.Trigger(CoreSystemEvent.SelectArea));
        Page.OnEvent(Aiming.COMMAND_DRAG, UIEvent.Up, (string _) => Page.Trigger(CoreSystemEvent.CancelArea));
    }

    public bool IsOpen => State[SHOW_MODE].Text == TableView;

    protected internal override void OnMatchReady()
    {
        Page.Trigger(CoreSystemEvent.ChangeTableMode, State[TABLE_MODE].Text);
        Page.Trigger(CoreSystemEvent.InitFormation, State[FORMATION_KEY].Text);
    }

    private void OnViewChanged(string mode)
    {
        Set(SHOW_MODE, mode);
        Hud.Get<OrderBar>().SendDragModel();
        Hud.Get<MapView>().FitMiniMap();
    }

    private void SwitchView() =>
        ChangeView(
            State[SHOW_MODE].Text switch
            {
                DefaultView => TableView,
                TableView => DefaultView,
                var other => other,
            }
        );

    private void ChangeView(string mode)
    {
        Set(SHOW_MODE, mode);
        CacheTools.SetVal(StoredMode, mode, player: false);
        if (mode is not (DefaultView or TableView))
            return;
        Page.Trigger(CoreSystemEvent.ChangeMode, mode);
        if (mode == TableView)
        {
            // Whoever asks for the whole land wants to see it.
            CloseOthers();
            Page.Trigger(CoreSystemEvent.ChangeTableMode, State[TABLE_MODE].Text);
        }
        Hud.Get<OrderBar>().SendDragModel();
        Hud.Get<MapView>().FitMiniMap();
    }

    private void ChangeTableMode(string mode)
    {
        Set(TABLE_MODE, mode);
        if (KeepsChoices)
            CacheTools.SetVal(StoredTableMode, mode, player: false);
        Page.Trigger(CoreSystemEvent.ChangeTableMode, mode);
    }

    private bool RequireFormations()
    {
        if (State[TABLE_MODE].Text == "team")
            return true;
        Toast.Warn("需要切换到编组才能操作");
        return false;
    }

    private void SwitchFormation(string formation)
    {
        if (!RequireFormations())
            return;
        Page.Trigger(CoreSystemEvent.SwitchFormation, formation);
        Set(FORMATION_KEY, formation);
    }

    private void BeginAreaCommand(string command)
    {
        if (!RequireFormations())
            return;
        Page.Trigger(CoreSystemEvent.SelectArea, command);
        Hud.Get<MapGestures>().deploy = command == "deploy";
    }
}
