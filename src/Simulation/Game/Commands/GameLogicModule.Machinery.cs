/*
 * Sends machines to a building and sets what they aim at. The targeting commands differ only in
 * the target and mode they hand to Aim, which does the writing. None of them reports a refusal to
 * the player.
 */
namespace Game;

using Core.Defines;
using Game.Basics;

/// <summary>Commands that send machines, and that set the targets of those that launch by themselves.</summary>
public partial class GameLogicModule
{
    private void MoveMachinesAction(GamePlayer player, GameBuild[] machines, GameBuild to)
    {
        foreach (var machine in machines)
            MoveMachine(player, machine, to);
    }

    private void SetMachinesTargetAction(GamePlayer player, GameBuild[] machines, GameBuild? target)
    {
        foreach (var machine in machines)
            Aim(player, machine, target, GameBuild.MachineAutoType.Deploy);
    }

    private void CancelMachineTargetAction(GamePlayer player, GameBuild machine) =>
        Aim(player, machine, null, GameBuild.MachineAutoType.NearestEnemy);

    private void SetMachineAutoTypeAction(GamePlayer player, GameBuild machine, int autoType) =>
        Aim(player, machine, null, (GameBuild.MachineAutoType)autoType);

    /// <summary>
    /// Skips a machine that the player does not own, so the others in a list are still set.
    /// </summary>
    private void Aim(GamePlayer player, GameBuild machine, GameBuild? target, GameBuild.MachineAutoType choice)
    {
        if (!Owns(player, machine))
            return;
        // The report must take the old target and mode before they are overwritten; UpdateBuild
        // then gets it with the machine already changed.
        var report = Changed(DefineType.MachineTarget, machine.machineTarget);
        report.AddField(DefineType.MachineAutoType, machine.machineAutoType);
        machine.machineTarget = target;
        machine.machineAutoType = choice;
        UpdateBuild(machine, report);
    }
}
