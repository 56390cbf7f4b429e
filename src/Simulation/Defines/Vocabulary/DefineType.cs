namespace Core.Defines;

/// <summary>
/// The codes and keys by which every battle object is named, read and changed: rules, computer players and view share
/// them.
/// </summary>
public static class DefineType
{
    /// <summary>The data types of battle objects: <see cref="DefineData.GetDataType"/>.</summary>
    public const byte AccountByte = 1,
        NodeByte = 2,
        PathNodeByte = 3,
        ForceByte = 4,
        BuildByte = 5,
        UnitByte = 6,
        ItemByte = 7,
        AreaByte = 8,
        LegionByte = 9,
        FortressByte = 10,
        RegionByte = 11,
        PutByte = 12,
        GroupByte = 13;

    public const byte SingleTargetMode = 1;
    public const byte SelfTargetMode = 2;
    public const byte RangeTargetMode = 3;

    public const byte FullMap = 1,
        SingleMap = 2,
        PveMap = 3,
        PvpMap = 4,
        ChallengeMap = 5,
        EndlessMap = 6,
        LocalMap = 7,
        CustomMap = 8,
        RoomMap = 9,
        MatchMap = 10;

    public const byte AttackLogicByte = 1,
        ListenLogicByte = 2,
        SearchLogicByte = 3,
        ReturnLogicByte = 4,
        TauntLogicByte = 5,
        RepairLogicByte = 6,
        TeleportLogicByte = 126,
        CustomLogicByte = 250,
        TargetTouchLogicByte = 251,
        BuffTouchLogicByte = 252;

    public const int InsertExtend = 255;
    public const int UpdateExtend = 254;
    public const int DeleteExtend = -1;
    public const int BatchDeleteExtend = -3;

    /// <summary>Visibility codes.</summary>
    public const byte NormalObvious = 0,
        SelfObvious = 1,
        LegionObvious = 2,
        InfluenceObvious = 3;

    public const byte AssistUnitSource = 1;

    public const string BuffAbilityExtend = "buffAbility";
    public const string ShowExtend = "show";

    public const string OpenPropType = "openProp",
        IdPropType = "idProp",
        NoPropType = "noProp",
        NodePropType = "nodeProp",
        MapPropType = "mapProp",
        MovePropType = "moveProp",
        AbilityPropType = "abilityProp",
        BattlePropType = "battleProp",
        SyncPropType = "syncProp",
        InstancePropType = "instanceProp";

    // Identity and ownership
    public const string Id = "id",
        Key = "key",
        Keys = "keys",
        Name = "name",
        ShowName = "showName",
        Type = "type",
        Level = "level",
        Account = "account",
        AccountId = "user",
        LegionId = "legion",
        GroupId = "group",
        UnitId = "unit",
        BuildId = "build",
        ItemId = "item",
        AreaId = "area",
        NodeId = "node",
        Group = "group",
        Identity = "identity",
        IsOffice = "isOffice",
        Source = "source",
        MapNoId = "mapNoId",
        StrengthenId = "strengthenId",
        ToolId = "toolId";

    // Position and movement
    public const string Position = "position",
        Positions = "positions",
        Direction = "direction",
        Plan = "plan",
        PlanIndex = "planIndex",
        Speed = "speed",
        CanMove = "canMove",
        MoveStatus = "moveStatus",
        Transmit = "transmit",
        Range = "range";

    // Health, attributes and abilities
    public const string Health = "health",
        HealthPrefix = "health_",
        AllHealth = "allHealth",
        MaxHealth = "maxHealth",
        Healths = "healths",
        AllHealths = "allHealths",
        GroupHealth = "groupHealth",
        ShieldHealth = "shieldHealth",
        AllShieldHealth = "allShieldHealth",
        ShieldDefense = "shieldDefense",
        Attrs = "attrs",
        AttrAbility = "attrAbility",
        BuffAbility = "buffAbility",
        BuffList = "buffList",
        DirectIds = "directIds",
        DirectCool = "directCool";

    // Appearance and visibility
    public const string Skin = "skin",
        Open = "open",
        Obvious = "obvious",
        Visible = "visible",
        CanVisible = "canVisible",
        View = "view",
        Interfere = "interfere";

    // State and behaviour
    public const string Status = "status",
        UnitStatus = "unitStatus",
        BuildStatus = "buildStatus",
        Mode = "mode",
        BuildMode = "buildMode",
        LogicMode = "logicMode",
        TargetMode = "targetMode",
        TargetId = "targetId",
        AutoTarget = "autoTarget",
        AttackTarget = "attackTarget",
        LastBeAttackTarget = "lastBeAttackTarget",
        MachineTarget = "machineTarget",
        MachineAutoType = "machineAutoType",
        DispatchTarget = "dispatchTarget",
        DispatchTime = "dispatchTime",
        UnitList = "unitList",
        Combat = "combat",
        Battle = "battle",
        Ignore = "ignore",
        Behaviors = "behaviors",
        DoSustain = "doSustain",
        ReadySustain = "readySustain",
        StartTime = "startTime",
        EndTime = "endTime",
        IntervalTime = "intervalTime";

    public const int FirstIdentity = 1 << 30,
        SecondIdentity = 1 << 29,
        ThirdIdentity = 1 << 28,
        BaseIdentity = FirstIdentity | SecondIdentity | ThirdIdentity,
        GoldIdentity = BaseIdentity,
        BlackIdentity = 1,
        RedIdentity = 2,
        BlueIdentity = 4,
        NoneIdentity = 0;

    public static readonly IReadOnlyList<int> IdentityList = [FirstIdentity, SecondIdentity, ThirdIdentity];
}
