namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;
using static Game.GameLogicModule;

/// <summary>
/// Commands that repair, convert, strengthen and upgrade buildings. All are paid with troops from the garrison.
/// </summary>
public sealed partial class GameCommands
{
    private string RepairAction(GamePlayer player, GameBuild build)
    {
        if (!Owns(player, build))
            return Refused;
        var levels = rules.Tables.GetBuild(build.MapProp.Key)!.Levels;
        if (levels[1].RecoverTime == 0)
            return "禁止维修";
        if (rules.GameTime - build.LastRecoveryTime < levels[1].RecoverTime)
            return "正在维修";
        if (build.BattleProp.Health < levels[0].Attr.Need)
            return NoTroops;
        build.LastRecoveryTime = rules.GameTime;
        var report = Changed(DefineType.Health, build.BattleProp.Health);
        build.BattleProp.Health -= levels[0].Attr.Need;
        rules.UpdateBuild(build, report);
        rules.MessageBuild(build, NewMessage(MessageEvent.Build));
        return "";
    }

    private string ChangeBuildAction(GamePlayer player, GameBuild build, string type)
    {
        if (!Owns(player, build))
            return Refused;
        if (!rules.Tables.Has<BuildDefine>(type))
            throw new ArgumentException($"there is no building \"{type}\"");
        if (!rules.CanChangeBuild(build, type))
            return NoTroops;
        rules.TryChangeBuild(build, type);
        return "";
    }

    private string PowerBuildAction(GamePlayer player, GameBuild build)
    {
        if (!Owns(player, build))
            return Refused;
        if (build.strengthenId > 0)
            return InvalidOperation;
        if (build.ParentLevel < MaxBuildLevel)
            return "禁止强化";
        if (StrengtheningFor(build) == 0)
            return "未配置强化";
        if (!rules.CanPowerBuild(build))
            return NoTroops;
        rules.TryPowerBuild(build);
        return "";
    }

    private string LevelUpBuildAction(GamePlayer player, GameBuild build)
    {
        if (!Owns(player, build))
            return Refused;
        if (
            build.ParentLevel >= MaxBuildLevel
            || rules.Tables.GetBuild(build.ParentKey, build.ParentLevel + 1) is not { } row
        )
        {
            return "已达最高等级";
        }
        if (build.BattleProp.Health < Price(row))
            return NoTroops;
        var report = Changed(DefineType.Key, build.MapProp.Key);
        report.AddField(DefineType.Health, build.BattleProp.Health);
        SetKind(build, row);
        if (build == player.baseBuild)
            rules.UpdateBaseLevel(build, row);
        build.LastBuildTime = rules.GameTime;
        build.BattleProp.Health -= Price(row);
        rules.ReportUpgrade(build, report);
        return "";
    }
}
