namespace Kiv;

using System.Numerics;
using Game;
using global::Core.Basics;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv.Elements;

/// <summary>
/// Shows during the drag of an order what a release would do: arrows from the chosen buildings, the road that the troops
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
    public RoadShow roadShow = null!;

    /// <summary>The table view is flat, and its arrows end under the pointer.</summary>
    public bool table;

    private readonly List<ArrowRenderer> arrowRendererList = [];

    /// <summary>The roads of an order from several buildings, one for each.</summary>
    private readonly List<RoadShow> _furtherRoads = [];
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
        roadShow.ClearPath();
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
    public void SelectNone()
    {
        SelectNoneAndPath(node);
        if (!table)
            roadShow.ClearPath();
    }

    /// <summary>The same while a path is being drawn, which stays.</summary>
    public void SelectNoneAndPath(Vector3 p)
    {
        AimAtNothing();
        ShowMainArrow(node);
    }

    /// <summary>Several buildings aim at empty ground.</summary>
    public void SelectNoneAndElementList(Vector3 p, IReadOnlyList<Element> list)
    {
        AimAtNothing();
        ShowArrows(list, Lift(p), list.Count);
    }

    /// <summary>One building aims at an element, by the shortest road.</summary>
    public void SelectElement(Element element)
    {
        if (AimAt(element) && !table)
            ShowRoads(RoadService.single.FindRoads(startHex, element.GetNode()));
        ShowMainArrow(table ? node : element.GetPosition());
        tag.Active = !table;
        tag.Position = element.GetPosition() + Vector3.UnitY * element.GetHeight() + tagOffset;
    }

    /// <summary>One building aims at an element along the places that the player has drawn through.</summary>
    public void SelectElementAndPath(Element target, Vector2Int[] paths)
    {
        AimAt(target);
        ShowRoads(RoadService.single.GetRoads(paths));
        ShowMainArrow(table ? node : target.GetPosition());
    }

    /// <summary>Several buildings aim at an element. The last of the list is the one just reached, and sends nothing.</summary>
    public void SelectElementList(IReadOnlyList<Element> list, Element target)
    {
        if (AimAt(target) && !table)
            ShowRoadsFrom(list, target);
        ShowArrows(list, table ? node : CellPos(target.GetNode()), list.Count - 1);
    }

    public void SelectElementListAndPath(IReadOnlyList<Element> list, Element target, Vector2Int[] paths)
    {
        AimAt(target);
        ShowRoads(RoadService.single.GetRoads(paths));
        ShowArrows(list, CellPos(target.GetNode()), list.Count);
    }

    /// <summary>Arrows from the drag's building to each of these.</summary>
    public void SetBuilds(IReadOnlyList<MapObject> builds)
    {
        RefreshElementList(builds.Count);
        for (var i = 0; i < builds.Count; i++)
            Point(arrowRendererList[i], selfElement.GetPosition(), CellPos(builds[i].GetPosition()));
    }

    public void ShowRoads(IEnumerable<Vector2Int[]?> segments) => roadShow.SetPath(Cells.Join(segments));

    /// <summary>What belongs to nobody is taken by force, like an enemy's.</summary>
    public void SetRelation(Relation relation)
    {
        var isAttack = relation is Relation.None or Relation.Enemy;
        ChangeColor(isAttack ? SideLook.OfAttack() : SideLook.Colour(relation));
        roadShow.SetRelation(relation);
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

    /// <summary>True when it is another target than before.</summary>
    private bool AimAt(Element target)
    {
        Begin(Status.Target, Type.Build);
        SetRelation(Global.GetRelation(target.GetDefineData()));
        return Aim(target);
    }

    private void Begin(Status status, Type type)
    {
        Show();
        _status = status;
        _type = type;
        tag.Active = false;
    }

    private bool Aim(Element? target)
    {
        if (target == targetElement)
            return false;
        if (targetElement?.IsExist() == true)
            targetElement.Cancel();
        targetElement = target;
        _furtherRoads.ForEach(road => road.ClearPath());
        target?.Select();
        return true;
    }

    private void ShowRoadsFrom(IReadOnlyList<Element> sources, Element target)
    {
        roadShow.ClearPath();
        while (_furtherRoads.Count < sources.Count)
            _furtherRoads.Add(roadShow.SceneObject.Clone(SceneObject).Get<RoadShow>()!);
        foreach (var (source, road) in sources.Where(source => source != target).Zip(_furtherRoads))
        {
            road.SetRelation(Global.GetRelation(target.GetDefineData()));
            road.SetPath(Cells.Join(RoadService.single.FindRoads(source.GetNode(), target.GetNode())));
        }
    }

    private void ShowMainArrow(Vector3 to)
    {
        RefreshElementList(0);
        Point(arrowRenderer, selfElement.GetPosition(), to);
    }

    private void ShowArrows(IReadOnlyList<Element> from, Vector3 to, int senders)
    {
        arrowRenderer.Hide();
        RefreshElementList(from.Count);
        for (var i = 0; i < from.Count; i++)
        {
            if (i < senders && from[i] != targetElement)
                Point(arrowRendererList[i], CellPos(from[i].GetNode()), to);
            else
                arrowRendererList[i].Hide();
        }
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
