namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>
/// Buildings take other forms: better ones and strengthened ones for troops, and some only for a while.
/// </summary>
public partial class GameLogicModule
{
    /// <summary>The buff that holds a building in another form.</summary>
    private const int ChangeBuildBuffDefine = 13;
    private const int HighestLevel = 3;

    /// <summary>
    /// What buildings usually become, for "upgrade all" and computer players; the best of a family are strengthened.
    /// </summary>
    internal static string? NextForm(string key) =>
        key switch
        {
            "camp" => "fort",
            "fort" => "castle",
            "house" => "flat",
            "flat" => "mansion",
            "guard" => "watch",
            _ => null,
        };

    private static bool IsBestForm(string key) =>
        key is "castle" or "mansion" or "cannon" or "arrow" or "bunker" or "ground";

    public bool CanChangeBuild(GameBuild b, string type) =>
        _gameDefineModule.GetBuild(type) is { } row && b.BattleProp.Health >= Price(row);

    /// <summary>The troops that it costs to become this kind of building.</summary>
    private static int Price(BuildDefine row) => row.Levels[0].Attr.Need;

    public void TryChangeBuild(GameBuild b, string type)
    {
        if (!CanChangeBuild(b, type))
            return;
        var row = _gameDefineModule.GetBuild(type)!;
        var report = Changed(DefineType.Key, b.MapProp.Key);
        report.AddField(DefineType.Health, b.BattleProp.Health);
        report.AddField(DefineType.StrengthenId, b.strengthenId);
        Become(b, row);
        b.BattleProp.Health -= Price(row);
        b.strengthenId = 0;
        ReportUpgrade(b, report);
    }

    public bool CanPowerBuild(GameBuild b) =>
        StrengtheningFor(b) is var id and > 0 && b.BattleProp.Health >= _gameDefineModule.GetStrengthenConsume(id);

    /// <summary>What its owner has chosen for buildings of this kind; 0 when the building cannot have it.</summary>
    private static int StrengtheningFor(GameBuild b) =>
        b.strengthenId < 1 && b.ParentLevel >= HighestLevel && b.Account is GameAccount owner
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

    /// <summary>The view asks whether to offer the upgrade of all.</summary>
    public bool CanAutoUpgradeBuilds(int pid) =>
        GetPlayer(pid) is { } player
        && player.buildList.Exists(b =>
            MayUpgrade(player, b)
            && (
                NextForm(b.MapProp.Key) is { } next
                    ? CanChangeBuild(b, next)
                    : IsBestForm(b.MapProp.Key) && CanPowerBuild(b)
            )
        );

    /// <summary>The command: one step for every building of the side that has the troops for it.</summary>
    public string AutoUpgradeBuildsAction(int pid)
    {
        var player = GetPlayer(pid);
        foreach (var b in player?.buildList.ToArray() ?? [])
        {
            if (!MayUpgrade(player!, b))
                continue;
            if (NextForm(b.MapProp.Key) is { } next)
                TryChangeBuild(b, next);
            else if (IsBestForm(b.MapProp.Key))
                TryPowerBuild(b);
        }
        return "";
    }

    /// <summary>The first of a family is a ruin that a player chooses to build upon himself.</summary>
    private static bool MayUpgrade(GamePlayer player, GameBuild b) =>
        b.Account == player.account && !b.AbilityProp.Attr.FixedLevel && b.ParentKey != b.MapProp.Key;

    /// <summary>Rebels rise by themselves.</summary>
    public void UpdateLevel(GameBuild b)
    {
        if (b.ParentLevel >= HighestLevel || _gameDefineModule.GetBuild(b.ParentKey, b.ParentLevel + 1) is not { } row)
            return;
        var report = Changed(DefineType.Key, b.MapProp.Key);
        Become(b, row);
        b.LastBuildTime = GameTime;
        ReportUpgrade(b, report);
    }

    public bool HasBuffWithDefine(GameBuild b, int define)
    {
        foreach (var info in b.AbilityProp.BuffAbilityExtend.List)
        {
            if (info.Buff?.define == define)
                return true;
        }

        return false;
    }

    /// <summary>The building is again what it was before a direct changed it.</summary>
    public void RevertCustomBuild(GameBuild b)
    {
        if (
            b.ParentKey != BuildFamily.Custom
            || _gameDefineModule.GetBuild(b.customOriginKey is { Length: > 0 } origin ? origin : "house") is not { } row
        )
        {
            return;
        }

        var report = Changed(DefineType.Key, b.MapProp.Key);
        report.AddField(DefineType.StrengthenId, b.strengthenId);
        report.AddField(DefineType.ToolId, b.toolId);
        b.MapProp.Key = row.Key;
        b.ParentKey = b.customOriginParentKey is { Length: > 0 } family ? family : row.ParentKey;
        b.ParentLevel = b.customOriginParentLevel is not 0 and var level ? level : row.ParentLevel;
        // A badge that was built in meanwhile.
        GiveBackBadge(b, GetPlayer(b.Account));
        b.strengthenId = b.customOriginStrengthenId;
        b.toolId = b.customOriginToolId;

        b.customOriginKey = b.customOriginParentKey = "";
        b.customOriginParentLevel = b.customOriginStrengthenId = b.customOriginToolId = b.customOriginRecoveryValue = 0;
        ReportUpgrade(b, report);
    }
}
