namespace Game.Spaces;

using System.Numerics;
using Game.Elements;
using global::Core.Defines;
using Hexmarch;
using Kiv;
using project.game.component;

// What lies under a point of the screen.
public partial class CoreUISpace
{
    /// <summary>How far from its centre a building is still picked, in world units for each unit of zoom.</summary>
    public float buildRange = 0.9f;

    /// <summary>The building as the HUD reads it.</summary>
    public static Json GetBuildInfo(BuildElement b)
    {
        var state = b.State;
        var order = state.OwnOrder;
        var ownerBuildings = Map.Builds.Count(other => other.State.Account == state.Account);
        return Json.Object()
            .With("id", CellText(b))
            .With("key", state.Key)
            .With("parentKey", state.Family)
            .With("status", $"{state.Status}")
            .With("health", state.Health)
            .With("room", state.OwnRoom)
            .With("level", state.Level)
            .With("isSelf", state.Relation == Relation.Self)
            .With("isPartner", state.Relation == Relation.Partner)
            .With("isEnemy", !IsOwnSide(b))
            .With("isAuto", order is not null)
            .With("isPower", state.StrengthenId > 0)
            .With("num", state.Account is null ? 0 : ownerBuildings)
            .With("value", b.GetValue())
            .With("heroes", Json.List(b.ShowHealth() ? state.Heroes.Select(key => (Json)key) : []))
            .With("toolId", state.ToolId)
            .With(BuildMenu.FORM_ENDS, state.FormEnds)
            .With("notUpgradable", state.Attr.NotUpgradable)
            .With("notControl", state.Attr.NotControl)
            .With("fixedLevel", state.Attr.FixedLevel)
            .With("autoType", order is null ? "none" : $"{order.Value.Type}")
            .With("autoValue", order?.Value ?? 0);
    }

    private static bool IsOwnSide(BuildElement build) => build.State.Relation is Relation.Self or Relation.Partner;

    private static string CellText(BuildElement build) => MathTools.ToString(build.Offset);

    private static GridInfo? InfoAt(Vector3 point) => Map.Get(HexCube.FromPosition(point).ToOffset());

    private static bool IsInMap(Vector3 point) => InfoAt(point) is { } info && AreaService.single.IsArea(info.offset);

    /// <summary>The place of the map that is seen at this pixel, at height 0.</summary>
    private Vector3 GetRealPoint(float x, float y)
    {
        var ray = View.Camera.ToRay(new(x, y));
        var point = ray.MeetsGround() ?? ray.Origin;
        // A hill is seen in front of the level ground behind it. The table view is flat.
        if (!View.IsTable)
            point = ray.MeetsGround(TerrainHeight.Y(point)) ?? point;
        return point with { Y = 0 };
    }

    /// <summary>
    /// The same for picking a building: a pixel on its model or its plate gives the building's cell, not the ground
    /// behind it.
    /// </summary>
    private Vector3 GetBuildingPoint(float x, float y)
    {
        var point = GetRealPoint(x, y);
        if (!View.IsTable && InfoAt(point)?.buildElement is not null)
            return point;
        var covering = Map.Builds.FirstOrDefault(build => build.Panel?.Covers(new(x, y), View.Camera) == true);
        return covering is null ? point : Cells.Centre(covering.Offset) with { Y = 0 };
    }

    /// <summary>
    /// The same for aiming at the ground: a pixel on a number gives the place of the enemy's army or of the building that it
    /// counts. The number of an army may have moved aside, and that of a building stands over cells behind it.
    /// </summary>
    private Vector3 GetAimedPoint(float x, float y)
    {
        var pixel = new Vector2(x, y);
        var army = _direct.ValidTargetType(DefineType.UnitByte)
            ? Map.Units.FirstOrDefault(unit => !unit.State.IsOnLocalSide && unit.Panel?.Covers(pixel) == true)
            : null;
        if (army is not null)
            return army.GetRealPosition() with { Y = 0 };
        var build = _direct.ValidTargetType(DefineType.BuildByte)
            ? Map.Builds.FirstOrDefault(build => build.Panel?.CoversWithNumber(pixel) == true)
            : null;
        return build is null ? GetRealPoint(x, y) : Cells.Centre(build.Offset) with { Y = 0 };
    }

    /// <summary>
    /// In the near view only adjacent cells pick a building; in the other views its whole territory does.
    /// </summary>
    private BuildElement? GetElement(Vector3 point)
    {
        if (InfoAt(point) is not { } info)
            return null;
        if (_showMode != ShowMode.Default)
            return info.buildElement ?? (AreaService.single.IsArea(info.offset) ? Map.FindOwner(info.offset) : null);
        return info.buildElement ?? FindElement(info, point);
    }

    private BuildElement? FindElement(GridInfo info, Vector3 point)
    {
        var reach = buildRange * SystemInput.process;
        return HexCube
            .DistanceRing(info.offset, 1)
            .Where(cell => Vector3.Distance(Cells.Centre(cell), point) < reach)
            .Select(Map.FindBuild)
            .FirstOrDefault(build => build is not null);
    }
}
