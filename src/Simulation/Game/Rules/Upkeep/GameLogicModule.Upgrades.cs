namespace Game;

using Core.Basics;
using Core.Defines;
using Game.Basics;
using Game.Defines;
using Kiv;

/// <summary>Building upgrades and strengthening, both paid with troops, and the end of temporary forms.</summary>
public partial class GameLogicModule
{
    /// <summary>The buff that keeps a building in its temporary form.</summary>
    private const int ChangeBuildBuffDefine = 13;
    internal const int MaxBuildLevel = 3;

    /// <summary>Enemies at this distance are seen from every building.</summary>
    private const int NearbyCells = 3;

    /// <summary>The view tells no figures then: they would hide the map.</summary>
    private bool _isUpgradingAll;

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
        GetPlayer(pid) is { } player && player.buildList.Exists(b => CanPayNext(player, b));

    private bool CanPayNext(GamePlayer player, GameBuild b) =>
        MayUpgrade(player, b) && (DefaultNextOf(b) is { } next ? CanChangeBuild(b, next) : CanPowerBuild(b));

    /// <summary>
    /// After the next upgrade the garrison would be smaller than the enemies that the building sees coming, or than those who
    /// might set out. During a siege all are needed.
    /// </summary>
    internal bool NeedsItsTroops(GameBuild b)
    {
        var price = DefaultNextOf(b) is { } next
            ? Price(_gameDefineModule.GetBuild(next)!)
            : _gameDefineModule.GetStrengthenConsume(StrengtheningFor(b));
        var left = b.BattleProp.Health - price;
        // Not even a scout may find the capital empty.
        var watch = b.ParentKey == BuildFamily.Base ? b.Capacity / 4 : 0;
        // The attackers come last: they are looked for among all troops of the map.
        return left < watch || !HoldsAgainstNeighbours(b, left) || IsBesieged(b) || left < CountAttackers(b);
    }

    /// <summary>A hero or machine is at the gates or nearly there. It costs men for as long as it stays.</summary>
    internal bool IsBesieged(GameBuild b) => AttackersInSight(b).Any(unit => unit.UnitCategory != Troops);

    /// <summary>Whether a garrison of this size could stand any single one of those who might set out against it.</summary>
    internal static bool HoldsAgainstNeighbours(GameBuild b, int troops) =>
        troops + TroopsMadeInTime(b) >= LargestArmyNear(b);

    /// <summary>About what a building makes while enemies of the neighbourhood march to it. Towers make few.</summary>
    private static int TroopsMadeInTime(GameBuild b)
    {
        const int Seconds = 40;
        return Math.Min(b.Capacity / 2, TroopQueries.Growth(b) * Seconds / 60);
    }

    /// <summary>
    /// The most that one of the hostile neighbours can send. Who loses the capital loses the match, so there it is also that of
    /// their neighbours.
    /// </summary>
    private static int LargestArmyNear(GameBuild b)
    {
        // Not with Around: searches of the computer players ask this about every building that they find.
        var near =
            b.ParentKey == BuildFamily.Base ? b.Builds.Concat(b.Builds.SelectMany(next => next.Builds)) : b.Builds;
        return near.Where(b.IsHostile).Select(ArmyOf).DefaultIfEmpty().Max();
    }

    /// <summary>The garrison of a rebels' camp stays there, however large it is.</summary>
    private static int ArmyOf(GameBuild b) => Global.IsOther(b.GetIdentity()) ? WaveOf(b) : b.BattleProp.Health;

    internal int CountAttackers(GameBuild b) => AttackersInSight(b).Sum(unit => unit.BattleProp.Health);

    private IEnumerable<GameUnit> AttackersInSight(GameBuild b)
    {
        var sight = Math.Max(NearbyCells, b.AbilityProp.View);
        return AttackersOf(b).Where(unit => HexCube.Distance(unit.GetPosition(), b.GetPosition()) <= sight);
    }

    /// <summary>All enemies who march to a building, or whose road leads through it next.</summary>
    private IEnumerable<GameUnit> AttackersOf(GameBuild b)
    {
        var place = b.GetPosition();
        return uList
            .Where(unit =>
                unit
                    is {
                        live: true,
                        status: GameUnitStatus.Moving,
                        MoveProp: { Positions: [.., var next], Plan: [.., var last] }
                    }
                && (next == place || last == place)
            )
            .Where(b.IsEnemy);
    }

    private string? DefaultNextOf(GameBuild b) => _gameDefineModule.GetBuild(b)?.DefaultNext;

    /// <summary>Upgrades by one step every building of the side that can pay for it.</summary>
    public string AutoUpgradeBuildsAction(int pid)
    {
        if (GetPlayer(pid) is not { } player)
            return "";
        _isUpgradingAll = true;
        try
        {
            foreach (var b in player.buildList.ToArray())
            {
                if (!MayUpgrade(player, b))
                    continue;
                if (DefaultNextOf(b) is { } next)
                    TryChangeBuild(b, next);
                else
                    TryPowerBuild(b);
            }
        }
        finally
        {
            _isUpgradingAll = false;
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
