namespace Kiv;

using System.Numerics;
using Game;
using global::Core.Basics;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv.Elements;

/// <summary>
/// Shows during the drag of an order what a release would do: arrows from the chosen buildings along the roads that the troops
/// would take, and the target's highlight. The interface space decides what is allowed; this only draws.
/// </summary>
public partial class DragSelectNode : Component
{
    public enum Type
    {
        Node,
        Cover,
        Unit,
        Build,
    }

    public enum Status
    {
        Disabled,
        Target,
        Node,
        Throw,
    }

    /// <summary>The arrow from the building where the drag began, and the template of those from further ones.</summary>
    public ArrowRenderer arrowRenderer = null!,
        arrowRendererItem = null!;

    /// <summary>Hovers over the target.</summary>
    public SceneObject tag = null!;
    public Vector3 tagOffset;

    /// <summary>The table view is flat.</summary>
    public bool table;

    private readonly List<ArrowRenderer> arrowRendererList = [];

    private readonly List<Vector2Int[]> _roads = [];
    private Vector2Int startHex;
    private Element selfElement = null!;
    private Colour _colour = Colour.White;
    private bool _show,
        _open;
    private Type _type;
    private Status _status;

    /// <summary>The point under the pointer.</summary>
    public Vector3 node { get; private set; }
    public Element? targetElement { get; private set; }

    /// <summary>The cells of every road that the troops would take to the target.</summary>
    public IReadOnlyList<Vector2Int[]> Roads => _roads;

    public bool IsShow() => _show;

    public bool IsOpen() => _open;

    public bool IsTarget() => _status == Status.Target;

    public bool IsDisabled() => _status == Status.Disabled;

    public bool IsUnit() => _type == Type.Unit;

    public bool IsBuild() => _type == Type.Build;

    public bool IsPartner() =>
        IsTarget() && Global.IsPartner((IsUnit() ? targetUnitElement : targetElement)?.GetDefineData());

    /// <summary>A drag begins on this element.</summary>
    public void Ready(HexCube hex, Element unit)
    {
        startHex = hex.ToOffset();
        selfElement = unit;
        endHex = null;
        _open = true;
    }

    public void SetNode(Vector3 p) => node = Lift(p);

    public Vector3 Lift(Vector3 p) => table ? p : TerrainHeight.Lift(p);

    public Vector3 CellPos(Vector2Int cell) => table ? Cells.Centre(cell) : Cells.OnGround(cell);

    public void Show() => SceneObject.Active = _show = true;

    /// <summary>The pointer is back where the drag began.</summary>
    public void Hide()
    {
        SceneObject.Active = _show = false;
        Aim(null);
        RefreshElementList(0);
    }

    /// <summary>The drag is over.</summary>
    public void Cancel()
    {
        _open = false;
        ShowLine(null);
        ShowMarks(null);
        Hide();
    }

    /// <summary>One building aims at empty ground.</summary>
    public void SelectNone() => SelectNoneAndPath([startHex]);

    /// <summary>The same from the end of the way that the player has drawn so far.</summary>
    public void SelectNoneAndPath(Vector2Int[] paths)
    {
        AimAtNothing();
        RefreshElementList(paths.Length > 1 ? 1 : 0);
        if (paths.Length > 1)
            PointAlong(arrowRendererList[0], RoadService.single.GetRoad(paths));
        Point(arrowRenderer, CellPos(paths[^1]), node);
    }

    /// <summary>Several buildings aim at empty ground.</summary>
    public void SelectNoneAndElementList(Vector3 p, IReadOnlyList<Element> list)
    {
        AimAtNothing();
        arrowRenderer.Hide();
        RefreshElementList(list.Count);
        foreach (var (index, sender) in list.Index())
            Point(arrowRendererList[index], CellPos(sender.GetNode()), Lift(p));
    }

    /// <summary>One building aims at an element, by a road.</summary>
    public void SelectElement(Element element)
    {
        AimAt(element);
        RefreshElementList(0);
        PointByRoad(arrowRenderer, startHex, element);
        tag.Active = true;
        tag.Position = element.GetPosition() + Vector3.UnitY * element.GetHeight() + tagOffset;
    }

    /// <summary>Buildings aim at an element along the places that the player has drawn through. The way begins at the first of them.</summary>
    public void SelectElementAndPath(Element target, Vector2Int[] paths)
    {
        AimAt(target);
        RefreshElementList(0);
        PointAlong(arrowRenderer, RoadService.single.GetRoad(paths));
    }

    /// <summary>Several buildings aim at an element, each by its own road. The target may be one of the list, and sends nothing.</summary>
    public void SelectElementList(IReadOnlyList<Element> list, Element target)
    {
        AimAt(target);
        arrowRenderer.Hide();
        var senders = list.Where(element => element != target).ToList();
        RefreshElementList(senders.Count);
        foreach (var (index, sender) in senders.Index())
            PointByRoad(arrowRendererList[index], sender.GetNode(), target);
    }

    /// <summary>Arrows from the drag's building to each of these.</summary>
    public void SetBuilds(IReadOnlyList<MapObject> builds)
    {
        RefreshElementList(builds.Count);
        for (var i = 0; i < builds.Count; i++)
            Point(arrowRendererList[i], selfElement.GetPosition(), CellPos(builds[i].GetPosition()));
    }

    /// <summary>What belongs to nobody is taken by force, like an enemy's.</summary>
    public void SetRelation(Relation relation)
    {
        var isAttack = relation is Relation.None or Relation.Enemy;
        ChangeColor(isAttack ? SideLook.OfAttack() : SideLook.Colour(relation));
    }

    public void SetNoneRelation() => ChangeColor(SideLook.Colour(Relation.None));

    public void ChangeColor(Colour colour)
    {
        _colour = colour;
        tag.Get<SpriteRenderer>()?.Colour = colour;
    }

    private void AimAtNothing()
    {
        Begin(Status.Disabled, Type.Cover);
        Aim(null);
        SetNoneRelation();
    }

    private void AimAt(Element target)
    {
        Begin(Status.Target, Type.Build);
        SetRelation(Global.GetRelation(target.GetDefineData()));
        Aim(target);
    }

    private void Begin(Status status, Type type)
    {
        Show();
        _status = status;
        _type = type;
        tag.Active = false;
    }

    private void Aim(Element? target)
    {
        _roads.Clear();
        if (target == targetElement)
            return;
        if (targetElement?.IsExist() == true)
            targetElement.Cancel();
        targetElement = target;
        target?.Select();
    }

    /// <summary>Without a road the arrow leads straight to the target.</summary>
    private void PointByRoad(ArrowRenderer arrowLine, Vector2Int from, Element target)
    {
        var road = RoadService.single.GetRoad(RoadService.single.FindPath(from, target.GetNode()));
        if (road.Length >= 2)
            PointAlong(arrowLine, road);
        else
            Point(arrowLine, CellPos(from), target.GetPosition());
    }

    private void PointAlong(ArrowRenderer arrowLine, Vector2Int[] road)
    {
        _roads.Add(road);
        arrowLine.SetColor(_colour);
        arrowLine.SetRoad(road);
        arrowLine.Show();
    }

    private void Point(ArrowRenderer arrowLine, Vector3 from, Vector3 to)
    {
        arrowLine.SetColor(_colour);
        arrowLine.SetPositions(from, to);
        arrowLine.Show();
    }

    /// <summary>Switches so many arrows of the pool on, and the rest off.</summary>
    private void RefreshElementList(int count)
    {
        while (arrowRendererList.Count < count)
            arrowRendererList.Add(arrowRendererItem.SceneObject.Clone(SceneObject).Get<ArrowRenderer>()!);
        for (var i = 0; i < arrowRendererList.Count; i++)
            arrowRendererList[i].SceneObject.Active = i < count;
    }
}
