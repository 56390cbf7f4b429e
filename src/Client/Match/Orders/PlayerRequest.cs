namespace project.game.request;

using Game;
using Game.Basics;
using Game.Spaces;
using Hexmarch;
using Kiv;
using project.game.component;
using project.game.define;

/// <summary>
/// The local player's commands in a live match, for the battle screens. The answer comes on the main thread once the
/// command has been played in a frame, or at once when there is no live match. A building or cell is passed on as it is
/// given.
/// </summary>
public sealed partial class PlayerRequest : RequestDefine
{
    public static readonly PlayerRequest Instance = new();

    private static PlayerService Service => PlayerService.single;

    /// <summary>Sends this share of the troops as the player has ordered on the map.</summary>
    public static void March(MarchOrder order, float share, Action<bool> callback)
    {
        var (from, to, path) = Cells(order);
        if (order.IsGroup && path.Length > 0)
            MoreMoveByPath(from, to, share, path, callback);
        else if (order.IsGroup)
            MoreMove(from, to, share, callback);
        else if (path.Length > 0)
            MoveByPath(from[0], to, share, path, callback);
        else
            Move(from[0], to, share, callback);
    }

    /// <summary>The buildings keep sending troops as the player has ordered on the map.</summary>
    public static void AutoMarch(MarchOrder order, StandingOrder standing, Action<bool> callback)
    {
        var (from, to, path) = Cells(order);
        var (mode, value) = standing;
        if (order.IsGroup && path.Length > 0)
            AutoMoreMoveByPath(from, to, mode, value, path, callback);
        else if (order.IsGroup)
            AutoMoreMove(from, to, mode, value, callback);
        else if (path.Length > 0)
            AutoMoveByPath(from[0], to, mode, value, path, callback);
        else
            AutoMove(from[0], to, mode, value, callback);
    }

    private static (object?[] From, object? To, object?[] Path) Cells(MarchOrder order) =>
        (Cells(order.From), MathTools.ToVector2Byte(order.To), Cells(order.Path));

    private static object?[] Cells(Vector2Int[] cells) => [.. cells.Select(MathTools.ToVector2Byte)];

    // Troops. The ratio is the share of a building's troops to send.
    public static void Move(object? a, object? b, float ratio, Action<bool> callback) =>
        Order(GameAction.Move, [a, b, ratio], callback);

    public static void MoveByPath(object? a, object? b, float ratio, object?[]? pList, Action<bool> callback) =>
        OrderAlong(pList, GameAction.MoveByPath, [a, b, ratio], callback);

    public static void MoreMove(object?[] aList, object? b, float ratio, Action<bool> callback) =>
        Order(GameAction.MoreMove, [aList, b, ratio], callback);

    public static void MoreMoveByPath(
        object?[] aList,
        object? b,
        float ratio,
        object?[]? pList,
        Action<bool> callback
    ) => OrderAlong(pList, GameAction.MoreMoveByPath, [aList, b, ratio], callback);

    public static void AllMove(object? b, Action<bool> callback, float ratio = 1) =>
        Request(GameAction.AllMove, [b, ratio], callback);

    // Standing transfers. Type and value are the HUD's deploy mode and its number.
    public static void AutoMove(object? a, object? b, string type, int value, Action<bool> callback) =>
        Order(GameAction.AutoMove, [a, b, type, value], callback);

    public static void AutoMoveByPath(
        object? a,
        object? b,
        string type,
        int value,
        object?[]? pList,
        Action<bool> callback
    ) => OrderAlong(pList, GameAction.AutoMoveByPath, [a, b, type, value], callback);

    public static void AutoMoreMove(object?[] aList, object? b, string type, int value, Action<bool> callback) =>
        Order(GameAction.AutoMoreMove, [aList, b, type, value], callback);

    public static void AutoMoreMoveByPath(
        object?[] aList,
        object? b,
        string type,
        int value,
        object?[]? pList,
        Action<bool> callback
    ) => OrderAlong(pList, GameAction.AutoMoreMoveByPath, [aList, b, type, value], callback);

    public static void CancelAuto(object? b, Action<bool> callback) => Order(GameAction.CancelAuto, [b], callback);

    public static void SetAuto(object? b, string t, int v, Action<bool> callback) =>
        Order(GameAction.SetAuto, [b, t, v], callback);

    // Buildings.
    public static void Repair(object? b, Action<bool> callback) => Request(GameAction.Repair, [b], callback);

    public static void ChangeBuild(object? key, string type, Action<bool> callback) =>
        Request(GameAction.ChangeBuild, [key, type], callback);

    public static void PowerBuild(object? key, Action<bool> callback) =>
        Request(GameAction.PowerBuild, [key], callback);

    public static void UpdateLevel(object? key, Action<bool> callback) =>
        Request(GameAction.LevelUpBuild, [key], callback);

    public static void AutoUpgradeBuilds(Action<bool> callback) => Request(GameAction.AutoUpgradeBuilds, [], callback);

    // Skills and heroes. The data type says what the target is: a cell, a building or a unit.
    public static void UseSkill(int id, byte dataType, object? param, Action<bool> callback) =>
        Request(GameAction.UseSkill, [id, dataType, param], callback);

    public static void UnitMove(string uId, object? param, Action<bool> callback) =>
        Request(GameAction.UnitMove, [uId, param], callback);

    public static void UnitRevive(string uId, Action<bool> callback) => Request(GameAction.UnitRevive, [uId], callback);

    public static void UnitRetreat(string uId, Action<bool> callback) =>
        Request(GameAction.UnitRetreat, [uId], callback);

    public static void UnitRecruit(int id, Action<bool> callback) => Request(GameAction.UnitRecruit, [id], callback);

    // Siege machines.
    public static void MoveMachine(object?[] aList, object? b, Action<bool> callback) =>
        Order(GameAction.MoveMachines, [aList, b], callback);

    public static void SetMachineTarget(object?[] aList, object? b, Action<bool> callback) =>
        Order(GameAction.SetMachinesTarget, [aList, b], callback);

    public static void CancelMachineTarget(object? a, Action<bool> callback) =>
        Order(GameAction.CancelMachineTarget, [a], callback);

    public static void SetMachineAutoType(object? a, GameBuild.MachineAutoType type, Action<bool> callback) =>
        Order(GameAction.SetMachineAutoType, [a, (int)type], callback);

    // Items. An index is a slot of the hand; an id that is no number names a building.
    public static void BuyItem(int id, Action<bool> callback) => Request(GameAction.BuyItem, [id], callback);

    public static void SellItem(int index, Action<bool> callback) => Request(GameAction.SellItem, [index], callback);

    public static void BuyItemToBuild(int id, object? bid, Action<bool> callback) =>
        Request(GameAction.BuyItemToBuild, [id, bid], callback);

    public static void LevelUpItem(object? id, Action<bool> callback) =>
        Request(GameAction.LevelUpItemByBuild, [id], callback);

    public static void LevelUpItem(int index, Action<bool> callback) =>
        Request(GameAction.LevelUpItemByList, [index], callback);

    public static void UseItem(int index, byte dataType, object? param, Action<bool> callback) =>
        Request(GameAction.UseItem, [index, dataType, param], callback);

    public static void RemoveItem(object? id, Action<bool> callback) => Request(GameAction.RemoveItem, [id], callback);

    public static void SwitchItem(int index, object? id, Action<bool> callback) =>
        Request(GameAction.SwitchItem, [index, id], callback);

    // The shop and the cards of a new level.
    public static void LevelUpShop(Action<Json> callback) =>
        PayForOffer(GameAction.LevelUpShop, () => FreeRefreshShop(callback));

    public static void RefreshShop(Action<Json> callback) =>
        PayForOffer(GameAction.PayRefreshShop, () => FreeRefreshShop(callback));

    public static void SelectCard(int id, Action<bool> callback) => Request(GameAction.SelectCard, [id], callback);

    /// <summary>Pays for other cards than <paramref name="ids"/>.</summary>
    public static void RefreshLevelUpCard(int[] ids, Action<Json> callback) =>
        PayForOffer(
            GameAction.PayRefreshCard,
            () => callback(Define.Parse(RefreshCardInfo.fields, Service.RefreshLevelUpCard(ids)))
        );

    public static void DrawCard(Action<bool> callback) =>
        Service.HandleGameAction(GameAction.DrawCard, [], error => callback(error.Length == 0));

    /// <summary>Plays the card in a slot of the hand; when that worked, a new card takes its place.</summary>
    public static void UseCard(int index, byte dataType, object? param, Action<bool> callback) =>
        Request(GameAction.UseCard, [Service.CardAt(index), dataType, param], callback);

    public static void GiveUp(Action<bool> callback)
    {
        LogTools.Action("PlayerRequest GiveUp");
        Service.HandleGameAction(
            GameAction.GiveUp,
            [],
            error =>
            {
                LogTools.Action("PlayerRequest GiveUp callback, err: {0}", [error]);
                callback(true);
            }
        );
    }

    /// <summary>A command whose refusal the player is told.</summary>
    private static void Request(GameAction action, object?[] arguments, Action<bool> callback) =>
        Service.HandleGameAction(action, arguments, error => callback(Instance.Succeeded(error)));

    /// <summary>
    /// A command given by dragging. The board shows what came of it, so a refusal is silent and answers true.
    /// </summary>
    private static void Order(GameAction action, object?[] arguments, Action<bool> callback) =>
        Service.HandleGameAction(action, arguments, _ => callback(true));

    /// <summary>A path of fewer than two cells sends nothing and never calls back.</summary>
    private static void OrderAlong(object?[]? path, GameAction action, object?[] arguments, Action<bool> callback)
    {
        if (path is { Length: >= 2 })
            Order(action, [.. arguments, path], callback);
    }

    /// <summary>After a refusal the offer on the screen stays, so nobody is called back.</summary>
    private static void PayForOffer(GameAction action, Action showOffer) =>
        Request(
            action,
            [],
            paid =>
            {
                if (paid)
                    showOffer();
            }
        );
}
