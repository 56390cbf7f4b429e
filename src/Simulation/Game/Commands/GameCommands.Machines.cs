namespace Game;

using Game.Basics;

/// <summary>Commands that launch machines and set the targets of automatic launches.</summary>
public sealed partial class GameCommands
{
    private void MoveMachinesAction(GamePlayer player, GameBuild[] machines, GameBuild to)
    {
        foreach (var machine in machines)
            rules.MoveMachine(player, machine, to);
    }

    private void SetMachinesTargetAction(GamePlayer player, GameBuild[] machines, GameBuild? target)
    {
        foreach (var machine in machines)
            SetMachineTargeting(player, machine, target, GameBuild.MachineAutoType.Deploy);
    }

    private void CancelMachineTargetAction(GamePlayer player, GameBuild machine) =>
        SetMachineTargeting(player, machine, null, GameBuild.MachineAutoType.NearestEnemy);

    private void SetMachineAutoTypeAction(GamePlayer player, GameBuild machine, int autoType) =>
        SetMachineTargeting(player, machine, null, (GameBuild.MachineAutoType)autoType);

    private void SetMachineTargeting(
        GamePlayer player,
        GameBuild machine,
        GameBuild? target,
        GameBuild.MachineAutoType choice
    )
    {
        if (Owns(player, machine))
            rules.SetMachineTargeting(machine, target, choice);
    }
}
