namespace Game;

using Core;
using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>
/// The command dispatcher. Every peer applies the same commands in the same order. Arguments are untrusted: each must
/// have the type that <see cref="Apply"/> reads, or the command fails. The match core has already checked that
/// the sender controls the side; permissions are in GameCommands.Rights.cs.
/// </summary>
public sealed partial class GameCommands(GameLogicModule rules)
{
    /// <summary>The answer to a command that threw begins with this; the command's code follows.</summary>
    public const string Failed = "执行错误";

    /// <summary>How often a drawn way may come back to where it has been.</summary>
    private const int MostDetours = 100;

    /// <summary>The kinds of failures that this match has logged.</summary>
    private readonly HashSet<(GameAction, Type)> _loggedFailures = [];

    /// <summary>
    /// Returns the error text for the player, or an empty string on success. Never throws. A failed command is not
    /// rolled back, and fails the same way on every peer.
    /// </summary>
    public string Handle(PlayerAction action)
    {
        if (LogTools.debug && LogTools.settings.action)
        {
            LogTools.Action(
                "[GameAction] player={0} action={1} data=[{2}]",
                [action.id, action.action, action.data is null ? "null" : string.Join(',', action.data)]
            );
        }

        try
        {
            var player = rules.GetPlayer(action.id);
            var data = Array.ConvertAll(action.data ?? [], PlayerAction.Widen);
            // Who has fallen gives no more orders.
            if (player is { live: false } || IsForbidden(rules.Map?.MapConfig, action.action))
                return Refused;
            var isFromHuman = action.clientId.Length > 0;
            if (isFromHuman && player is not null && !IsPermitted(player, action.action, data))
                return Refused;
            return Apply(action, player, data);
        }
        catch (Exception e)
        {
            // Every peer plays the command, so one player's nonsense could fill all their logs.
            if (_loggedFailures.Add((action.action, e.GetType())))
                PlatformLog.Error(e, $"HandleGameAction: {action.action}");
            return $"{Failed}：操作码:{(byte)action.action}";
        }
    }

    private string Apply(PlayerAction action, GamePlayer? player, object?[] data)
    {
        switch (action.action)
        {
            case GameAction.SelectCard:
                return SelectCardAction(Side(), Number(0));
            case GameAction.LevelUpShop:
                return LevelUpShopAction(Side());
            case GameAction.PayRefreshShop:
                return PayRefreshShopAction(Side());
            case GameAction.PayRefreshCard:
                return PayRefreshCardAction(Side());
            case GameAction.DrawCard:
                return DrawCardAction(player);
            case GameAction.UseCard:
                return UseCardAction(player, Number(0), DataType(1), data[2]);

            case GameAction.BuyItem:
                return BuyItemAction(Side(), Number(0));
            case GameAction.SellItem:
                return SellItemAction(Side(), Number(0));
            case GameAction.BuyItemToBuild:
                return BuyItemToBuildAction(Side(), Number(0), Building(1));
            case GameAction.LevelUpItemByBuild:
                return LevelUpItemByBuildAction(Side(), Building(0));
            case GameAction.LevelUpItemByList:
                return LevelUpItemByListAction(Side(), Number(0));
            case GameAction.UseItem:
                return UseItemAction(player, Number(0), DataType(1), data[2]);
            case GameAction.RemoveItem:
                return RemoveItemAction(Side(), Building(0));
            case GameAction.SwitchItem:
                return SwitchItemAction(Side(), Number(0), Building(1));

            case GameAction.Repair:
                return RepairAction(Side(), Building(0));
            case GameAction.ChangeBuild:
                return ChangeBuildAction(Side(), Building(0), Text(1));
            case GameAction.PowerBuild:
                return PowerBuildAction(Side(), Building(0));
            case GameAction.LevelUpBuild:
                return LevelUpBuildAction(Side(), Building(0));
            case GameAction.AutoUpgradeBuilds:
                return rules.AutoUpgradeBuildsAction(Side().id);

            case GameAction.Move:
                MoreMoveAction(Side(), [Building(0)], Building(1), Share(2));
                break;
            case GameAction.MoreMove:
                MoreMoveAction(Side(), Buildings(0), Building(1), Share(2));
                break;
            case GameAction.MoveByPath:
                MoreMoveByPathAction(Side(), [Building(0)], Building(1), Share(2), Path(3));
                break;
            case GameAction.MoreMoveByPath:
                MoreMoveByPathAction(Side(), Buildings(0), Building(1), Share(2), Path(3));
                break;
            case GameAction.AllMove:
                return AllMoveAction(Side(), Building(0), Share(1));
            case GameAction.AttackTarget:
                AttackTargetAction(Side(), Building(0), Share(1));
                break;

            case GameAction.AutoMove:
                AutoMoreMoveAction(Side(), [Building(0)], Building(1), Text(2), Number(3));
                break;
            case GameAction.AutoMoreMove:
                AutoMoreMoveAction(Side(), Buildings(0), Building(1), Text(2), Number(3));
                break;
            case GameAction.AutoMoveByPath:
                AutoMoreMoveByPathAction(Side(), [Building(0)], Building(1), Text(2), Number(3), Path(4));
                break;
            case GameAction.AutoMoreMoveByPath:
                AutoMoreMoveByPathAction(Side(), Buildings(0), Building(1), Text(2), Number(3), Path(4));
                break;
            case GameAction.SetAuto:
                SetAutoAction(Side(), Building(0), Text(1), Number(2));
                break;
            case GameAction.CancelAuto:
                CancelAutoAction(Side(), Building(0));
                break;

            case GameAction.UnitMove:
                return UnitMoveAction(Side(), Text(0), Building(1));
            case GameAction.UnitRevive:
                return UnitReviveAction(Side(), Text(0));
            case GameAction.UnitRetreat:
                return UnitRetreatAction(Side(), Text(0));
            case GameAction.UnitRecruit:
                return UnitRecruitAction(Side(), Number(0));

            case GameAction.MoveMachine:
                MoveMachinesAction(Side(), [Building(0)], Building(1));
                break;
            case GameAction.MoveMachines:
                MoveMachinesAction(Side(), Buildings(0), Building(1));
                break;
            case GameAction.SetMachineTarget:
                SetMachinesTargetAction(Side(), [Building(0)], rules.FindBuild(data[1]));
                break;
            case GameAction.SetMachinesTarget:
                SetMachinesTargetAction(Side(), Buildings(0), rules.FindBuild(data[1]));
                break;
            case GameAction.CancelMachineTarget:
                CancelMachineTargetAction(Side(), Building(0));
                break;
            case GameAction.SetMachineAutoType:
                SetMachineAutoTypeAction(Side(), Building(0), TableValue.Int(data[1]));
                break;

            case GameAction.UseSkill:
                return UseSkillAction(Side(), Number(0), DataType(1), data[2]);
            case GameAction.GiveUp:
                GiveUpAction(Side(), hasLeft: data.Length > 0);
                break;
        }
        return "";

        GamePlayer Side() => player ?? throw new ArgumentException($"there is no side {action.id}");
        int Number(int at) => (int)data[at]!;
        byte DataType(int at) => checked((byte)(int)data[at]!);
        float Share(int at) => (float)data[at]!;
        string Text(int at) => (string?)data[at] ?? throw Missing(at);
        GameBuild Building(int at) => rules.FindBuild(data[at]) ?? throw Missing(at);
        // Each once: a player who names one a thousand times would keep the whole match waiting.
        GameBuild[] Buildings(int at) =>
            [.. ((object?[])data[at]!).Select(id => rules.FindBuild(id) ?? throw Missing(at)).Distinct()];
        Vector2Int[] Path(int at) => Cells(data[at]);
        static ArgumentException Missing(int at) => new($"argument {at} names nothing");
    }

    /// <summary>
    /// Many searches walk along the ways of all troops. A changed client that sent everybody to and fro two thousand times
    /// would slow the match down for all players.
    /// </summary>
    private Vector2Int[] Cells(object? path)
    {
        var cells = (object?[])path!;
        if (cells.Length > rules.Roads.NodeCount + MostDetours)
            throw new ArgumentException($"nobody draws a way of {cells.Length} roads");
        return Array.ConvertAll(cells, cell => SerializeByte.Byte2Vector((byte[])cell!));
    }

    private const string Refused = "操作被拒绝";
    private const string NoPlayer = "玩家不存在";
    private const string NoGold = "金币不足";
    private const string NoTroops = "兵力不足";
    private const string InvalidOperation = "操作异常";
    private const string InvalidData = "数据异常";
    private const string InvalidStatus = "状态异常";

    private static bool Owns(GamePlayer player, GameBuild build) => build.Account == player.account;
}
