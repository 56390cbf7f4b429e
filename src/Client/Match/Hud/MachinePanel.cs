namespace project.game.component;

using Game.Spaces;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;
using static Game.Basics.GameBuild;

/// <summary>The choice of workshops whose machines go against a building.</summary>
public sealed class MachinePanel : HudPart
{
    /// <summary>The row of the order that opened the panel.</summary>
    [StateKey]
    private const string MACHINE_COMMAND = "machineCommand";

    [StateKey]
    private const string BUILD_SELECT_SHOW = "buildSelectShow",
        BUILD_SELECT_ANY = "buildSelectAny",
        BUILD_SELECT_LIST = "buildSelectList";

    /// <summary>The second one is for controls on the map itself, which can stand in for the panel.</summary>
    [EventKey]
    private const string BUILD_SELECT_HANDLE = "buildSelectHandle",
        MACHINE_SELECT_HANDLE = "machineSelectHandle";

    /// <summary>The cell of the building that the machines go against.</summary>
    private object? param;

    public MachinePanel(HandleComponent hud)
        : base(hud)
    {
        const string Panel = BUILD_SELECT_HANDLE;
        Page.OnClick(Panel, (int index) => Toggle(WorkshopAt(index)));
        Page.Receive(CoreSystemMessage.SelectMachineBuild, (string id) => OnTapped(id));
        Page.OnEvent(Panel, UIEvent.All, ChooseAll);
        Page.OnEvent(Panel, UIEvent.Start, Send);
        Page.OnEvent(Panel, UIEvent.Ready, SetTarget);
        Page.OnEvent(Panel, UIEvent.Cancel, Close);
        Page.OnEvent(Panel, UIEvent.Close, Close);
        Page.OnEvent(Panel, UIEvent.Prev, (int index) => CycleRule(WorkshopAt(index), MachineAutoType.RandomEnemy));
        Page.OnEvent(Panel, UIEvent.Next, (int index) => CycleRule(WorkshopAt(index), MachineAutoType.NearestEnemy));
        Page.OnEvent(Panel, UIEvent.Cancel, (int index) => ClearTarget(WorkshopAt(index)));
        Page.OnEvent(Panel, UIEvent.End, (int index) => Refresh(index));

        const string Map = MACHINE_SELECT_HANDLE;
        Page.OnEvent(Map, UIEvent.Open, () => Page.Trigger(CoreSystemEvent.OpenSelectMachineBuild));
        Page.OnEvent(Map, UIEvent.Start, SetTarget);
        Page.OnEvent(Map, UIEvent.Close, Close);
    }

    private IEnumerable<Json> ChosenWorkshops =>
        State[BUILD_SELECT_LIST].Where(row => row[BuildInfoSimple.Select].Flag);

    private IEnumerable<Json> ChosenMachines => ChosenWorkshops.Select(row => row[BuildInfoSimple.Id]);

    /// <summary>Why none of the player's machines can reach a building; empty if one can, or if the order sends none.</summary>
    public static string Refuse(string command, object? target) =>
        MachinesOf(command) is { } type ? Refuse(WorkshopsOf(type, target)) : "";

    public void Open(string command, object? target)
    {
        if (MachinesOf(command) is not { } type)
            return;
        param = target;
        var workshops = WorkshopsOf(type, target);
        State[MACHINE_COMMAND] = State[Aiming.COMMAND_LIST].First(row => row[DirectInfo.Key].Text == command);
        State[BUILD_SELECT_LIST] = workshops;
        if (Refuse(workshops) is { Length: > 0 } refusal)
        {
            Toast.Warn(refusal);
            return;
        }
        CloseOthers();
        State[BUILD_SELECT_ANY] = false;
        Set(BUILD_SELECT_SHOW, true);
        var ids = Json.List(State[BUILD_SELECT_LIST].Select(row => row[BuildInfoSimple.Id]));
        // With one workshop there is nothing to choose, so no map for it may cover the battle.
        if (ids.Count < 2)
        {
            ChooseAll();
            return;
        }
        Page.Trigger(CoreSystemEvent.OpenSelectMachineBuild);
        Page.Trigger(CoreSystemEvent.OpenSelectMachineBuild, target);
        Page.Trigger(CoreSystemEvent.OpenSelectMachineBuild, ids);
        Page.Trigger(CoreSystemEvent.CloseDrag);
    }

    private static int? MachinesOf(string command) =>
        command switch
        {
            SelfInfo.Siege => OnRoads,
            SelfInfo.Aerial => OnWater,
            SelfInfo.Blockade => InTheAir,
            _ => null,
        };

    private static Json WorkshopsOf(int type, object? target)
    {
        var workshops = Json.List();
        PlayerRequest.GetBuildListByType(type, target, found => workshops = found);
        return workshops;
    }

    private static string Refuse(Json workshops)
    {
        var refusals = workshops.Select(row => row[BuildInfoSimple.Tip].Text).ToList();
        return refusals.Contains("") ? "" : refusals.FirstOrDefault("");
    }

    private Json WorkshopAt(int index) => State[BUILD_SELECT_LIST][index];

    protected internal override void Close()
    {
        if (!State[BUILD_SELECT_SHOW].Flag)
            return;
        Set(BUILD_SELECT_SHOW, false);
        Page.Trigger(CoreSystemEvent.CloseSelectMachineBuild);
        Page.Trigger(CoreSystemEvent.HideCustomNode);
        Page.Trigger(CoreSystemEvent.OpenDrag);
    }

    private void OnTapped(string id)
    {
        if (State[BUILD_SELECT_LIST].FirstOrDefault(row => row[BuildInfoSimple.Id].Text == id) is { } workshop)
            Toggle(workshop);
        else
            Toast.Warn("请选择指定建筑!");
    }

    private void Toggle(Json workshop)
    {
        if (workshop[BuildInfoSimple.Tip].Text is { Length: > 0 } refusal)
        {
            Toast.Warn(refusal);
            return;
        }
        workshop[BuildInfoSimple.Select] = !workshop[BuildInfoSimple.Select].Flag;
        ShowChosen();
    }

    private void ChooseAll()
    {
        foreach (var workshop in State[BUILD_SELECT_LIST].Where(row => row[BuildInfoSimple.Ok].Flag))
            workshop[BuildInfoSimple.Select] = true;
        ShowChosen();
    }

    private void ShowChosen()
    {
        Page.Trigger(CoreSystemEvent.ShowCustomNode, Json.List(ChosenMachines));
        Set(BUILD_SELECT_ANY, ChosenMachines.Any());
    }

    private void Send()
    {
        Close();
        var builtAt = ChosenWorkshops.Select(row => row[BuildInfoSimple.Extend][MachineInfo.End].Int);
        if (builtAt.All(time => time > Game.Global.gameTime))
            Toast.Warn("HUD_NOT_BUILT");
        PlayerRequest.MoveMachine(Cells(ChosenMachines), param, Ignore);
    }

    private void SetTarget()
    {
        Close();
        PlayerRequest.SetMachineTarget(Cells(ChosenMachines), param, OnSuccess(() => Toast.Info("HUD_TARGET_SET")));
    }

    /// <summary>
    /// Toggles between the two targeting rules; a workshop with a standing target gets <paramref name="first"/>.
    /// </summary>
    private void CycleRule(Json workshop, MachineAutoType first)
    {
        var rule = workshop[BuildInfoSimple.Extend][MachineInfo.AutoType].Text switch
        {
            nameof(MachineAutoType.RandomEnemy) => MachineAutoType.NearestEnemy,
            nameof(MachineAutoType.NearestEnemy) => MachineAutoType.RandomEnemy,
            _ => first,
        };
        var cell = Cell(workshop[BuildInfoSimple.Id]);
        PlayerRequest.SetMachineAutoType(cell, rule, OnSuccess(() => ShowRule(workshop, rule)));
    }

    private void ClearTarget(Json workshop) =>
        PlayerRequest.CancelMachineTarget(
            Cell(workshop[BuildInfoSimple.Id]),
            OnSuccess(() => ShowRule(workshop, MachineAutoType.NearestEnemy))
        );

    /// <summary>Either rule takes the place of a standing target.</summary>
    private void ShowRule(Json workshop, MachineAutoType rule)
    {
        var machine = workshop.ObjectAt(BuildInfoSimple.Extend);
        machine[MachineInfo.AutoType] = rule.ToString();
        machine[MachineInfo.Deploy] = false;
        Page.RefreshUI();
    }

    private static object?[] Cells(IEnumerable<Json> texts) => [.. texts.Select(Cell)];

    private void Refresh(int index)
    {
        State[BUILD_SELECT_LIST][index] = Define.Refresh(BuildInfoSimple.fields, WorkshopAt(index));
        Page.RefreshUI();
    }
}
