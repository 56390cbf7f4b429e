namespace Kiv;

using System.Numerics;
using Game.Elements;
using global::Core.Basics;
using global::Core.Defines;
using global::Core.Utils;
using Hexmarch;

/// <summary>A node that <see cref="BigGameService.GetLateNode"/> may find.</summary>
public sealed class NodeInfo
{
    public Vector2Int offset;
    public Node? node;
}

/// <summary>The view's record of every cell: what stands there, and how many of the local side see it.</summary>
public sealed partial class BigGameService
{
    private readonly Queue<GridInfo> _changeList = [];
    private XYMap<GridInfo>? _xyInfoMap;
    private XYMap<bool>? _coverMap;
    private Dictionary<int, NodeInfo>? _nodeInfoMap;

    public void Init(XYMap<GridInfo> grid)
    {
        _xyInfoMap = grid;
        _init = true;
    }

    public void Init(XYMap<GridInfo> grid, XYMap<bool> coverMap)
    {
        Init(grid);
        _coverMap = coverMap;
    }

    public void Init(XYMap<GridInfo> grid, Dictionary<int, NodeInfo> nodeInfoMap)
    {
        Init(grid);
        _nodeInfoMap = nodeInfoMap;
    }

    /// <summary>Each row is a territory's centre, then the road cells inside it.</summary>
    public void SetRoads(byte[] a)
    {
        foreach (var row in TerrainEntry.Read(a))
        {
            for (var i = 2; i + 1 < row.Length; i += 2)
                Require(new(row[i], row[i + 1])).road = true;
        }
    }

    /// <summary>Each row is a territory's centre, then all its cells.</summary>
    public void SetAreas(byte[] a1)
    {
        foreach (var row in TerrainEntry.Read(a1))
        {
            for (var i = 0; i + 1 < row.Length; i += 2)
                Require(new(row[i], row[i + 1])).belong = new(row[0], row[1]);
        }
    }

    /// <summary>Null outside the map. A record is made when its cell is first asked for.</summary>
    public GridInfo? Get(Vector2Int cell)
    {
        if (_xyInfoMap?.In(cell, center: true) != true)
            return null;
        if (_xyInfoMap.Get(cell, center: true) is { } known)
            return known;
        var made = new GridInfo(cell);
        _xyInfoMap.Set(cell, made, center: true);
        return made;
    }

    public int GetHeight(Vector2Int cell) => Get(cell)?.height ?? 0;

    public void UnitJoin(Vector2Int cell, UnitElement unit) => Get(cell)?.unitElements.Add(unit);

    public void UnitLeave(Vector2Int cell, UnitElement unit) => Get(cell)?.unitElements.Remove(unit);

    public bool IsSeen(Vector2Int cell) => Get(cell) is { view: > 0 };

    /// <summary>Tells an element at once whether the local side sees its cell.</summary>
    public void CheckStatus(Vector2Int cell, CoreElement element)
    {
        if (_init)
            element.SetView(IsSeen(cell));
        else
            LogTools.Error("[BigGameService] not Init CheckStatus Error: {0} {1}", [cell, element.GetName()]);
    }

    /// <summary>Adds or removes one viewer on every cell within the range.</summary>
    public void UpdateView(Vector2Int center, int range, bool add)
    {
        // Every marching unit comes here at every cell: no list of cells is made.
        var middle = HexCube.FromOffset(center);
        for (var q = -range; q <= range; q++)
        {
            for (var r = Math.Max(-range, -q - range); r <= Math.Min(range, range - q); r++)
            {
                if (Get(HexCube.AddOffset(middle, q, r, -q - r).ToOffset()) is { } cell)
                    CountViewer(cell, add);
            }
        }
    }

    public void SetCover(Vector2Int cell, bool covered) => _coverMap?.Set(cell, covered, center: true);

    public bool IsCoverNode(Vector2Int cell) => _coverMap?.Get(cell, center: true) == true;

    public bool IsExistNode(Vector2Int cell) => Get(cell)?.nodeElement is not null || IsCoverNode(cell);

    /// <summary>A building, a node or an enemy is in the way.</summary>
    public bool IsCover(Vector2Int cell) =>
        FindBuild(cell) is not null
        || IsExistNode(cell)
        || Get(cell)?.unitElements.Exists(unit => unit.State.Relation == Relation.Enemy) == true;

    /// <summary>The nearest registered node that is of this identity, or that is not.</summary>
    public Node? GetLateNode(Vector2Int cell, int identity, bool equal) =>
        _nodeInfoMap
            ?.Values.Where(info => info.node is { } node && (node.GetIdentity() == identity) == equal)
            .MinBy(info => new Vector2(info.offset.X - cell.X, info.offset.Y - cell.Y).Length())
            ?.node;

    public void SetRoad(Road road)
    {
        Get(road.start)?.Roads.Add(road);
        Get(road.end)?.Roads.Add(road);
    }

    public void ShowRoad(GridInfo info) => info.Roads.ForEach(road => road.Show(info.offset));

    public void HideRoad(GridInfo info) => info.Roads.ForEach(road => road.Hide(info.offset));

    private GridInfo Require(Vector2Int cell) =>
        Get(cell) ?? throw new InvalidDataException($"the cell {cell} lies outside the map");

    private void CountViewer(GridInfo cell, bool add)
    {
        cell.view += add ? 1 : -1;
        var crossedZero = cell.view == (add ? 1 : 0);
        if (!crossedZero || cell.change)
            return;
        cell.change = true;
        _changeList.Enqueue(cell);
    }

    private void RefreshChangedCells()
    {
        while (_changeList.TryDequeue(out var cell))
        {
            var seen = cell.view >= 1;
            cell.buildElement?.SetView(seen);
            cell.nodeElement?.SetView(seen);
            foreach (var unit in cell.unitElements)
                unit.SetView(seen);
            foreach (var element in cell.dataElements)
                element.SetView(seen);
            cell.change = false;
        }
    }
}
