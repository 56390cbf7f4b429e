namespace Hexmarch.Maps;

using Core.Defines;
using Game.Defines;
using Kiv;
using project.game.view;

/// <summary>Builds a chart on the editable board as a player would, stroke by stroke, and saves it.</summary>
public sealed class MapWriter
{
    private const int Rebel = (int)Identity.Rebel;
    private const int Wraith = (int)Identity.Call;
    private const int SpreadsByItself = 6;

    private static GameDefineModule Tables => GameCoreManager.single.GameDefineModule!;

    private readonly Chart _chart;
    private readonly BoardPainter _painter;

    public MapWriter(Chart chart)
    {
        _chart = chart;
        // Ships need water all around.
        _painter = new(Farthest(cell => cell.X) * 2 + 7, Farthest(cell => cell.Y) * 2 + 7);
        int Farthest(Func<Vector2Int, int> place) => chart.Heights.Keys.Max(cell => Math.Abs(place(cell)));
    }

    /// <summary>
    /// The entries of the map's file. Throws an <see cref="InvalidOperationException"/> when it is not the map of the
    /// chart.
    /// </summary>
    public SavedMap Write(Json data)
    {
        var draft = Build();
        if (new MapChecks(draft, "battle", data).Check() is { } fault)
            throw new InvalidOperationException($"{fault.Text} {fault.Cell}");

        var map = MapFile.Write(draft, data);
        var roads = TerrainEntry.Read(map["r"]);
        CheckRoads(roads);
        map["r"] = TerrainEntry.Write(InFairOrder(roads));
        return map;
    }

    /// <summary>The chart on the board, unchecked.</summary>
    public MapDraft Build()
    {
        _painter.Lay("Landforms-grass", _chart.Heights.Keys);
        foreach (var (cell, height) in _chart.Heights)
            _painter.At(cell).SetHeight(height);
        foreach (var (cell, ground) in _chart.Grounds)
            _painter.At(cell).SetCategory(ground);
        _painter.Lay("Roads-river", _chart.Rivers);
        _painter.Lay("Roads-road", _chart.Roads);
        foreach (var site in _chart.Sites.Values)
            _painter.Put($"Builds-{site.Kind}", site.Cell, site.Yaw);
        // Where a river carries a wharf, it looks different.
        _painter.Refresh(_chart.Sites.Keys.Where(_chart.Rivers.Contains));
        foreach (var (cell, (kind, yaw)) in _chart.Growth)
            _painter.Put($"Decorations-{kind}", cell, yaw);
        foreach (var thing in _chart.Things)
            _painter.Put(ElementOf(thing), thing.Cell);

        var draft = new MapDraft(_painter.Board);
        foreach (var site in _chart.Sites.Values)
            draft.Elements.AddElement(site.Cell, Record(site));
        foreach (var thing in _chart.Things)
            draft.Elements.AddElement(thing.Cell, Record(thing));
        foreach (var uprising in _chart.Uprisings)
        {
            foreach (var cell in uprising.Cells)
                draft.Events.AddEvent(Record(uprising, cell));
        }
        foreach (var site in _chart.Sites.Values.Where(site => site.IsRefilled))
            draft.Events.AddEvent(Refill(site));

        return draft;
    }

    /// <summary>What stands in the cell, as the match reads it.</summary>
    private Json Record(Site site)
    {
        var detail = Json.Object().With("health", site.Troops);
        if (site.Team > 0)
        {
            detail.With("group", site.Team);
            if (site.Kind == "bigBase")
                detail.With("groupOnly", 1);
        }
        else if (site.Side is Rebel or Wraith)
        {
            detail.With("defaultIdentity", site.Side).With("templateId", Leader(site.Side));
        }
        else
        {
            detail.With("identity", site.Side);
        }

        if (site.IsBarren)
            detail.With("notRecovery", true);
        if (site.IsSeat)
            detail.With("player", Json.Object().With("group", _chart.TeamOf(site.Side)));
        if (site.Side == Rebel)
            detail.With("actionType", SpreadsByItself);
        if (site.MoreEachWave > 0)
            detail.With("addValue", site.MoreEachWave);
        if (site.Side == Wraith || site.MoreEachWave > 0)
        {
            detail.With(
                "allPositions",
                Json.List(
                    _chart.Sites.Values.Where(seat => seat.IsSeat).Select(seat => (Json)Ways(site.Cell, seat.Cell))
                )
            );
        }

        return Record($"Builds-{site.Kind}", site.Cell, detail);
    }

    private static Json Record(Uprising uprising, Vector2Int cell) =>
        MapEvents
            .CreateEventInfo(Json.Missing)
            .With("timeMode", (int)TimeTriggerMode.Periodic)
            .With("timeDelay", uprising.Seconds * 1000)
            .With("actionParams", Json.List(["Rebellion", uprising.Scale]))
            .With("target", EventDialogVM.BuildingAt(MathTools.ToString(cell)))
            // One notice is enough for all of them.
            .With("text", cell == uprising.Cells[0] ? "EVENT_REBELS_RETURN" : "");

    private static Json Refill(Site site) =>
        MapEvents
            .CreateEventInfo(Json.Missing)
            .With("triggerType", (int)EventTriggerType.Condition)
            .With("conditionKey", "Force")
            .With("conditionCompare", (int)ConditionCompare.Lt)
            .With("conditionValue", site.Troops / 2)
            .With("actionParams", Json.List(["AttrChange", "force", $"{site.Troops / 2}"]))
            .With("target", EventDialogVM.BuildingAt(MathTools.ToString(site.Cell)));

    private static Json Record(Thing thing)
    {
        var area = Tables.GetAreaTemplate(thing.Kind);
        return Record(
            ElementOf(thing),
            thing.Cell,
            area is null ? Json.Object().With("health", thing.Troops) : Json.Object().With("templateId", area.Id)
        );
    }

    /// <summary>An area has the looks of its kind.</summary>
    private static string ElementOf(Thing thing) =>
        $"Elements-{(Tables.GetAreaTemplate(thing.Kind) is { } area ? Tables.GetArea(area.AreaId)!.Key : thing.Kind)}Thing";

    private static Json Record(string element, Vector2Int cell, Json detail)
    {
        var row =
            GameCoreManager.single.GetElement(element)
            ?? throw new InvalidOperationException($"there is no element \"{element}\"");
        return Json.Object().With("id", row.Id).With("offset", MathTools.ToString(cell)).With("detail", detail);
    }

    private string Ways(Vector2Int from, Vector2Int to) => MapPaths.ToText(_chart.Way(from, to));

    private static int Leader(int side) => Tables.GetBuildTemplate(side == Rebel ? "rebelOutpost" : "altar")!.Id;

    /// <summary>The board joins roads by itself: it must have come to the same ones as the chart.</summary>
    private void CheckRoads(List<int[]> roads)
    {
        var found = roads.Where(road => road[^1] == 0).Select(MapFile.EndsOf).ToHashSet();
        var drawn = _chart.Journeys().ToHashSet();
        if (found.SetEquals(drawn))
            return;
        throw new InvalidOperationException(
            $"missing roads: {string.Join(", ", drawn.Except(found))}; roads that nobody drew: {string.Join(", ", found.Except(drawn))}"
        );
    }

    /// <summary>
    /// Among equal neighbours the rules and computer players take the one whose road comes first. The board lists them
    /// by compass, which favours a side; here each side finds its own in the same order.
    /// </summary>
    private List<int[]> InFairOrder(List<int[]> roads)
    {
        var places = new Dictionary<(Vector2Int, Vector2Int), int>();
        foreach (var (from, to) in roads.Select(MapFile.EndsOf))
        {
            for (var side = 0; side < _chart.Symmetry.Sides; side++)
                places.TryAdd((_chart.For(side, from), _chart.For(side, to)), places.Count);
        }

        return [.. roads.OrderBy(road => places[MapFile.EndsOf(road)])];
    }
}
