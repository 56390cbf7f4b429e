namespace Game;

using Core;
using Core.Defines;
using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>Automatic sending: the players' standing orders and the map's dispatches.</summary>
public partial class GameLogicModule
{
    private const int OrderInterval = 15000;
    private const int WholeCapacity = 1000;

    public void CheckBuildAuto(GameBuild b)
    {
        // By index: a departing unit may trigger an event that changes the building's owner and clears its orders.
        for (var i = 0; i < b.autoMaps.Count; i++)
        {
            var (id, order) = b.autoMaps.GetAt(i);
            if (order.autoTarget is { } target && GetPlayer(id) is { } player)
                FollowOrder(b, player.account, order, target);
        }
        Dispatch(b);
        LaunchMachine(b);
    }

    private void FollowOrder(GameBuild b, GameAccount account, GameBuild.AutoSetting order, GameBuild target)
    {
        if (!b.IsSelf(account) && b.BattleProp.GroupHealth.Length == 0 || HasFullRoads(account))
            return;
        // Men who are turned away come home, and would set out again for ever.
        if (target.IsPartner(account) && TroopsOf(account, target) >= CapacityFor(account, target))
            return;
        var held = TroopsOf(account, b);
        var capacity = CapacityFor(account, b);
        switch (order.autoType)
        {
            case AutoMoveType.Timer when IsDue(order):
                Send(FixedMath.Multiply(held, order.autoValue / 100f));
                order.lastAutoTime = GameTime;
                break;
            case AutoMoveType.Number:
                var number = order.autoValue == WholeCapacity ? capacity : order.autoValue;
                if (held >= number)
                    Send(number);
                break;
            // In batches: troops of two and three would fill the roads, and lose every fight. A full building produces nothing.
            case AutoMoveType.Retain when held > order.autoValue && (IsDue(order) || held >= capacity):
                Send(held - order.autoValue);
                order.lastAutoTime = GameTime;
                break;
        }

        void Send(int number) => GoToMove(account, b, target, number, order.autoPath);
    }

    private bool IsDue(GameBuild.AutoSetting order) =>
        order.lastAutoTime == 0 || GameTime - order.lastAutoTime >= OrderInterval;

    /// <summary>Spawns troops in waves along the map's fixed routes, or against a chosen enemy.</summary>
    private void Dispatch(GameBuild b)
    {
        var attr = b.AbilityProp.Attr;
        if (attr.DispatchSpeed < 1 || GameTime - b.LastDispatchTime < attr.DispatchSpeed)
            return;
        if (b.allPositions.Count > 0)
        {
            foreach (var route in b.allPositions)
            {
                try
                {
                    GoTo(b, route, WaveOf(b));
                }
                catch (Exception e)
                {
                    PlatformLog.Error(e, "Dispatch Error");
                }
            }
            b.number++;
            b.LastDispatchTime = DateTools.FixLastTime(b.LastDispatchTime, GameTime, attr.DispatchSpeed, FrameTime);
        }
        else if (FindDispatchTarget(b) is { } target)
        {
            b.dispathTarget = null;
            b.LastDispatchTime = GameTime;
            GoTo(b, target, attr.DispatchValue);
        }
        else
        {
            return;
        }

        UpdateBuild(b, Changed(DefineType.DispatchTarget, null));
    }

    internal static int WaveOf(GameBuild b) =>
        b.AbilityProp.Attr.DispatchValue + b.AbilityProp.Attr.AddValue * b.number;

    public GameBuild? FindDispatchTarget(GameBuild b) =>
        b.ActionType switch
        {
            MapAction.AttackNeighbours => FindEnemy(b),
            MapAction.AttackAnybody when b.Account is { } owner => FindEnemyBuild(owner),
            MapAction.AttackAnybody => b.Builds is [{ Account: not null } only] ? only : null,
            _ => null,
        };

    public void GoTo(GameBuild a, GameBuild b, int number)
    {
        if (a != b)
            GoTo(a, _roadModule.FindPath(a.GetPosition(), b.GetPosition()), number);
    }

    /// <summary>Spawns a troop group of the building's character. The garrison is not reduced.</summary>
    public void GoTo(GameBuild a, Vector2Int[] plan, int number)
    {
        if (number < 1 || !CanMarch(plan, TroopRoads) || !TakeWave())
            return;
        var unit = MakeUnit(a.Account as GameAccount, a.GetPosition(), a.characterId, a.ParentLevel, 1, number);
        if (unit is null)
            return;

        unit.BuildInstance = a;
        StartMarch(unit, a, plan);
    }
}
