namespace Game;

using Core.Basics;
using Core.Defines;
using Game.Basics;

/// <summary>
/// Things leave the map. They are off their cell and away from their side at once, but stay in the lists until the end
/// of the step, so that the passes over them are not disturbed.
/// </summary>
public partial class GameLogicModule
{
    private readonly List<GameBuild> bcList = [];
    private readonly List<GameUnit> ucList = [];
    private readonly List<GameArea> acList = [];
    private readonly List<GameItem> icList = [];

    public void DestroyBuild(Build build)
    {
        var gone = (GameBuild)build;
        Claim(gone, null);
        RemoveBuild(gone.GetAccountId(), gone);
        bcList.Add(gone);
        Tell(static (view, build) => view.DestroyBuild(build), build);
    }

    /// <summary>Its killer's side gets what it was worth.</summary>
    public void DestroyUnit(Unit unit)
    {
        // Several blows of one frame may kill the same unit, but it dies once.
        if (unit is not GameUnit { live: true } gone)
            return;
        if (gone.killerAccountId > 0 && gone.score > 0 && gone.BattleProp.Health < 1)
        {
            AddScore(gone.killerAccountId, gone.score, gone.GetPosition());
            gone.score = 0;
        }
        gone.MoveProp.Moving = false;
        // A hero who falls during a halt must not take up that march in his next life.
        gone.MoveProp.stopTime = 0;
        gone.live = false;
        LeaveUnit(gone.GetPosition(), gone);
        if (gone.UnitCategory is Machine or Hero)
        {
            var report = Changed(DefineType.Status, gone.status);
            gone.status = GameUnitStatus.Die;
            UpdateUnit(gone, report);
        }
        RemoveUnit(gone.GetAccountId(), gone);
        ucList.Add(gone);
        Tell(static (view, unit) => view.DestroyUnit(unit), unit);
    }

    public void DestroyItem(Item item)
    {
        icList.Add((GameItem)item);
        if (Get(item.GetPosition()) is { } cell && cell.item == item)
            cell.item = null;
        Tell(static (view, item) => view.DestroyItem(item), item);
    }

    public void DestroyArea(Area area)
    {
        var gone = (GameArea)area;
        acList.Add(gone);
        LeaveArea(gone.GetPosition(), gone);
        Tell(static (view, area) => view.DestroyArea(area), area);
    }

    public void DestroyNode(Node node) => Tell(static (view, node) => view.DestroyNode(node), node);

    /// <summary>
    /// A side loses a building and keeps its badge. Without its base or without any building it is out.
    /// </summary>
    public void RemoveBuild(int id, GameBuild b)
    {
        if (b.AbilityProp.Attr is { AloneOne: true, BindGroup: true })
        {
            for (var i = 0; i < pList.Count; i++)
            {
                if (pList[i].GetGroup() == b.FixGroup)
                    StopPlayer(pList[i]);
            }
        }

        if (GetPlayer(id) is not { } player)
            return;
        if (player.baseBuild == b)
        {
            StopPlayer(player);
        }
        else
        {
            player.RemoveBuild(b);
            GiveBackBadge(b, player);
            _aiModule?.CancelBuild(id, b);
            if (player.buildList.Count == 0)
                StopPlayer(player);
        }
        player.account.buildNum = player.buildList.Count;
    }

    public void RemoveUnit(int id, GameUnit u)
    {
        u.live = false;
        if (boss && u.AbilityProp.Attr.Boss)
            bossNumber--;
        GetPlayer(id)?.RemoveUnit(u);
    }

    /// <summary>The badge in a building goes back to its side; the caller takes it off the building.</summary>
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

    /// <summary>The end of the step: what has left the map leaves the lists.</summary>
    private void ClearDestroy()
    {
        Forget(iList, icList);
        Forget(aList, acList);
        Forget(uList, ucList);
        Forget(bList, bcList);
    }

    private static void Forget<T>(List<T> world, List<T> gone)
        where T : class
    {
        if (gone.Count == 0)
            return;
        // Each goes once: a hero that was revived in the same step stands in the list a second time.
        var leaving = new HashSet<T>(gone);
        world.RemoveAll(leaving.Remove);
        gone.Clear();
    }

    private void ForgetTheGone()
    {
        icList.Clear();
        acList.Clear();
        ucList.Clear();
        bcList.Clear();
    }
}
