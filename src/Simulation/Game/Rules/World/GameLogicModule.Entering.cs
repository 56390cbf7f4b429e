namespace Game;

using Core.Basics;
using Game.Basics;
using Kiv;

/// <summary>Things come onto the map: into the lists, onto their cells, to their side, and into the view.</summary>
public partial class GameLogicModule
{
    public void CreateUnit(Unit unit)
    {
        var made = (GameUnit)unit;
        uList.Add(made);
        RefreshStepBuffCache(made);
        JoinUnit(made.GetPosition(), made);
        AddUnit(made.GetAccountId(), made);
        made.UpdateEffect(null);
        Tell(static (view, unit) => view.CreateUnit(unit), unit);
    }

    public void CreateBuild(Build build)
    {
        var made = (GameBuild)build;
        Claim(made, made);
        bList.Add(made);
        made.UpdateEffect(null);
        AddBuild(made.GetAccountId(), made);
        // The map offers the commands of the machines that stand on it.
        if (made.GetMachineTypeKey() is { Length: > 0 } machine)
            map?.CommandMap.Add(machine);
        Tell(static (view, build) => view.CreateBuild(build), build);
    }

    public void CreateItem(Item item)
    {
        var made = (GameItem)item;
        iList.Add(made);
        if (Get(made.GetPosition()) is { } cell)
            cell.item = made;
        Tell(static (view, item) => view.CreateItem(item), item);
    }

    public void CreateArea(Area area)
    {
        var made = (GameArea)area;
        aList.Add(made);
        JoinArea(made.GetPosition(), made);
        made.UpdateEffect(null);
        Tell(static (view, area) => view.CreateArea(area), area);
    }

    public void CreateNode(Node node) => Tell(static (view, node) => view.CreateNode(node), node);

    public void AddBuild(int id, GameBuild b)
    {
        if (GetPlayer(id) is not { } player)
            return;
        player.AddBuild(b);
        player.account.buildNum = player.buildList.Count;
        // A room's computer players sit on seats of people.
        _aiModule?.SetBuild(id, b);
    }

    public void AddUnit(int id, GameUnit u) => GetPlayer(id)?.AddUnit(u);

    /// <summary>
    /// A building is found on its own cell and, where it has a range, on the ring of cells at that distance.
    /// </summary>
    private void Claim(GameBuild build, GameBuild? holder)
    {
        var centre = build.GetPosition();
        if (Get(centre) is { } own)
            own.build = holder;
        if (build.Range < 1)
            return;
        foreach (var cell in HexCube.DistanceRing(centre, build.Range))
        {
            if (Get(cell) is { } around)
                around.build = holder;
        }
    }
}
