namespace Game;

/// <summary>Everything that a side can ask the match to do.</summary>
public enum GameAction : byte
{
    SelectCard, LevelUpShop, PayRefreshShop, PayRefreshCard, BuyItem, SellItem, BuyItemToBuild, LevelUpItemByBuild,
    LevelUpItemByList, UseItem, RemoveItem, SwitchItem,
    Move, MoveByPath, MoreMove, MoreMoveByPath, AutoMove, AutoMoveByPath, AutoMoreMove, AutoMoreMoveByPath, CancelAuto, SetAuto,
    Repair, AllMove, ChangeBuild, PowerBuild, UseSkill, AttackTarget, GiveUp,
    UnitMove, UnitRevive, UnitRetreat, UnitRecruit,
    MoveMachine, MoveMachines, SetMachinesTarget, SetMachineTarget, CancelMachineTarget, SetMachineAutoType,
    LevelUpBuild, AutoUpgradeBuilds, DrawCard, UseCard,
}
