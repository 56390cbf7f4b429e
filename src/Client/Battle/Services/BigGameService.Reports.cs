/*
 * Turns each report into calls on the element of the object it tells of. Receive works off the
 * waiting reports and then calls Apply, which guards Dispatch, and that chooses a method by the
 * type of the state. Each of these methods looks up its element, lets Fits refuse what does not
 * match, and then creates, updates or recycles; past Fits, a missing element therefore means a
 * creation. Units and areas are found by id, buildings, nodes and items through their cell.
 * Buildings and areas are recorded both by id and on the cell, and the two records must change
 * together.
 */
namespace Kiv;

using System.Numerics;
using Ashdrake.Elements;
using Game.Elements;
using Hexmarch;

/// <summary>From reports to elements.</summary>
public sealed partial class BigGameService
{
    /// <summary>An element that fails costs the view this report, and the match nothing.</summary>
    public void Apply(in Report report)
    {
        try
        {
            Dispatch(report);
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, $"[BigGameService] {report.Kind} of {report.State.Key} {report.State.Id} failed");
        }
    }

    /// <summary>Takes a unit out whose death has been shown to its end.</summary>
    public void DestroyUnit(UnitElement element)
    {
        // The id may already belong to a successor. When a hero is revived, ApplyToUnit takes out
        // the old element and registers a new one; a later call for the old one must not remove
        // the new entry.
        if (FindUnit(element.State.Id) == element)
            _unitElements.Remove(element.State.Id);
        element.Recovery();
    }

    /// <summary>
    /// A catch-up or a seek empties the world through this receiver while older reports may still wait in the queue. They go
    /// first, or they would bring back what is gone.
    /// </summary>
    protected override void Receive(in Report report)
    {
        LogicTransferService.single.OnUpdate();
        Apply(report);
    }

    private void Dispatch(in Report report)
    {
        // Make puts an object here when it gets no element for it. Without this check, Fits would
        // log its later updates as errors. Its Destroy is dropped too, but frees the place, so a
        // later creation is tried again.
        if (_leftOut.Contains(report.State.Source))
        {
            if (report.Kind == Report.Type.Destroy)
                _leftOut.Remove(report.State.Source);
            return;
        }
        switch (report.State)
        {
            case UnitState unit:
                ApplyToUnit(report, unit);
                break;
            case BuildState build:
                ApplyToBuild(report, build);
                break;
            case AreaState area:
                ApplyToArea(report, area);
                break;
            case ItemState item:
                ApplyToItem(report, item);
                break;
            case NodeState node:
                ApplyToNode(report, node);
                break;
        }
    }

    private void ApplyToUnit(in Report report, UnitState unit)
    {
        var element = FindUnit(unit.Id);
        if (report.Kind == Report.Type.Create && element is { destroy: true })
        {
            // A revived hero, or a world that was built anew, uses the id of one whose death is still being shown.
            DestroyUnit(element);
            element = null;
        }
        if (!Fits(report, element, "Unit"))
            return;
        if (element is null)
        {
            MakeUnit(unit);
        }
        else if (report.Kind != Report.Type.Destroy)
        {
            // The data goes first, so the element already has the new state when it handles the
            // message.
            element.UpdateData(unit);
            if (report.Message is { } message)
                element.OnMessage(message);
        }
        else if (element.willDestroy)
        {
            // Only marked: the element stays registered and can be found by its id until
            // DestroyUnit is called for it, or until a creation with the same id pushes it out.
            element.destroy = true;
        }
        else
        {
            DestroyUnit(element);
        }
    }

    private void MakeUnit(UnitState unit)
    {
        if (Make<UnitElement>(unit, "Unit", "unit") is not { } element)
            return;
        // Add throws on a known id, but Fits has let only a creation without an element come this
        // far. The entry is made before InitData, so the unit can already be found by id during
        // it.
        _unitElements.Add(unit.Id, element);
        element.InitData(unit);
    }

    private void ApplyToBuild(in Report report, BuildState build)
    {
        // Throws for a cell outside the map; Apply catches and logs that.
        var cell = Require(build.Cell);
        var element = cell.buildElement;
        if (!Fits(report, element, "Build"))
            return;
        if (element is null)
        {
            MakeBuild(build, cell);
        }
        else if (report.Kind != Report.Type.Destroy)
        {
            element.UpdateData(build);
            if (report.Message is { } message)
                element.OnMessage(message);
        }
        else
        {
            element.Recovery();
            _buildElements.Remove(build.Id);
            cell.buildElement = null;
        }
    }

    private void MakeBuild(BuildState build, GridInfo cell)
    {
        if (Make<BuildElement>(build, "Build", "build") is not { } element)
            return;
        // Fits has checked the cell, not the id, so an entry still standing under this id is
        // replaced where Add would throw.
        _buildElements[build.Id] = element;
        cell.buildElement = element;
        element.InitData(build, cell.angle);
        // Raised last, so that listeners get a building that is registered and has its data.
        OnBuildCreated?.Invoke(element);
    }

    private void ApplyToArea(in Report report, AreaState area)
    {
        var element = FindArea(area.Id);
        if (!Fits(report, element, AreaType))
            return;
        if (element is null)
        {
            MakeArea(area);
        }
        else if (report.Kind != Report.Type.Destroy)
        {
            element.UpdateData(area);
            if (report.Message is { } message)
                element.OnMessage(message);
        }
        else
        {
            element.Recovery();
            // Removed by the element's own point and not by the report's cell, since
            // CreateDataNode sets that point to the cell whose list holds it.
            DestroyDataNode(element.point, element);
            _areaElements.Remove(area.Id);
        }
    }

    private void MakeArea(AreaState area)
    {
        if (Make<AreaElement>(area, AreaType, area.Key) is not { } element)
            return;
        _areaElements.Add(area.Id, element);
        CreateDataNode(area.Cell, AreaType, area.Id, element);
        element.InitData(area);
    }

    private void ApplyToItem(in Report report, ItemState item)
    {
        // Found only on the cell that the report names. An item filed on another cell counts as
        // missing, and Fits logs its update.
        var element = GetDataNode(item.Cell, ItemType, item.Id) as ItemElement;
        if (!Fits(report, element, ItemType))
            return;
        if (element is null)
        {
            if (Make<ItemElement>(item, ItemType, item.Key) is not { } made)
                return;
            // Sets type, id and point and tells the element whether it is seen, all before
            // InitData.
            CreateDataNode(item.Cell, ItemType, item.Id, made);
            made.InitData(item);
        }
        else if (report.Kind != Report.Type.Destroy)
        {
            element.UpdateData(item);
            if (report.Message is { } message)
                element.OnMessage(message);
        }
        else
        {
            element.Recovery();
            DestroyDataNode(item.Cell, element);
        }
    }

    private void ApplyToNode(in Report report, NodeState node)
    {
        var cell = Require(node.Cell);
        var element = cell.nodeElement;
        if (!Fits(report, element, "Node"))
            return;
        if (element is null)
        {
            cell.nodeElement = Make<NodeElement>(node, "Node", node.Key);
            // When no element could be made, the cell stays free and Make has noted the object as
            // left out.
            cell.nodeElement?.InitData(node.Node);
        }
        else if (report.Message is { } message)
        {
            // Unlike the other objects, a node with a message gets only the message and no
            // UpdateData. This test comes before the kind, so a report of kind Message must carry
            // one, or it would fall through to the removal below.
            element.OnMessage(message);
        }
        else if (report.Kind == Report.Type.Update)
        {
            element.UpdateData(node.Node, report.Result);
        }
        else
        {
            element.Recovery();
            cell.nodeElement = null;
        }
    }

    /// <summary>A creation needs a free place, every other report an element. Events of the gone are nothing to log.</summary>
    private static bool Fits(in Report report, BaseElement? element, string kind)
    {
        var isCreation = report.Kind == Report.Type.Create;
        // True in two cases: a creation that finds nothing (true == true), and any other report
        // that finds its element (false == false). A creation on a taken place or an update of
        // something missing goes on to the checks below.
        if (isCreation == (element is null))
            return true;
        // A late message for a unit that is gone ends here in silence, while its missing Update or
        // Destroy is logged. A creation on a taken place is always logged.
        if (MayMiss(report.Kind, kind))
            return false;
        // Nodes and buildings are found by their cell.
        var isByCell = kind == "Node" || (kind == "Build" && report.Kind != Report.Type.Update);
        var place = isByCell ? $" {report.State.Cell}" : "";
        var problem = isCreation ? "is exist" : "not exist";
        LogTools.Error("[BigGameService] Id->{0}{1} {2}{3} {4}", [report.State.Id, place, report.Kind, kind, problem]);
        return false;
    }

    /// <summary>A message may come after the last of an object; an area's timetable ends with it.</summary>
    private static bool MayMiss(Report.Type report, string kind) =>
        report switch
        {
            Report.Type.Message => kind != AreaType,
            Report.Type.Destroy => kind is "Node" or AreaType,
            _ => false,
        };

    /// <summary>Keys come from maps that players make, so a template may be missing.</summary>
    private T? Make<T>(ObjectState state, string category, string key)
        where T : BaseElement
    {
        var element = ElementService.single.MakeElement<T>(
            category,
            key,
            Cells.OnGround(state.Cell),
            Quaternion.Identity
        );
        // From now on Dispatch drops this object's reports until its Destroy arrives or Cleanup
        // empties the set.
        if (element is null)
            _leftOut.Add(state.Source);
        return element;
    }
}
