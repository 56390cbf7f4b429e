/*
 * Turns the stored elements of a map into sides, buildings, items and areas. The seat list and
 * MapInfoPlayer must have made the sides before MapInfo runs, because MapInfo looks up each owner
 * by identity and treats a missing side as no owner. MapInfo first parses all elements, then
 * collects the capitals in _seats, and only then creates objects, since a team's shared building
 * finds its holder through those seats. A damaged element or one with an unknown table row is
 * skipped, and the rest of the map still loads.
 */
namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;
using Kiv;

/// <summary>
/// Builds the world of a map that is stored with its elements, each a small JSON record: id, offset, detail.
/// </summary>
public sealed partial class RenderLocalModule : WorldBuilder
{
    /// <summary>
    /// Int constants, so that they can stand in patterns such as "identity is Call or Rebel".
    /// </summary>
    private const int Call = (int)Identity.Call;
    private const int Rebel = (int)Identity.Rebel;
    private const int Npc = (int)Identity.Npc;

    /// <summary>The capitals, with the teams that the map itself gives their sides.</summary>
    private readonly List<Seat> _seats = [];

    /// <summary>
    /// Team is what the map says, not the side's present group. HolderOf finds a seat by Team and
    /// Cell, then asks its player for the group that counts now.
    /// </summary>
    private sealed record Seat(int Identity, int Team, Vector2Int Cell);

    public override string Key => "RenderLocal";

    /// <summary>Creates the rebel and call sides if an element belongs to them.</summary>
    public void MapInfoPlayer(object?[] info)
    {
        foreach (var entry in info)
        {
            if (MapElement.Read(entry) is not { } element)
                continue;
            var identity = SpecialSide(element);
            // Many elements may belong to the same special side; the look-up lets only the first
            // create it. The rebels count as a target to be beaten, the call side does not.
            if (identity > 0 && _gameLogicModule.GetPlayer(identity) is null)
                _gameLogicModule.MakeNpc(identity, 0, isTarget: identity == Rebel);
        }
    }

    /// <summary>Creates the buildings, items and areas.</summary>
    public void MapInfo(object?[] info)
    {
        ResetMarks();
        var elements = new List<(MapElement Element, DefineElement Row)>();
        foreach (var entry in info)
        {
            if (MapElement.Read(entry) is { } element && _gameDefineModule.GetElement(element.Id) is { } row)
                elements.Add((element, row));
        }
        // Needs the whole list: a shared building may come before the capital beside it.
        FindSeats(elements);
        foreach (var (element, row) in elements)
        {
            // Written into the parsed detail before the owner is looked up, because AssignOwner
            // and MakeArea read the identity from there again.
            if (SpecialSide(element) is > 0 and var identity)
                element.Detail["identity"] = identity;
            var owner = _gameLogicModule.GetPlayer(element.Detail["identity"].Int);
            switch (row.DataType)
            {
                case DefineType.AreaByte:
                    MakeArea(element, owner);
                    break;
                case DefineType.ItemByte:
                    MakeItem(element, row);
                    break;
                case DefineType.BuildByte:
                    MakeBuild(element, row, owner);
                    break;
            }
        }
    }

    private void FindSeats(List<(MapElement Element, DefineElement Row)> elements)
    {
        _seats.Clear();
        foreach (var (element, row) in elements)
        {
            // Runs before MapInfo writes special identities into the details, so a capital marked
            // only by defaultIdentity does not become a seat here.
            if (row.DataType != DefineType.BuildByte || element.Detail["identity"].Int is not (>= 1 and var identity))
                continue;
            if (_gameDefineModule.GetBuild(row.DataId)?.ParentKey == BuildFamily.Base)
                _seats.Add(new(identity, element.Detail["player"]["group"].Int, element.Cell));
        }
    }

    /// <summary>
    /// Returns 0 for any value other than Call or Rebel, Npc included, which callers take as "no
    /// special side".
    /// </summary>
    private static int SpecialSide(MapElement element) =>
        element.Detail["defaultIdentity"].Int is var identity && identity is Call or Rebel ? identity : 0;

    private void MakeItem(MapElement element, DefineElement row)
    {
        if (_gameDefineModule.GetItem(row.DataId) is not { } kind)
        {
            LogMissingRow("item", row.DataId);
            return;
        }
        var item = _gameLogicModule.MakeItem().Set(element.Cell);
        item.MapProp.Key = kind.Key;
        item.IdProp.Name = element.Name;
        item.BattleProp.Health = element.Troops;
        _gameLogicModule.CreateItem(item);
    }

    /// <summary>
    /// Starts from the area template and lets the map's own settings replace single values; a key
    /// that is absent leaves the template's value. CreateArea comes last, when owner, route and
    /// times are set.
    /// </summary>
    private void MakeArea(MapElement element, GamePlayer? owner)
    {
        var detail = element.Detail;
        if (
            _gameDefineModule.GetAreaTemplate(detail["templateId"].Int) is not { } template
            || _gameDefineModule.GetArea(template.AreaId) is not { } row
        )
        {
            LogMissingRow("area template", detail["templateId"].Text);
            return;
        }

        var area = _gameLogicModule.MakeArea();
        area.FormatAreaTemplate(template);
        if (Seconds("intervalTime") is { } interval)
            area.IntervalTime = interval;
        // Unlike the other times, a value of 0 or less is ignored and EndTime stays as it was.
        // With StartTime 5000 and 30 seconds, EndTime becomes 35000.
        if (Seconds("sustainedTime") is > 0 and var sustained)
            area.EndTime = area.StartTime + sustained;
        if (Seconds("openSustainedTime") is { } open)
            area.OpenSustainedTime = open;
        // A number of calls overrides openSustainedTime and must follow the interval, which it
        // multiplies: intervalTime 5 and number 3 give 5000 * 3 = 15000.
        if (detail["number"] is { Exists: true } calls)
            area.OpenSustainedTime = area.IntervalTime * calls.Int;
        if (Seconds("openWaitTime") is { } wait)
            area.OpenWaitTime = wait;

        // Replaces MapProp as a whole, so it has to precede the owner's identity and group below.
        // Without an owner the identity from the map stands.
        area.MapProp = new(element.Cell) { Key = row.Key, Identity = detail["identity"].Int };
        area.ActionType = detail["actionType"].Int;
        area.IdProp.Name = element.Name;
        if (detail["health"] is { Exists: true } first)
            area.DefaultValue = first.Int;
        if (detail["addHealth"] is { Exists: true } more)
            area.AddValue = more.Int;
        if (owner is not null)
        {
            area.Account = owner.account;
            area.MapProp.Identity = owner.GetIdentity();
            area.MapProp.Group = owner.GetGroup();
        }

        if (IsPatrol(area) && !PlaceOnPatrol(area, element.Way, out var legs))
            StartOnFirstLeg(area, legs);
        if (area.ActionType == MapAction.SendAlongWay)
        {
            area.MoveProp = new() { Plan = element.Way };
            area.DelayTime = Seconds("delayTime") ?? 0;
        }
        _gameLogicModule.CreateArea(area);

        // Converts whole seconds to milliseconds, or gives null if the key is absent. The long
        // factor keeps large values from overflowing an int: 3000000 seconds become 3000000000.
        long? Seconds(string key) => detail[key] is { Exists: true } seconds ? seconds.Int * 1000L : null;
    }

    /// <summary>For an area that is not on its patrol route: starts it on the first leg that has a road.</summary>
    private static void StartOnFirstLeg(GameArea area, Vector2Int[]?[] legs)
    {
        // Legs without a road are null. For null, road, road the index is 1, so the area starts on
        // the second leg; if all are null it is -1, and the area is still created but cannot move.
        var first = Array.FindIndex(legs, road => road is not null);
        area.CanMove = first >= 0;
        if (area.CanMove)
        {
            area.MoveProp.Positions = legs[first]!;
            area.MoveProp.PlanIndex = first;
        }
        else
        {
            LogTools.Error("area road init error");
        }
    }

    private sealed record MapElement(int Id, Vector2Int Cell, Json Detail, Vector2Int[] Way, Vector2Int[][] Ways)
    {
        /// <summary>
        /// Computed once when the record is made, so later changes to Detail do not reach it.
        /// </summary>
        public string Name { get; } = ForeignText.Clean(Detail["name"].Text, ForeignText.LongestPlaceName);

        /// <summary>
        /// The sign is dropped: a health of -50 gives 50 troops.
        /// </summary>
        public int Troops => Math.Abs(Detail["health"].Int);

        /// <summary>Returns null for a malformed record. Maps may come from other players.</summary>
        public static MapElement? Read(object? entry)
        {
            // Only these three kinds of exception mark a record as damaged; any other leaves Read
            // and stops the loading.
            try
            {
                var element = Json.Parse(TableValue.Text(entry));
                var detail = element.ObjectAt("detail");
                return new(
                    element["id"].Int,
                    MathTools.ToVector2(element["offset"].Text),
                    detail,
                    Cells(detail["positions"]),
                    [.. detail["allPositions"].Select(Cells)]
                );
            }
            catch (Exception e) when (e is FormatException or OverflowException or InvalidOperationException)
            {
                PlatformLog.Error($"[RenderLocalModule] an element of the map is damaged and left out: {e.Message}");
                return null;
            }
        }

        /// <summary>
        /// The bar separates the cells of a route. A missing or empty text gives an empty array,
        /// not null.
        /// </summary>
        private static Vector2Int[] Cells(Json route) =>
            route.Text is { Length: > 0 } cells ? global::Core.SerializeByte.String2Vector(cells.Split('|')) : [];
    }
}
