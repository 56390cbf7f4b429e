namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;
using Kiv;

/// <summary>The buildings of the map.</summary>
public partial class RenderLocalModule
{
    private static readonly string[] Overrides = ["addValue", "attack", "allHealth", "dispatchValue", "coinValue"];
    private static readonly string[] Limits = ["fixedLevel", "notRecovery", "notUpgradable"];

    private void MakeBuild(MapElement element, DefineElement palette, GamePlayer? owner)
    {
        if (_gameDefineModule.GetBuild(palette.DataId) is not { } row)
        {
            LeaveOut("building", palette.DataId);
            return;
        }
        var build = _gameLogicModule.MakeBuild().Set(element.Cell);
        _gameLogicModule.TryApplyAiInfinite(build, owner);
        Furnish(build, element, palette, row);
        Assign(build, element.Detail, owner);
        build.BattleProp.ShieldHealth = build.AbilityProp.Attr.ShieldHealth;
        if (row.ParentKey == BuildFamily.Gate)
            RaiseWalls(build);
        _gameLogicModule.CreateBuild(build);
    }

    private static void RaiseWalls(GameBuild gate)
    {
        // The attributes of a new building have not been added up yet.
        gate.UpdateEffect(null);
        gate.BattleProp.ShieldHealth = gate.BattleProp.AllShieldHealth;
    }

    /// <summary>What the building is and what stands in it.</summary>
    private void Furnish(GameBuild build, MapElement element, DefineElement palette, BuildDefine row)
    {
        var detail = element.Detail;
        build.IdProp.Name = detail["name"].Text;
        build.CustomName = build.IdProp.Name.Length > 0;
        build.ActionType = detail["actionType"].Int;
        // A gate brings settings of its own for what the map leaves open.
        if (row.ParentKey == BuildFamily.Gate)
        {
            foreach (var (key, value) in palette.FeatureList)
            {
                if (key is not ("player" or "allPositions") && !detail.Has(key))
                    detail[key] = value;
            }
        }

        if (!build.CustomName)
            TakeRowName(build, row);
        TakeRow(build, row);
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

    /// <summary>Whose it is: a team's, a side's or nobody's. The base of a side decides over it.</summary>
    private void Assign(GameBuild build, Json detail, GamePlayer? owner)
    {
        build.MapProp.Identity = detail["identity"].Int;
        build.MapProp.Group = detail["group"].Int;
        if (detail["group"].Int > 0)
        {
            var team = _gameLogicModule.GetGroupPlayer(detail["group"].Int);
            GiveTo(build, team);
            if (detail["groupOnly"].Exists)
                team.baseBuild = build;
        }
        if (detail["identity"].Exists)
            build.FixIdentity = build.GetIdentity();
        if (owner is not null)
            GiveTo(build, owner);
        if (build.GetIdentity() is not (>= 1 and not Rebel and not Npc and var identity))
            return;
        if (_gameLogicModule.GetPlayer(identity) is not { } side)
        {
            LogTools.Error(
                "[RenderLocalModule] GetPlayer({0}) is null, ParentKey={1}, playerCount={2}",
                [identity, build.ParentKey, _gameLogicModule.PlayerList.Count]
            );
        }
        else if (build.ParentKey == BuildFamily.Base)
            MakeBase(side, build);
    }

    /// <summary>What the map gives this very building.</summary>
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
