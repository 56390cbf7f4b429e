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

    /// <summary>
    /// While the buildings are stepped, each side's troops on their way to each of them: those whom the first order has found, and who
    /// has set out since. Every building may have an order, and each would else look along the ways of hundreds of groups again.
    /// </summary>
    private readonly Dictionary<int, OrderedDictionary<GameBuild, int>> _incoming = [];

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
        var owns = b.GetAccountId() == account.GetAccountId();
        if (!owns && b.BattleProp.GroupHealth.Length == 0 || HasFullRoads(account) || HasNoRoom(b, target, account))
            return;
        var held = owns ? b.BattleProp.Health : ShareOf(b, account.GetAccountId());
        switch (order.autoType)
        {
            case AutoMoveType.Timer when IsDue(order):
                Send(FixedMath.Multiply(held, order.autoValue / 100f));
                order.lastAutoTime = GameTime;
                break;
            case AutoMoveType.Number:
                var number = order.autoValue;
                if (number == WholeCapacity)
                    number = owns ? GetAllHealth(b) : GetAllGroupHealth(b);
                if (held >= number)
                    Send(number);
                break;
            // In batches: troops of two and three would fill the roads, and lose every fight. A full building produces nothing.
            case AutoMoveType.Retain when held > order.autoValue && (IsDue(order) || IsFull(b, account)):
                Send(held - order.autoValue);
                order.lastAutoTime = GameTime;
                break;
        }

        void Send(int number) =>
            GoToMove(account, b, target, Math.Min(number, MostToSend(target, account)), order.autoPath);
    }

    /// <summary>As many as find room beside those who are on their way there. A building that passes troops on takes any number.</summary>
    private int MostToSend(GameBuild target, GameAccount account)
    {
        var side = account.GetAccountId();
        if (target.autoMaps.GetValueOrDefault(side)?.autoTarget is not null)
            return int.MaxValue;
        if (!_incoming.TryGetValue(side, out var incoming))
            _incoming[side] = incoming = TroopQueries.IncomingTroops(this, unit => unit.IsSelf(account));
        return RoomIn(target, account) - incoming.GetValueOrDefault(target);
    }

    private bool IsDue(GameBuild.AutoSetting order) =>
        order.lastAutoTime == 0 || GameTime - order.lastAutoTime >= OrderInterval;

    /// <summary>
    /// Troops for a full building would march to and fro for ever. One that passes them on by an order of its own is
    /// full when the last of such a chain is.
    /// </summary>
    private bool HasNoRoom(GameBuild from, GameBuild target, GameAccount account)
    {
        var last = target;
        // Orders may form a ring. Whoever sends troops has room for those that come back.
        for (var passed = 0; last != from && IsFull(last, account); passed++)
        {
            var order = last.autoMaps.GetValueOrDefault(account.GetAccountId());
            if (order?.autoTarget is not { } next || passed == bList.Count)
                return true;
            last = next;
        }
        return false;
    }

    private bool IsFull(GameBuild build, GameAccount account) => RoomIn(build, account) <= 0;

    /// <summary>How many more of a side's troops a friendly building holds. Attacks are not limited.</summary>
    private int RoomIn(GameBuild build, GameAccount account)
    {
        if (build.GetAccountId() == account.GetAccountId())
            return GetAllHealth(build) - build.BattleProp.Health;
        return build.IsPartner(account)
            ? GetAllGroupHealth(build) - ShareOf(build, account.GetAccountId())
            : int.MaxValue;
    }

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
            GoTo(b, target, attr.DispatchValue + BonusOf(b));
        }
        else
        {
            return;
        }

        UpdateBuild(b, Changed(DefineType.DispatchTarget, null));
    }

    private static int WaveOf(GameBuild b) =>
        b.AbilityProp.Attr.DispatchValue + b.AbilityProp.Attr.AddValue * b.number + BonusOf(b);

    /// <summary>What a computer's building produces more: rebels' camps are mostly full, so each wave takes it along.</summary>
    private static int BonusOf(GameBuild b) => (b.Account as GameAccount)?.Difficulty ?? 0;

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
