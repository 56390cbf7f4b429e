namespace Game.Basics;

using Core.Basics;
using Core.Defines;
using Game.Defines;
using Hexmarch;

public enum GameBuildStatus
{
    Open,
    Close,
    Damage,
    Destroy,
}

/// <summary>
/// A standing order sends a share every 15 seconds, a number as soon as it is there, or every 15 seconds all above a
/// reserve.
/// </summary>
public enum AutoMoveType : byte
{
    Timer,
    Number,
    Retain,
}

/// <summary>A building of a match. It holds, produces and sends troops, and may build siege machines.</summary>
public partial class GameBuild(IAttrProvider? provider = null) : Build(provider)
{
    public enum GameMachineType
    {
        _,
        Siege,
        Aerial,
        Blockade,
    }

    /// <summary>The values of <see cref="GameMachineType"/>, named by how the machines travel.</summary>
    public const int OnRoads = 1,
        OnWater = 2,
        InTheAir = 3;

    /// <summary>How a machine finds its target.</summary>
    public enum MachineAutoType
    {
        Deploy,
        NearestEnemy,
        RandomEnemy,
    }

    /// <summary>One side's standing order for a building.</summary>
    public class AutoSetting
    {
        public GameBuild? autoTarget;

        /// <summary>The path that the player drew; null for the shortest path.</summary>
        public Vector2Int[]? autoPath;
        public AutoMoveType autoType;
        public int autoValue;
        public float lastAutoTime;
    }

    public const int MachineAutoTypeCount = 2;

    public GameBuildStatus status;

    /// <summary>The name shown when it is the map's target.</summary>
    public string ShowName = "";
    public bool CustomName;

    /// <summary>A suffix that distinguishes machines of one kind: " A", " B".</summary>
    public string mark = "";

    /// <summary>Its neighbours on the road graph.</summary>
    public readonly List<GameBuild> Builds = [];

    /// <summary>Marks it as visited by a search along the roads. No part of the match's state.</summary>
    internal object? LastSearch;

    /// <summary>The heroes inside.</summary>
    public readonly List<GameUnit> Units = [];

    /// <summary>Standing orders by side.</summary>
    public readonly OrderedDictionary<int, AutoSetting> autoMaps = [];
    public GameBuild? dispathTarget;

    /// <summary>The map's fixed routes for waves of troops. <see cref="number"/> counts the waves.</summary>
    public readonly List<Vector2Int[]> allPositions = [];
    public int number;

    /// <summary>A <see cref="MapAction"/>.</summary>
    public int ActionType;

    /// <summary>
    /// Set by the map: the family that it returns to when retaken from rebels, and its initial team and side.
    /// </summary>
    public string FixParentKey = "";
    public int FixGroup;
    public int FixIdentity;

    /// <summary>True when its machine is ready to launch.</summary>
    public bool build;
    public GameBuild? machineTarget;
    public MachineAutoType machineAutoType = MachineAutoType.NearestEnemy;

    public int characterId;
    public int characterLevel;
    public int strengthenId;
    public int toolId;

    /// <summary>Its original form while a direct has changed it temporarily.</summary>
    public string customOriginKey = "",
        customOriginParentKey = "";
    public int customOriginParentLevel;
    public int customOriginStrengthenId;
    public int customOriginToolId;
    public int customOriginRecoveryValue;

    public DefineBuildTemplate? Template;

    /// <summary>If positive, overrides the capacity attribute. Used on maps without a troop limit.</summary>
    public int MaxHealth;

    /// <summary>The capacity attribute by itself: a fight overwrites it with what the building can hold.</summary>
    private int _usualCapacity;
    public bool debug;

    /// <summary>Milliseconds of game time.</summary>
    public long LastCoinTime,
        LastBuildTime,
        LastRecoveryTime,
        LastReviveTime,
        LastDispatchTime,
        LastAttackTime;
    public int CoinInterval = 10000;
    public GameBuild? targetBuild;

    /// <summary>
    /// How many troops the building usually holds. A map without a troop limit changes only what it can hold: there too,
    /// this many are enough to act.
    /// </summary>
    public int Capacity => MaxHealth >= 1 ? _usualCapacity : BattleProp.AllHealth;

    public GameBuild Set(Vector2Int p)
    {
        IdProp.Id = Core.SerializeByte.Vector2String(p);
        MapProp = new(p);
        return this;
    }

    public string GetMachineTypeKey() =>
        (GameMachineType)AbilityProp.Attr.MachineType switch
        {
            GameMachineType.Siege => "Siege",
            GameMachineType.Aerial => "Aerial",
            GameMachineType.Blockade => "Blockade",
            _ => "",
        };

    public override void UpdateEffect(UpdateResult? r)
    {
        base.UpdateEffect(r);
        var attr = AbilityProp.Attr;
        if (ChangesAbilities(r))
            _usualCapacity = attr.AllHealth;
        Update(ref BattleProp.AllHealth, MaxHealth >= 1 ? MaxHealth : attr.AllHealth, DefineType.AllHealth, r);
        Update(ref AbilityProp.View, attr.View, DefineType.View, r);
        Update(ref BattleProp.AllShieldHealth, attr.AllShieldHealth, DefineType.AllShieldHealth, r);
        if (r is null)
            return;
        if (r.IsChangeField(DefineType.Identity))
            r.SaveField(DefineType.Identity, GetIdentity());
        if (r.IsChangeField(DefineType.Group))
            r.SaveField(DefineType.Group, GetGroup());
        if (r.IsChangeField(DefineType.View))
            r.SaveField(DefineType.View, attr.View);
    }

    /// <summary>
    /// For the list of buildings: id, key, name, mark, health, allHealth, tool, strengthen, show, tip, fixedLevel,
    /// extend.
    /// </summary>
    public object?[] GetInfo(bool isShown = false) =>
        [
            IdProp.Id,
            MapProp.Key,
            GetName(),
            mark,
            BattleProp.Health,
            BattleProp.AllHealth,
            toolId,
            strengthenId,
            isShown,
            "",
            AbilityProp.Attr.FixedLevel,
            Array.Empty<object?>(),
        ];

    /// <summary>
    /// <see cref="GetInfo"/> with the machine record: autoType, deploy, distance (set by the caller), start, count.
    /// </summary>
    public object?[] GetMachineInfo()
    {
        var info = GetInfo();
        var row = (AbilityProp.attrProvider as IDefineModule)?.Get<BuildDefine>(MapProp.Key);
        info[^1] = new object?[]
        {
            machineAutoType.ToString(),
            machineTarget is not null,
            0,
            LastBuildTime,
            row?.Levels[1].BuildTime ?? 0,
        };
        return info;
    }
}
