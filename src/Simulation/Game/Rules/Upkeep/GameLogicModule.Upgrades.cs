namespace Game;

using Core.Basics;
using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>Building upgrades and strengthening, both paid with troops, and the end of temporary forms.</summary>
public partial class GameLogicModule
{
    /// <summary>The buff that keeps a building in its temporary form.</summary>
    private const int ChangeBuildBuffDefine = 13;
    internal const int MaxBuildLevel = 3;

    public bool CanChangeBuild(GameBuild b, string type) =>
        _gameDefineModule.GetBuild(type) is { } row && b.BattleProp.Health >= Price(row);

    /// <summary>The cost in troops of changing to this kind of building.</summary>
    internal static int Price(BuildDefine row) => row.Levels[0].Attr.Need;

    public void TryChangeBuild(GameBuild b, string type)
    {
        if (!CanChangeBuild(b, type))
            return;
        var row = _gameDefineModule.GetBuild(type)!;
        var report = Changed(DefineType.Key, b.MapProp.Key);
        report.AddField(DefineType.Health, b.BattleProp.Health);
        report.AddField(DefineType.StrengthenId, b.strengthenId);
        ChangeKind(b, row);
        b.BattleProp.Health -= Price(row);
        b.strengthenId = 0;
        ReportUpgrade(b, report);
    }

    public bool CanPowerBuild(GameBuild b)
    {
        var id = StrengtheningFor(b);
        return id > 0 && b.BattleProp.Health >= _gameDefineModule.GetStrengthenConsume(id);
    }

    /// <summary>
    /// The strengthening that the owner chose for this kind of building; 0 if it cannot be strengthened.
    /// </summary>
    internal static int StrengtheningFor(GameBuild b) =>
        b.strengthenId < 1 && b.ParentLevel >= MaxBuildLevel && b.Account is GameAccount owner
            ? owner.strengthenMap.GetValueOrDefault(b.MapProp.Key)
            : 0;

    public void TryPowerBuild(GameBuild b)
    {
        if (!CanPowerBuild(b))
            return;
        var report = Changed(DefineType.Health, b.BattleProp.Health);
        report.AddField(DefineType.StrengthenId, b.strengthenId);
        b.strengthenId = StrengtheningFor(b);
        b.BattleProp.Health -= _gameDefineModule.GetStrengthenConsume(b.strengthenId);
        ReportUpgrade(b, report);
    }

    /// <summary>True if "upgrade all" would change a building.</summary>
    public bool CanAutoUpgradeBuilds(int pid) =>
        GetPlayer(pid) is { } player
        && player.buildList.Exists(b =>
            MayUpgrade(player, b) && (DefaultNextOf(b) is { } next ? CanChangeBuild(b, next) : CanPowerBuild(b))
        );

    internal string? DefaultNextOf(GameBuild b) => _gameDefineModule.GetBuild(b)?.DefaultNext;

    /// <summary>Upgrades by one step every building of the side that can pay for it.</summary>
    public string AutoUpgradeBuildsAction(int pid)
    {
        if (GetPlayer(pid) is not { } player)
            return "";
        foreach (var b in player.buildList.ToArray())
        {
            if (!MayUpgrade(player, b))
                continue;
            if (DefaultNextOf(b) is { } next)
                TryChangeBuild(b, next);
            else
                TryPowerBuild(b);
        }
        return "";
    }

    /// <summary>A building whose key equals its family is a ruin, which its owner builds upon by hand.</summary>
    private static bool MayUpgrade(GamePlayer player, GameBuild b) =>
        b.Account == player.account && !b.IsFixed && b.ParentKey != b.MapProp.Key;

    /// <summary>Raises a rebel camp by one level.</summary>
    public void UpdateLevel(GameBuild b)
    {
        if (b.ParentLevel >= MaxBuildLevel || _gameDefineModule.GetBuild(b.ParentKey, b.ParentLevel + 1) is not { } row)
            return;
        var report = Changed(DefineType.Key, b.MapProp.Key);
        ChangeKind(b, row);
        b.LastBuildTime = GameTime;
        ReportUpgrade(b, report);
    }

    public static bool HasBuffWithDefine(GameBuild b, int define) => FindBuff(b, define).Buff is not null;

    /// <summary>In game time; 0 if the building has none.</summary>
    public static int EndOfTemporaryForm(GameBuild b) => FindBuff(b, ChangeBuildBuffDefine).Time;

    private static BuffInfo FindBuff(GameBuild b, int define) =>
        b.AbilityProp.BuffAbilityExtend.List.Find(info => info.Buff?.define == define);

    /// <summary>Restores the form that a building had before a direct changed it.</summary>
    public void RevertCustomBuild(GameBuild b)
    {
        if (b.ParentKey != BuildFamily.Custom)
            return;
        var originKey = b.customOriginKey is { Length: > 0 } ? b.customOriginKey : "house";
        if (_gameDefineModule.GetBuild(originKey) is not { } row)
            return;

        var report = Changed(DefineType.Key, b.MapProp.Key);
        report.AddField(DefineType.StrengthenId, b.strengthenId);
        report.AddField(DefineType.ToolId, b.toolId);
        b.MapProp.Key = row.Key;
        b.ParentKey = b.customOriginParentKey is { Length: > 0 } family ? family : row.ParentKey;
        b.ParentLevel = b.customOriginParentLevel != 0 ? b.customOriginParentLevel : row.ParentLevel;
        // A badge installed in the temporary form returns to its owner.
        GiveBackBadge(b, GetPlayer(b.Account));
        b.strengthenId = b.customOriginStrengthenId;
        b.toolId = b.customOriginToolId;

        b.customOriginKey = "";
        b.customOriginParentKey = "";
        b.customOriginParentLevel = 0;
        b.customOriginStrengthenId = 0;
        b.customOriginToolId = 0;
        b.customOriginRecoveryValue = 0;
        b.AbilityProp.BuffAbilityExtend.Remove(FindBuff(b, ChangeBuildBuffDefine).BuffId);
        report.AddExtend(DefineType.BuffAbilityExtend);
        ReportUpgrade(b, report);
    }
}
