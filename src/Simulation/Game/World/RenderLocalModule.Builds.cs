namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;
using Kiv;

/// <summary>Creates the map's buildings.</summary>
public partial class RenderLocalModule
{
    private static readonly string[] Overrides = ["addValue", "attack", "allHealth", "dispatchValue", "coinValue"];
    private static readonly string[] Limits = ["fixedLevel", "notRecovery", "notUpgradable"];

    private void MakeBuild(MapElement element, DefineElement palette, GamePlayer? owner)
    {
        if (_gameDefineModule.GetBuild(palette.DataId) is not { } row)
        {
            LogMissingRow("building", palette.DataId);
            return;
        }
        var build = _gameLogicModule.MakeBuild().Set(element.Cell);
        _gameLogicModule.TryApplyAiInfinite(build, owner);
        Configure(build, element, palette, row);
        AssignOwner(build, element.Detail, owner);
        build.BattleProp.ShieldHealth = build.AbilityProp.Attr.ShieldHealth;
        if (row.ParentKey == BuildFamily.Gate)
            FillShield(build);
        _gameLogicModule.CreateBuild(build);
    }

    private static void FillShield(GameBuild gate)
    {
        // A new building's attributes have not been computed yet.
        gate.UpdateEffect(null);
        gate.BattleProp.ShieldHealth = gate.BattleProp.AllShieldHealth;
    }

    /// <summary>Sets a building's name, kind, garrison and attribute overrides.</summary>
    private void Configure(GameBuild build, MapElement element, DefineElement palette, BuildDefine row)
    {
        var detail = element.Detail;
        build.IdProp.Name = element.Name;
        build.CustomName = build.IdProp.Name.Length > 0;
        build.ActionType = detail["actionType"].Int;
        // A gate's palette entry supplies defaults for settings that the map omits.
        if (row.ParentKey == BuildFamily.Gate)
        {
            foreach (var (key, value) in palette.FeatureList)
            {
                if (key is not ("player" or "allPositions") && !detail.Has(key))
                    detail[key] = value;
            }
        }

        if (!build.CustomName)
            ApplyRowName(build, row);
        ApplyRow(build, row);
        build.Range = row.FixRange;
        build.BattleProp.Health = element.Troops;
        build.AbilityProp.Level = 1;
        if (detail["templateId"].Exists && _gameDefineModule.GetBuildTemplate(detail["templateId"].Int) is { } template)
        {
            build.Template = template;
            if (template.CharacterId >= 1)
            {
                build.characterId = template.CharacterId;
                build.characterLevel = template.CharacterLevel;
            }
        }
        build.allPositions.AddRange(element.Ways);
        build.Effect = OwnEffect(element, build);
    }

    /// <summary>Gives a building to its team or side, and registers it if it is the side's base.</summary>
    private void AssignOwner(GameBuild build, Json detail, GamePlayer? owner)
    {
        build.MapProp.Identity = detail["identity"].Int;
        build.MapProp.Group = detail["group"].Int;
        if (detail["group"].Int > 0)
        {
            var holder = HolderOf(detail["group"].Int, build.GetPosition());
            GiveTo(build, holder);
            if (detail["groupOnly"].Exists && !holder.isPlayer)
                holder.baseBuild = build;
        }
        if (detail["identity"].Exists)
            build.FixIdentity = build.GetIdentity();
        if (owner is not null)
            GiveTo(build, owner);
        var identity = build.GetIdentity();
        if (identity is < 1 or Rebel or Npc)
            return;
        if (_gameLogicModule.GetPlayer(identity) is not { } side)
        {
            LogTools.Error(
                "[RenderLocalModule] GetPlayer({0}) is null, ParentKey={1}, playerCount={2}",
                [identity, build.ParentKey, _gameLogicModule.PlayerList.Count]
            );
        }
        else if (build.ParentKey == BuildFamily.Base)
        {
            MakeBase(side, build);
        }
    }

    /// <summary>
    /// What a team holds together stands in the corner of one of its seats. A room may have given that seat another team, or
    /// none: the building is theirs, and that of a seat without a team is its own.
    /// </summary>
    private GamePlayer HolderOf(int team, Vector2Int cell)
    {
        var seat = SeatBeside(team, cell) is { } corner ? _gameLogicModule.GetPlayer(corner.Identity) : null;
        if (seat is not null && seat.GetGroup() == 0)
            return seat;
        return _gameLogicModule.GetGroupPlayer(seat?.GetGroup() ?? team);
    }

    /// <summary>
    /// The nearest of the seats to which the map gives this team. If it gives it to none, the nearest of all, unless the cell
    /// lies half-way between several.
    /// </summary>
    private Seat? SeatBeside(int team, Vector2Int cell)
    {
        var members = _seats.FindAll(seat => seat.Team == team);
        if (members.Count > 0)
            return members.MinBy(seat => HexCube.Distance(seat.Cell, cell));
        var nearest = _seats.GroupBy(seat => HexCube.Distance(seat.Cell, cell)).MinBy(seats => seats.Key);
        return nearest?.Count() == 1 ? nearest.First() : null;
    }

    /// <summary>The attribute overrides that the map gives this building.</summary>
    private StrategyEffect OwnEffect(MapElement element, GameBuild build)
    {
        var detail = element.Detail;
        var effect = new StrategyEffect(_gameDefineModule.DefineModule);
        foreach (var key in Overrides)
        {
            if (detail[key].Exists)
                effect.Attrs[key] = detail[key].Int;
        }

        if (detail["shieldHealth"].Exists)
            effect.Attrs["allShieldHealth"] = Math.Abs(detail["shieldHealth"].Int);
        if (detail["notControl"].Flag)
        {
            effect.Attrs["notControl"] = 1;
            build.FixParentKey = build.ParentKey;
        }
        foreach (var key in Limits)
        {
            if (detail[key].Flag)
                effect.Attrs[key] = 1;
        }

        return effect;
    }
}
