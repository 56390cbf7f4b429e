/*
 * Runs the panel in which the player picks workshops and sends their machines, or aims them, at
 * one building. OpenMachines remembers the target in param, fills BuildSelectList and opens the
 * panel along with the selection on the map. Clicks in the panel and taps on the map both end in
 * ToggleMachine, and the choice lives in the Select flag of the rows. SendMachines and
 * SetMachineTarget close the panel and then read that choice and param, so closing must leave both
 * untouched. The rule buttons act on a single row and change it once the request has succeeded.
 */
namespace project.game.component;

using Game.Spaces;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;
using static Game.Basics.GameBuild;

// The choice of workshops whose machines go against a building.
public sealed partial class HandleComponent
{
    /// <summary>The cell of the building that the machines go against.</summary>
    private object? param;

    /// <summary>
    /// Evaluated anew at each use, so it reflects the flags at that moment and there is no separate
    /// selection to keep in step.
    /// </summary>
    private IEnumerable<Json> ChosenWorkshops =>
        state[Keys.BuildSelectList].Where(row => row[BuildInfoSimple.Select].Flag);

    private IEnumerable<Json> ChosenMachines => ChosenWorkshops.Select(row => row[BuildInfoSimple.Id]);

    private void InitMachines()
    {
        const string Panel = Keys.BuildSelectHandle;
        Page.OnClick(Panel, (int index) => ToggleMachine(MachineAt(index)));
        Page.Receive(CoreSystemMessage.SelectMachineBuild, (string id) => OnMachineTapped(id));
        Page.OnEvent(Panel, UIEvent.All, ChooseAllMachines);
        Page.OnEvent(Panel, UIEvent.Start, SendMachines);
        Page.OnEvent(Panel, UIEvent.Ready, SetMachineTarget);
        Page.OnEvent(Panel, UIEvent.Cancel, CloseMachines);
        Page.OnEvent(Panel, UIEvent.Close, CloseMachines);
        // Prev and Next do the same to a workshop that already has a rule. They differ in the rule
        // given to one that has none.
        Page.OnEvent(Panel, UIEvent.Prev, (int index) => CycleRule(MachineAt(index), MachineAutoType.RandomEnemy));
        Page.OnEvent(Panel, UIEvent.Next, (int index) => CycleRule(MachineAt(index), MachineAutoType.NearestEnemy));
        // With an index, Cancel clears the target of that row; without one, it closes the panel.
        Page.OnEvent(Panel, UIEvent.Cancel, (int index) => ClearMachineTarget(MachineAt(index)));
        Page.OnEvent(Panel, UIEvent.End, (int index) => RefreshMachine(index));

        const string Map = Keys.MachineSelectHandle;
        Page.OnEvent(Map, UIEvent.Open, () => Page.Trigger(CoreSystemEvent.OpenSelectMachineBuild));
        Page.OnEvent(Map, UIEvent.Start, SetMachineTarget);
        Page.OnEvent(Map, UIEvent.Close, CloseMachines);
    }

    private Json MachineAt(int index) => state[Keys.BuildSelectList][index];

    /// <summary>
    /// Remembers the target even when the panel then stays closed.
    /// </summary>
    private void OpenMachines(string command, object? target)
    {
        var type = command switch
        {
            SelfInfo.Siege => OnRoads,
            SelfInfo.Aerial => OnWater,
            SelfInfo.Blockade => InTheAir,
            _ => 0,
        };
        param = target;
        // The next lines read BuildSelectList straight away, so they count on the callback having
        // run when this call returns.
        PlayerRequest.GetBuildListByType(type, target, workshops => state[Keys.BuildSelectList] = workshops);
        var refusals = state[Keys.BuildSelectList].Select(row => row[BuildInfoSimple.Tip].Text).ToList();
        // The panel stays closed when every workshop has a reason against it: tips "a" and "b"
        // warn with "a", while "" and "b" open it. The count is checked because TrueForAll is true
        // of an empty list, which has no first tip to show.
        if (refusals.Count > 0 && refusals.TrueForAll(refusal => refusal != ""))
        {
            Toast.Warn(refusals[0]);
            return;
        }
        state[Keys.BuildSelectAny] = false;
        Set(Keys.BuildSelectShow, true);
        // The same event goes out three times with different content: nothing, then the target,
        // then the ids of the workshops.
        Page.Trigger(CoreSystemEvent.OpenSelectMachineBuild);
        Page.Trigger(CoreSystemEvent.OpenSelectMachineBuild, target);
        var ids = Json.List(state[Keys.BuildSelectList].Select(row => row[BuildInfoSimple.Id]));
        Page.Trigger(CoreSystemEvent.OpenSelectMachineBuild, ids);
        // CloseMachines triggers the matching OpenDrag, so every way out of the panel has to pass
        // through it.
        Page.Trigger(CoreSystemEvent.CloseDrag);
        // With one workshop there is nothing to choose.
        if (ids.Count == 1)
            ChooseAllMachines();
    }

    private void CloseMachines()
    {
        Set(Keys.BuildSelectShow, false);
        Page.Trigger(CoreSystemEvent.CloseSelectMachineBuild);
        Page.Trigger(CoreSystemEvent.HideCustomNode);
        Page.Trigger(CoreSystemEvent.OpenDrag);
    }

    private void OnMachineTapped(string id)
    {
        // The map sends a building's id and not a row index, so the row is searched for. A
        // building outside the list gets a warning.
        if (state[Keys.BuildSelectList].FirstOrDefault(row => row[BuildInfoSimple.Id].Text == id) is { } workshop)
            ToggleMachine(workshop);
        else
            Toast.Warn("请选择指定建筑!");
    }

    private void ToggleMachine(Json workshop)
    {
        // A row with a tip cannot be chosen; the tip is the reason shown to the player.
        if (workshop[BuildInfoSimple.Tip].Text is { Length: > 0 } refusal)
        {
            Toast.Warn(refusal);
            return;
        }
        workshop[BuildInfoSimple.Select] = !workshop[BuildInfoSimple.Select].Flag;
        ShowChosenMachines();
    }

    private void ChooseAllMachines()
    {
        // Goes by the Ok flag and only adds: rows that are already chosen stay chosen.
        foreach (var workshop in state[Keys.BuildSelectList].Where(row => row[BuildInfoSimple.Ok].Flag))
            workshop[BuildInfoSimple.Select] = true;
        ShowChosenMachines();
    }

    private void ShowChosenMachines()
    {
        Page.Trigger(CoreSystemEvent.ShowCustomNode, Json.List(ChosenMachines));
        Set(Keys.BuildSelectAny, ChosenMachines.Any());
    }

    private void SendMachines()
    {
        CloseMachines();
        // A workshop counts as unfinished while its End lies after the game time. At game time
        // 100, Ends of 90 and 130 bring no warning, since one is finished.
        var builtAt = ChosenWorkshops.Select(row => row[BuildInfoSimple.Extend][MachineInfo.End].Int);
        if (builtAt.All(time => time > Game.Global.gameTime))
            Toast.Warn("HUD_NOT_BUILT");
        PlayerRequest.MoveMachine(Cells(ChosenMachines), param, Ignore);
    }

    private void SetMachineTarget()
    {
        CloseMachines();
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
        // The row changes on success alone, so a failed request leaves the old rule on display.
        PlayerRequest.SetMachineAutoType(cell, rule, OnSuccess(() => ShowRule(workshop, rule)));
    }

    /// <summary>
    /// On success the row shows NearestEnemy without a request for that rule.
    /// </summary>
    private void ClearMachineTarget(Json workshop) =>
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

    private void RefreshMachine(int index)
    {
        state[Keys.BuildSelectList][index] = Define.Refresh(BuildInfoSimple.fields, MachineAt(index));
        Page.RefreshUI();
    }
}
