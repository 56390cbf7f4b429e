namespace Game;

using Core.Basics;
using Game.Basics;
using Kiv;

/// <summary>Adds objects to the world: to the lists, their cells, their side and the view.</summary>
public partial class GameLogicModule
{
    public void CreateUnit(Unit unit)
    {
        var created = (GameUnit)unit;
        uList.Add(created);
        RefreshStepBuffCache(created);
        JoinUnit(created.GetPosition(), created);
        AddUnit(created.GetAccountId(), created);
        created.UpdateEffect(null);
        ReportToView(static (view, unit) => view.CreateUnit(unit), unit);
    }

    public void CreateBuild(Build build)
    {
        var created = (GameBuild)build;
        SetBuildCells(created, created);
        bList.Add(created);
        created.UpdateEffect(null);
        AddBuild(created.GetAccountId(), created);
        // The map offers the commands of the machines that stand on it.
        if (created.GetMachineTypeKey() is { Length: > 0 } machine)
            map?.CommandMap.Add(machine);
        ReportToView(static (view, build) => view.CreateBuild(build), build);
    }

    public void CreateItem(Item item)
    {
        var created = (GameItem)item;
        iList.Add(created);
        if (Get(created.GetPosition()) is { } cell)
            cell.item = created;
        ReportToView(static (view, item) => view.CreateItem(item), item);
    }

    public void CreateArea(Area area)
    {
        var created = (GameArea)area;
        aList.Add(created);
        JoinArea(created.GetPosition(), created);
        created.UpdateEffect(null);
        ReportToView(static (view, area) => view.CreateArea(area), area);
    }

    public void CreateNode(Node node) => ReportToView(static (view, node) => view.CreateNode(node), node);

    public void AddBuild(int id, GameBuild b)
    {
        if (GetPlayer(id) is not { } player)
            return;
        player.AddBuild(b);
        player.account.buildNum = player.buildList.Count;
        // Not limited to computer sides: a room host's bots play on human seats.
        _aiModule?.SetBuild(id, b);
    }

    public void AddUnit(int id, GameUnit u) => GetPlayer(id)?.AddUnit(u);

    /// <summary>
    /// Sets the building of a building's own cell and, if it has a range, of the ring at that distance.
    /// </summary>
    private void SetBuildCells(GameBuild build, GameBuild? holder)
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
