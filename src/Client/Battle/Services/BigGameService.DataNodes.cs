/*
 * Files elements in the list of their cell's grid record and finds them there by type and id. The
 * methods for free elements read cell, id and data from a Json and log a call that does not match
 * what is there. An element's point must name the cell whose list holds it, so moves go through
 * ChangeDataNode.
 */
namespace Kiv;

using System.Numerics;
using Ashdrake.Elements;
using Game.Elements;
using global::Core.Basics;
using Hexmarch;

/// <summary>Items, areas and free elements share one list on each cell, and are told apart by a type and an id.</summary>
public sealed partial class BigGameService
{
    public void CreateDataNode(Vector2Int cell, string type, object id, DataElement element)
    {
        element.type = type;
        element.id = id;
        element.point = cell;
        Require(cell).dataElements.Add(element);
        // RefreshChangedCells tells elements only when their cell turns seen or unseen, so a
        // newcomer must be told here.
        element.SetView(IsSeen(cell));
    }

    /// <summary>
    /// Ids are objects, and == would compare references. Compared as text, the number 7 and the
    /// string "7" are the same id.
    /// </summary>
    public DataElement? GetDataNode(Vector2Int cell, string type, object id) =>
        Get(cell)?.dataElements.Find(element => element.type == type && element.id.ToString() == id.ToString());

    public void DestroyDataNode(Vector2Int cell, DataElement element) => Get(cell)?.dataElements.Remove(element);

    public void DestroyDataNode(Vector2Int cell, string type, object id)
    {
        if (GetDataNode(cell, type, id) is { } element)
            DestroyDataNode(cell, element);
    }

    /// <summary>
    /// The first cell must be the one whose list holds the element; otherwise nothing is removed
    /// and the element ends up in two lists.
    /// </summary>
    public void ChangeDataNode(Vector2Int from, Vector2Int to, DataElement element)
    {
        DestroyDataNode(from, element);
        CreateDataNode(to, element.type, element.id, element);
    }

    public ItemElement? GetItem(Item item) => GetDataNode(item.GetPosition(), ItemType, item.GetId()) as ItemElement;

    public AreaElement? GetArea(Area area) => FindArea(area.GetId());

    /// <param name="obj">names its cell as "position" and itself as "Id"</param>
    public FreeElement? GetFree(Json obj, string type) => GetDataNode(CellOf(obj), type, obj["Id"].Text) as FreeElement;

    public void CreateFree(Json obj, string type)
    {
        var element = GetFree(obj, type);
        if (element is null)
            element = MakeFree(obj, type);
        else
            LogTools.Error("[BigGameService] Id->{0} CreateFree is exist", [obj]);
        element?.Add();
    }

    /// <summary>
    /// The element is looked up by the position in obj, so that must be the cell where it is filed.
    /// </summary>
    public void UpdateFree(Json obj, string type)
    {
        if (GetFree(obj, type) is { } element)
            element.UpdateData(obj);
        else
            LogTools.Error("[BigGameService] Id->{0} UpdateFree not exist", [obj]);
    }

    public void DestroyFree(Json obj, string type)
    {
        if (GetFree(obj, type) is not { } element)
        {
            LogTools.Error("[BigGameService] Id->{0} DestroyFree not exist", [obj]);
            return;
        }
        element.Clear();
        element.Recovery();
        DestroyDataNode(CellOf(obj), element);
    }

    private FreeElement? MakeFree(Json obj, string type)
    {
        // Comes first, so that a position outside the map throws before an element is made.
        var cell = Require(CellOf(obj));
        var element = ElementService.single.MakeElement<FreeElement>("Data", type, cell.position, Quaternion.Identity);
        if (element is null)
            return null;
        element.InitData(obj);
        CreateDataNode(cell.offset, type, obj["Id"].Text, element);
        return element;
    }

    private static Vector2Int CellOf(Json obj) => MathTools.ToVector2(obj["position"].Text);
}
