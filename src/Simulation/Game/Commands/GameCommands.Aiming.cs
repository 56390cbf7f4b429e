namespace Game;

using Core;
using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;
using static Game.GameLogicModule;

/// <summary>
/// Whether a skill, item or card would do anything where it is aimed. Commands ask before they pay, the HUD while the
/// player still drags, and computer players before they choose.
/// </summary>
public sealed partial class GameCommands
{
    private const string AimsAtRoad = "请拖到道路上";
    private const string AimsAtOwnRoad = "请拖到己方领地内的道路上";
    private const string AimsAtOwn = "请拖到己方建筑上";
    private const string AimsAtEnemy = "请拖到敌方建筑上";

    /// <summary>The sentence that refuses the aim; empty if the direct would act there.</summary>
    /// <param name="place">as in the commands: a cell, or the id of a building or a troop</param>
    public string RefuseAim(GamePlayer player, int directId, byte dataType, object? place)
    {
        if (rules.Tables.GetDirect(directId) is not { } direct || player.baseBuild is not { } source)
            return InvalidStatus;
        if (!rules.Centre.CanExecuteDirect(direct, source))
            return "技能还在冷却";
        return dataType switch
        {
            DefineType.NodeByte when place is byte[] cell => RefuseCell(
                direct,
                source,
                SerializeByte.Byte2Vector(cell)
            ),
            DefineType.BuildByte when rules.FindBuild(place) is { } build => RefuseTarget(direct, source, build),
            DefineType.UnitByte when rules.FindUnit(place) is { } unit => RefuseTarget(direct, source, unit),
            _ when !rules.BuildList.Any(build => RefuseTarget(direct, source, build).Length == 0) =>
                "目前没有可用的目标建筑",
            _ => RefuseSide(direct),
        };
    }

    private string UseSkillAction(GamePlayer player, int directId, byte dataType, object? place)
    {
        var refusal = RefuseAim(player, directId, dataType, place);
        if (refusal.Length == 0)
            rules.ExecuteDirect(player.id, directId, dataType, place);
        return refusal;
    }

    private static string RefuseSide(DirectDefine direct) =>
        direct.TargetIdentity.HasFlag(TargetIdentityDefine.Enemy) ? AimsAtEnemy : AimsAtOwn;

    private string RefuseCell(DirectDefine direct, GameBuild source, Vector2Int cell)
    {
        if (direct.Mode == DirectMode.Create || rules.Centre.GetDirectAreaSetting(direct) is not null)
        {
            var isPlaced = direct.TargetMode == TargetModeDefine.Single;
            if (isPlaced && !IsOwnRoad(source, cell))
                return AimsAtOwnRoad;
            return rules.Roads.IsOnRoad(cell) ? "" : AimsAtRoad;
        }
        var targets = direct.TargetMode == TargetModeDefine.Range ? rules.FindTargets(source, cell, direct) : [];
        if (targets.Count == 0)
            return RefuseNobody(direct);
        var refusals = targets.Select(target => RefuseEffect(direct, source, target)).ToArray();
        return refusals.Contains("") ? "" : refusals[0];
    }

    /// <summary>Things are put on the roads of the side's own land, and never into a building.</summary>
    internal bool IsOwnRoad(GameBuild source, Vector2Int cell)
    {
        if (!rules.Roads.IsOnRoad(cell) || rules.FindBuild(cell) is not null)
            return false;
        return rules.Roads.GetLand(cell) is { } centre
            ? rules.FindBuild(centre)?.IsSelf(source) == true
            : !rules.Roads.HasLand;
    }

    private static string RefuseNobody(DirectDefine direct)
    {
        if (!direct.TargetIdentity.HasFlag(TargetIdentityDefine.Enemy))
            return "附近没有己方建筑";
        return direct.ValidTargetType(DefineType.UnitByte) ? "附近没有敌军" : "附近没有敌方建筑";
    }

    private string RefuseTarget(DirectDefine direct, GameBuild source, CoreData target)
    {
        if (!direct.ValidIdentity(source, target))
            return RefuseSide(direct);
        if (!direct.ValidCustomTarget(source, target))
            return "对这种建筑不起作用";
        return RefuseEffect(direct, source, target);
    }

    /// <summary>Refuses to kill troops where there are none, to add some where there is no room, and the like.</summary>
    private string RefuseEffect(DirectDefine direct, GameBuild source, CoreData target)
    {
        if (target is not GameBuild build)
            return "";
        if (direct is { Mode: DirectMode.Custom, Default: [_, _, "reduceLevel", ..] })
            return rules.LowerForm(build) is null && build.strengthenId == 0 ? "它已是最低等级" : "";
        if (rules.Tables.DefineModule?.Get<BuffDefine>(rules.Centre.GetDirectBuffId(direct)) is { } buff)
            return ChangesProductionOnly(buff) && !build.ProducesTroops ? "它不产生兵力" : "";
        if (rules.Centre.GetDirectSkillId(direct) == 0)
            return "";
        // Nobody is there to be hit, or to be joined by others.
        if ((build.IsEnemy(source) ? DefendersOf(build) : build.BattleProp.Health) < 1)
            return "那里没有驻军";
        if (build.IsEnemy(source))
            return "";
        return build.BattleProp.Health >= rules.GetAllHealth(build) ? "它的兵力已满" : "";
    }

    private bool ChangesProductionOnly(BuffDefine buff) =>
        buff.attrEffect is [var effect]
        && rules.Tables.DefineModule!.GetAttrById(effect.index)?.refInfo.key == GAME_OBJECT_ATTR.RecoverySpeedChange;
}
