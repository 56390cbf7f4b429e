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
    /// <summary>
    /// The sentence that refuses to repair a gate's walls whatever is paid; empty if it can be done. Its menu shows it too.
    /// </summary>
    public string RefuseRepair(GamePlayer player, GameBuild build)
    {
        if (!Owns(player, build))
            return Refused;
        var repairTime = rules.Tables.GetBuild(build.MapProp.Key)!.Levels[1].RecoverTime;
        if (repairTime == 0 || build.BattleProp.ShieldHealth >= build.BattleProp.AllShieldHealth)
            return "禁止维修";
        if (build.LastRecoveryTime > 0 && rules.GameTime - build.LastRecoveryTime < repairTime)
            return "正在维修";
        return "";
    }

    private string RepairAction(GamePlayer player, GameBuild build)
    {
        if (RefuseRepair(player, build) is { Length: > 0 } refusal)
            return refusal;
        var price = Price(rules.Tables.GetBuild(build.MapProp.Key)!);
        if (build.BattleProp.Health < price)
            return NoTroops;
        build.LastRecoveryTime = rules.GameTime;
        var report = Changed(DefineType.Health, build.BattleProp.Health);
        build.BattleProp.Health -= price;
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
        rules.ChangeKind(build, row);
        build.LastBuildTime = rules.GameTime;
        build.BattleProp.Health -= Price(row);
        rules.ReportUpgrade(build, report);
        return "";
    }
}
