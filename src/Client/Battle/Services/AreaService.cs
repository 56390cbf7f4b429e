/*
 * Keeps two separate sets of shapes for the territories. Join and Leave change a side's list of
 * centres and queue the side; OnUpdate takes one side from the queue each frame and rebuilds its
 * outline in Draw. The filled shapes are made on demand by ShowMapArea, one for each centre, and
 * the select, cancel and key calls only look them up. Both kinds need the module that SetModule
 * hands over, so it must be there before the queue is worked off.
 */
namespace Kiv;

using System.Numerics;
using global::Core;
using Game;
using global::Core.Basics;
using global::Core.Defines;
using global::Core.Utils;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// Draws the territories: one outline around all that a side holds, and for the table view and the minimap a filled shape
/// for each single one. The shapes come from the match's <see cref="AreaModule"/>.
/// </summary>
public sealed class AreaService : GameService, MapAreas
{
    public static readonly AreaService single = new();

    private readonly Dictionary<string, Holder> _holders = [];
    /// <summary>
    /// Filled shapes by centre. ShowMapArea adds them singly; they go only all together, in Forget.
    /// </summary>
    private readonly Dictionary<Vector2Int, MapAreaShow> _sMap = [];
    private readonly Queue<Holder> _changeQueue = [];
    private SceneObject? _body;
    private AreaModule? _module;

    /// <summary>A side, the centres of its territories, and its outline.</summary>
    private sealed class Holder(Account account)
    {
        public Account Account = account;
        public readonly List<Vector2Int> Centres = [];
        public AreaShow? Outline;
    }

    public void OnInit()
    {
        // The one static instance is initialised again and again, so whatever an earlier use left
        // behind has to go first.
        Forget();
        GameCore.AreaService = SetModule;
        MapAreas.Present = this;
    }

    /// <summary>One side a frame: merging many territories is the dearest thing that the view does.</summary>
    public void OnUpdate()
    {
        if (!_changeQueue.TryDequeue(out var holder))
            return;
        // The holder has already left the queue, so one that fails is not tried again every frame,
        // but only after its next Join or Leave.
        try
        {
            Draw(holder);
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, $"[AreaService] the outline of side {holder.Account.GetKey()} cannot be drawn");
        }
    }

    public void OnDestroy()
    {
        Forget();
        _module = null;
        _body = null;
        GameCore.AreaService = null;
        MapAreas.Present = null;
    }

    public void SetModule(AreaModule? module) => _module = module;

    public AreaModule? GetModule() => _module;

    /// <summary>
    /// Counts for shapes made from now on; Make does not move earlier ones to the new body.
    /// </summary>
    public void SetBody(SceneObject? body) => _body = body;

    public void SetMap(XYMap<string> blockMap) => _module?.SetMap(blockMap);

    public void SetAreas(byte[] a1, byte[] a2, byte[] a3) =>
        _module?.SetAreas([.. TerrainEntry.Read(a1)], [.. TerrainEntry.Read(a2)], [.. TerrainEntry.Read(a3)]);

    public bool IsArea(Vector2Int cell) => _module?.IsInArea(cell) == true;

    public void Join(Account account, Vector2Int centre)
    {
        var key = account.GetKey();
        if (!_holders.TryGetValue(key, out var holder))
            _holders[key] = holder = new(account);
        // A world that was built anew has new accounts under the old keys.
        holder.Account = account;
        // A centre that joins twice stands here twice. Draw counts it once, and one Leave takes
        // away just one of the two.
        holder.Centres.Add(centre);
        QueueRedraw(holder);
        _module?.Join(key, centre);
    }

    public void Leave(Account account, Vector2Int centre)
    {
        if (!_holders.TryGetValue(account.GetKey(), out var holder))
            return;
        holder.Centres.Remove(centre);
        // The holder stays in the map even without centres: Draw must still clear its outline, and
        // the next Join uses it again.
        QueueRedraw(holder);
        _module?.Leave(account.GetKey(), centre);
    }

    /// <summary>Colours a side's outline anew.</summary>
    public void ShowArea(Account account)
    {
        if (_holders.TryGetValue(account.GetKey(), out var holder))
            Recolour(holder);
    }

    /// <summary>Colours all outlines anew, after the colour mode or the viewing player has changed.</summary>
    public void RefreshArea()
    {
        foreach (var holder in _holders.Values)
            Recolour(holder);
    }

    /// <summary>Colours the territory of a centre for its owner. Its shape is made at the first call.</summary>
    public void ShowMapArea(DefineData? owner, Vector2Int centre)
    {
        if (_module is null)
            return;
        if (!_sMap.TryGetValue(centre, out var area))
        {
            // A shape that could not be made is not stored, so the next call for this centre tries
            // again.
            if (MakeMapArea(_module, centre) is not { } made)
                return;
            _sMap[centre] = area = made;
        }
        area.SetRelation((Identity)Global.GetIdentity(owner), (Group)Global.GetGroup(owner), Global.GetRelation(owner));
    }

    /// <summary>
    /// Like the two methods below, this does nothing for a centre that ShowMapArea has not given a
    /// shape yet.
    /// </summary>
    public void SelectMapArea(Vector2Int centre) => _sMap.GetValueOrDefault(centre)?.Select();

    public void CancelMapArea(Vector2Int centre) => _sMap.GetValueOrDefault(centre)?.Cancel();

    public void SetMapAreaKey(Vector2Int centre, string key) => _sMap.GetValueOrDefault(centre)?.SetKey(key);

    private void Forget()
    {
        _holders.Clear();
        _sMap.Clear();
        _changeQueue.Clear();
    }

    private void QueueRedraw(Holder holder)
    {
        // A waiting side is drawn with the centres it has when its turn comes, so five joins in
        // one frame cost one merge, not five.
        if (!_changeQueue.Contains(holder))
            _changeQueue.Enqueue(holder);
    }

    private void Draw(Holder holder)
    {
        if (_module is null)
            return;
        // Made at the first redraw and then kept. If it cannot be made, the next redraw tries
        // again.
        holder.Outline ??= Make<AreaShow>("Area");
        if (holder.Outline is not { } outline)
            return;
        // Clearing comes before the check for centres, or a side that lost its last territory
        // would keep its old outline.
        outline.Clear();
        if (holder.Centres.Count == 0)
            return;

        // Centres without an area in the module are left out, and repeated ones are merged only
        // once.
        var centres = holder.Centres.Where(_module.HasArea).Distinct().ToList();
        foreach (var group in _module.MergeGroups(centres))
        {
            var rings = _module.MergeEdges(group);
            for (var i = 0; i < rings.Count; i++)
            {
                // Ring 0 is taken as the outer border and the others as inner ones: of three
                // rings, 1 and 2 pass isOuter as false, both for the outline and for the inset.
                var isOuter = i == 0;
                var corners = _module.EdgeToOutline(rings[i], isOuter, Vector3.Zero);
                outline.AddList(Borders.Inside(corners, outline.Inset, isOuter), isOuter);
            }
        }
        // An outline made just now has had no relation set yet, and Join may have changed the
        // account since the last redraw.
        Recolour(holder);
    }

    private static void Recolour(Holder holder)
    {
        var side = holder.Account;
        holder.Outline?.SetRelation(
            (Identity)Global.GetIdentity(side),
            (Group)Global.GetGroup(side),
            Global.GetRelation(side)
        );
    }

    private MapAreaShow? MakeMapArea(AreaModule module, Vector2Int centre)
    {
        if (Make<MapAreaShow>("MapArea") is not { } area)
            return null;
        // Without an edge the area goes back with no shape. ShowMapArea stores it all the same, so
        // the module is not asked again for this centre.
        if (!module.HasArea(centre) || module.GetEdge(centre) is not [var ring, ..])
            return area;
        var corners = module.EdgeToOutline(ring, isOutline: true, Vector3.Zero);
        // Reversed before both uses, so the divider and the fill run in the same direction.
        corners.Reverse();
        area.ShowDivider(Borders.Inside(corners, inset: 0, isOuter: true));
        area.ShowArea(MathTools.SoftenOutline([.. corners]));
        area.PlaceKey(Cells.Centre(centre));
        return area;
    }

    private T? Make<T>(string name)
        where T : Component
    {
        var made = ObjectService.single.MakeBase<T>(name);
        made?.SceneObject.SetParent(_body);
        return made;
    }
}
