namespace Game;

using Core.Basics;
using Core.Defines;
using Game.Basics;

/// <summary>
/// Removes objects from the world. They leave their cell and their side at once, but stay in the lists until the end of
/// the step, so that running passes are not disturbed.
/// </summary>
public partial class GameLogicModule
{
    private readonly List<GameBuild> bcList = [];
    private readonly List<GameUnit> ucList = [];
    private readonly List<GameArea> acList = [];
    private readonly List<GameItem> icList = [];

    public void DestroyBuild(Build build)
    {
        var destroyed = (GameBuild)build;
        SetBuildCells(destroyed, null);
        RemoveBuild(destroyed.GetAccountId(), destroyed);
        bcList.Add(destroyed);
        ReportToView(static (view, build) => view.DestroyBuild(build), build);
    }

    /// <summary>Removes a unit and gives its score to the killer's side.</summary>
    public void DestroyUnit(Unit unit)
    {
        // Several hits in one frame may kill the same unit.
        if (unit is not GameUnit { live: true } destroyed)
            return;
        if (destroyed.killerAccountId > 0 && destroyed.score > 0 && destroyed.BattleProp.Health < 1)
        {
            AddScore(destroyed.killerAccountId, destroyed.score, destroyed.GetPosition());
            destroyed.score = 0;
        }
        destroyed.MoveProp.Moving = false;
        // A hero that dies while paused must not resume that march after its revival.
        destroyed.MoveProp.stopTime = 0;
        destroyed.live = false;
        LeaveUnit(destroyed.GetPosition(), destroyed);
        if (destroyed.UnitCategory is Machine or Hero)
        {
            var report = Changed(DefineType.Status, destroyed.status);
            destroyed.status = GameUnitStatus.Die;
            UpdateUnit(destroyed, report);
        }
        RemoveUnit(destroyed.GetAccountId(), destroyed);
        ucList.Add(destroyed);
        ReportToView(static (view, unit) => view.DestroyUnit(unit), unit);
    }

    public void DestroyItem(Item item)
    {
        icList.Add((GameItem)item);
        if (Get(item.GetPosition()) is { } cell && cell.item == item)
            cell.item = null;
        ReportToView(static (view, item) => view.DestroyItem(item), item);
    }

    public void DestroyArea(Area area)
    {
        var destroyed = (GameArea)area;
        acList.Add(destroyed);
        LeaveArea(destroyed.GetPosition(), destroyed);
        ReportToView(static (view, area) => view.DestroyArea(area), area);
    }

    public void DestroyNode(Node node) => ReportToView(static (view, node) => view.DestroyNode(node), node);

    /// <summary>
    /// Takes a building from a side, which gets the badge back. A side without its base or any building is eliminated, and so are
    /// all for whom this was their great base.
    /// </summary>
    /// <param name="taker">the side that has taken it, if that is not the one whose it is now</param>
    public void RemoveBuild(int id, GameBuild b, GamePlayer? taker = null)
    {
        if (b.GetAccountId() != id)
            taker ??= GetPlayer(b.Account);
        if (b.AbilityProp.Attr is { AloneOne: true, BindGroup: true })
        {
            for (var i = 0; i < pList.Count; i++)
            {
                var side = pList[i];
                var wasItsBase = b.FixGroup > 0 ? side.GetGroup() == b.FixGroup : side.id == b.FixIdentity;
                if (!wasItsBase || !side.live)
                    continue;
                side.hasLostGreatBase = true;
                Beat(side, taker);
            }
        }

        if (GetPlayer(id) is not { } player)
            return;
        if (player.baseBuild == b)
            Beat(player, taker);
        player.RemoveBuild(b);
        GiveBackBadge(b, player);
        _aiModule?.CancelBuild(id, b);
        if (player.buildList.Count == 0)
            Beat(player, taker);
        player.account.buildNum = player.buildList.Count;
    }

    public void RemoveUnit(int id, GameUnit u)
    {
        u.live = false;
        if (boss && u.AbilityProp.Attr.Boss)
            bossNumber--;
        GetPlayer(id)?.RemoveUnit(u);
    }

    /// <summary>
    /// Puts a building's badge into a free slot of the side. The caller clears the building's <c>toolId</c>.
    /// </summary>
    public string RemoveItem(GamePlayer? p, GameBuild b)
    {
        if (p is null)
            return "账号数据异常";
        if (b.toolId == 0)
            return "数据异常";
        var free = p.account.installList.IndexOf(0);
        if (free < 0)
            return "徽章栏已满";
        p.account.installList[free] = b.toolId;
        p.account.itemMap.Remove(b.IdProp.Id);
        return "";
    }

    /// <summary>Removes the destroyed objects from the lists at the end of the step.</summary>
    private void ClearDestroy()
    {
        RemoveDestroyed(iList, icList);
        RemoveDestroyed(aList, acList);
        RemoveDestroyed(uList, ucList);
        RemoveDestroyed(bList, bcList);
    }

    private static void RemoveDestroyed<T>(List<T> world, List<T> destroyed)
        where T : class
    {
        if (destroyed.Count == 0)
            return;
        // Only the first occurrence is removed: a hero revived in the same step is in the list twice.
        var leaving = new HashSet<T>(destroyed);
        world.RemoveAll(leaving.Remove);
        destroyed.Clear();
    }

    private void ClearRemovalQueues()
    {
        icList.Clear();
        acList.Clear();
        ucList.Clear();
        bcList.Clear();
    }
}
