namespace Kiv;

using Game.Defines;
using global::Core.Defines;
using Hexmarch;

/// <summary>A problem that makes a map unplayable.</summary>
/// <param name="Key">the key of the sentence</param>
/// <param name="Cell">where to look, if it is about a place</param>
/// <param name="Number">what the sentence names as {0}</param>
public sealed record MapFault(string Key, Vector2Int? Cell = null, int Number = 0)
{
    /// <summary>The sentence in the player's language.</summary>
    public string Text => Texts.Translate(Key, Number);
}

/// <summary>The rules that a map must pass before it is played or published. The first that fails is the answer.</summary>
/// <param name="type">"battle", "fight" or "defend", or "castle" for a layout that is raided</param>
/// <param name="data">the map's rules</param>
public sealed class MapChecks(MapDraft draft, string type, Json data)
{
    private const string NoCapital = "未设置玩家基地，请检查";
    private const int Rebel = (int)Identity.Rebel;

    /// <summary>Players fight each other on it, in rooms.</summary>
    public bool IsVersus { get; init; }

    private bool IsForOne => data["single"].Flag;

    private IEnumerable<Placed> Elements =>
        from element in draft.Elements.Records
        let definition = MapElements.DefinitionOf(element.Value)
        where definition is not null
        select new Placed(element.Key, definition, element.Value["detail"]);

    private IEnumerable<Placed> Buildings => Elements.Where(element => element.Definition.Type == "Builds");

    private sealed record Placed(Vector2Int Cell, DefineElement Definition, Json Detail)
    {
        public int Identity => Detail["identity"].Int;
        public bool IsCapital => MapElements.IsCapital(Definition);
    }

    /// <summary>Null when the map passes.</summary>
    public MapFault? Check() =>
        CheckRoad()
        ?? CheckElement()
        ?? type switch
        {
            "battle" => CheckBattle(),
            "fight" => CheckFight(),
            "defend" => CheckDefend(),
            // Nobody owns a castle's buildings.
            "castle" => Buildings.Any(building => building.IsCapital) ? null : new(NoCapital),
            _ => null,
        }
        ?? CheckSeats()
        ?? CheckWays()
        ?? CheckEvents();

    private MapFault? CheckRoad()
    {
        try
        {
            draft.RefreshRoads();
            return null;
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, "the roads of the map cannot be found");
            return new("道路检测错误");
        }
    }

    private MapFault? CheckElement()
    {
        var teamsWithSeat = new HashSet<int>();
        foreach (var element in Elements.Where(element => !MapWalls.IsGateElementId(element.Definition.Id)))
        {
            NormaliseHealth(element);
            var fault = element.Definition.Type switch
            {
                "Builds" => CheckSite(element) ?? CheckTeam(element.Detail, teamsWithSeat) ?? CheckWaves(element),
                "Elements" => CheckPath(element),
                _ => null,
            };
            if (fault is not null)
                return new(fault, element.Cell);
        }
        return null;
    }

    private static void NormaliseHealth(Placed element)
    {
        var detail = element.Detail;
        if (detail["health"] is { IsText: true, Text: "" })
            detail["health"] = 0;
        if (element.Definition.Type == "Builds" && detail.Has("allHealth"))
            detail["allHealth"] = detail["health"];
    }

    private string? CheckSite(Placed building)
    {
        var block = draft.BlockAt(building.Cell);
        switch (building.Definition.GetFeature("buildType"))
        {
            case Sites.Port when draft.IsMapEdge(building.Cell):
                return "港口不能放置在地图最边缘，请检查";
            case Sites.Port
                when block?.shape != (block is { isSpecial: true } ? BuildBlock.Shape.One : BuildBlock.Shape.Five):
                return Sites.NeedsCoast;
            case Sites.Wharf when block?.IsBerth() != true:
                return Sites.NeedsRiver;
            default:
                return draft.Roads.HasRoad(building.Cell) ? null : "该建筑未链接其他建筑，请检查";
        }
    }

    private static string? CheckTeam(Json detail, HashSet<int> teamsWithSeat)
    {
        if (detail.Has("group") && detail["group"].Int < 1)
            return "该建筑必须选择队伍，请检查";
        return detail["groupOnly"].Int == 1 && !teamsWithSeat.Add(detail["group"].Int)
            ? "该建筑同队伍只能有一个，请检查"
            : null;
    }

    /// <summary>The waves of a team's great base march to another one.</summary>
    private string? CheckWaves(Placed building)
    {
        const string GreatBase = "bigBase";
        if (building.Definition.Key != GreatBase)
            return null;
        foreach (var path in building.Detail["allPositions"])
        {
            if (MapPaths.Parse(path.Text) is not [.., var goal] nodes)
                return "基地路径设置错误，请检查";
            if (MapPaths.Follow(draft.Roads, nodes) is null)
                return "基地路径有变动，请重新设置";
            if (MapElements.DefinitionOf(draft.Elements.GetElementInfo(goal))?.Key != GreatBase)
                return "基地的路径终点必须是基地，请重新设置";
        }
        return null;
    }

    private string? CheckPath(Placed element)
    {
        if (!element.Detail.Has("positions"))
            return null;
        if (MapPaths.Parse(element.Detail["positions"].Text) is not { } nodes)
            return "该元素路径设置错误，请检查";
        if (nodes.Length == 0)
            return "该元素未设置路径，请检查";
        if (MapPaths.Follow(draft.Roads, nodes) is not { } way)
            return "该元素路径有变动，请重新设置";
        return way.Contains(element.Cell) ? null : "该元素需要放置在路径上，请检查";
    }

    private MapFault? CheckSeats() => IsVersus && Sides().Count < 2 ? new("非单人模式需设置其他势力，请检查") : null;

    /// <summary>
    /// Whoever cannot be reached can never be beaten, and the battle would not end. Roads lead both ways, so what one capital reaches,
    /// all reach.
    /// </summary>
    private MapFault? CheckWays()
    {
        if (Buildings.FirstOrDefault(building => building.IsCapital) is not { } start)
            return null;
        var rebellions = draft
            .Events.All.Where(evt => evt["actionParams"][0].Text == "Rebellion")
            .Select(evt => evt["target"]["position"].Text)
            .ToHashSet();
        var apart = Buildings.FirstOrDefault(building => HasToFall(building) && !IsReached(building.Cell));
        return apart is null ? null : new("EDITOR_OUT_OF_REACH", apart.Cell);

        bool HasToFall(Placed building) =>
            building.IsCapital
            || building.Detail["defaultIdentity"].Int == Rebel
            || rebellions.Contains(MathTools.ToString(building.Cell));

        bool IsReached(Vector2Int cell) => cell == start.Cell || draft.Roads.FindPath(start.Cell, cell).Length > 0;
    }

    /// <summary>Names an event of the map, as they are listed, whose building is gone.</summary>
    private MapFault? CheckEvents()
    {
        var ofTheMap = draft.Events.All.Where(evt => evt["source"]["position"].Text.Length == 0).ToList();
        var lost = ofTheMap.FindIndex(evt => evt["target"].Exists && !IsOnTheMap(evt["target"]["position"].Text));
        return lost < 0 ? null : new("EDITOR_EVENT_WITHOUT_TARGET", Number: lost + 1);

        bool IsOnTheMap(string place) =>
            MapPaths.ParseCell(place) is { } cell && draft.Elements.GetElementInfo(cell) is not null;
    }

    private MapFault? CheckBattle()
    {
        if ((CheckCapitals() ?? CheckFirstSide()) is { } fault)
            return fault;
        var hasRebels = Elements.Any(element => element.Detail["defaultIdentity"].Int == Rebel);
        var sides = Sides();
        var fightsRebels = hasRebels && (IsForOne || sides.Count > 1 || TeamOf(sides[0]) == 0);
        var hasOpponent = fightsRebels || sides.CountBy(Camp).Count() > 1;
        if (hasOpponent)
            return CheckEverySideHasACapital();
        return new(IsForOne ? "单人模式需设置叛军或敌对势力，请检查" : "非单人模式需设置敌对势力，请检查");
    }

    private MapFault? CheckFight()
    {
        if (!data["target"].Exists)
            return new("争夺战未设置目标，请检查");
        var cell = MapPaths.ParseCell(data["target"].Text);
        if (cell is null || draft.Elements.GetElementInfo(cell.Value) is not { } target)
            return new("争夺战目标设置错误，请检查");
        if (target["detail"]["defaultIdentity"].Int != Rebel)
            return new("目标需设置为叛军，请检查", cell);
        return CheckCapitals() ?? CheckSides();
    }

    private MapFault? CheckDefend()
    {
        if (CheckCapitals() is { } fault)
            return fault;
        var gates = Elements
            .Where(element => element.Definition is { Type: "Elements", Key: "call" or "callBoss" })
            .ToList();
        if (gates.Count == 0)
            return new("防守战未设置召唤点，请检查");
        return CheckSides() ?? CheckEnd(gates);
    }

    /// <summary>A defence ends when the capital falls: the waves have to come there, or somebody else to attack it.</summary>
    private MapFault? CheckEnd(List<Placed> gates)
    {
        var reached = gates.SelectMany(gate => MapPaths.Parse(gate.Detail["positions"].Text) ?? []).ToHashSet();
        var canEnd =
            Buildings.Any(building => building.IsCapital && reached.Contains(building.Cell))
            || Buildings.Any(building => building.Detail["defaultIdentity"].Int > 0)
            || draft.Events.All.Any(evt => evt["actionParams"][0].Text is "Rebellion" or "Sacrifice")
            || Sides().Count > 1;
        return canEnd ? null : new("EDITOR_WAVES_MISS_CAPITAL", gates[0].Cell);
    }

    /// <summary>Every capital has an owner, and nobody has two.</summary>
    private MapFault? CheckCapitals()
    {
        var owners = new HashSet<int>();
        foreach (var capital in Buildings.Where(building => building.IsCapital))
        {
            if (capital.Identity == 0)
                return new("该基地未设置身份，请检查", capital.Cell);
            if (!owners.Add(capital.Identity))
                return new("一个玩家不可设置多个基地，请检查", capital.Cell);
        }
        return null;
    }

    private MapFault? CheckSides()
    {
        if (CheckFirstSide() is { } fault)
            return fault;
        return IsForOne || Sides().Count > 1 ? CheckEverySideHasACapital() : new("非单人模式需设置其他势力，请检查");
    }

    private MapFault? CheckFirstSide() => Sides().Exists(side => side.Key == 1) ? null : new(NoCapital);

    private MapFault? CheckEverySideHasACapital()
    {
        if (Sides().Find(side => !side.Any(building => building.IsCapital)) is not { } sideWithoutCapital)
            return null;
        var key = sideWithoutCapital.Key == 1 ? NoCapital : "未设置电脑{0}基地，请检查";
        return new(key, sideWithoutCapital.First().Cell, Number: sideWithoutCapital.Key - 1);
    }

    /// <summary>0 for a side without one.</summary>
    private static int TeamOf(IGrouping<int, Placed> side) =>
        side.Max(building => building.Detail["player"]["group"].Int);

    /// <summary>Partners are one camp. A side without a team is one by itself.</summary>
    private static (int Team, int Side) Camp(IGrouping<int, Placed> side) =>
        TeamOf(side) is > 0 and var team ? (team, 0) : (0, side.Key);

    /// <summary>The buildings of each side, in the order in which the sides are met.</summary>
    private List<IGrouping<int, Placed>> Sides() =>
        [.. Buildings.Where(building => building.Identity != 0).GroupBy(building => building.Identity)];
}
