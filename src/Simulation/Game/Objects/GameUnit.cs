namespace Game.Basics;

using System.Numerics;
using Core.Basics;
using Core.Defines;
using Game.Defines;

public enum GameUnitStatus
{
    Free,
    Moving,
    Retreating,
    Reviving,
    Die,
}

/// <summary>A marching troop group, a machine or a hero.</summary>
public class GameUnit(IAttrProvider? provider = null) : Unit(provider), IMoveUnit
{
    /// <summary>Nobody marches faster, whatever drives him on.</summary>
    public const int MinCellTime = 1000;
    private const int DefaultView = 2;

    public MoveProp MoveProp { get; set; } = new();
    public RoadProp RoadProp = new();

    /// <summary>0 for troops; 1 for machines and 2 for heroes, which attack by themselves.</summary>
    public int UnitCategory;

    /// <summary>Its home building, the building that it is in, and the building whose abilities it inherits.</summary>
    public GameBuild? bindBuild,
        inBuild,
        BuildInstance;

    public GameUnitStatus status;
    public int characterId;
    public int characterLevel;
    public int strengthenId;
    public int[] trickIds = [];
    public DefineUnitTemplate? Template;

    /// <summary>The score that the killer's side gets.</summary>
    public int score;
    public int killerAccountId = -1;

    /// <summary>False once destroyed. Destroyed units stay in the lists until the end of the step.</summary>
    public bool live;

    public bool attackOnce;
    public bool attackFinish;

    /// <summary>The world position of a flying unit.</summary>
    public Vector3 position;
    public long LastAttackTime;
    public long LastRecoveryTime;
    public long LastReviveTime;

    /// <summary>Buff ids by node key. <see cref="LastStepKeys"/> holds the keys of the current cell.</summary>
    public Dictionary<string, List<int>> StepBuffCache = [];
    public string[] LastStepKeys = [];

    public override IReadOnlyList<DefineData> Inherits() =>
        (Account, BuildInstance) switch
        {
            ({ } side, { } build) => [side, build],
            ({ } side, null) => [side],
            (null, { } build) => [build],
            _ => [],
        };

    public override void UpdateEffect(UpdateResult? r)
    {
        base.UpdateEffect(r);
        var attr = AbilityProp.Attr;
        Update(ref MoveProp.Speed, Math.Max(attr.SpeedResult, MinCellTime), DefineType.Speed, r);
        var view = attr.View & 0xFF;
        AbilityProp.View = view > 0 ? view : DefaultView;
    }

    public override void BattleBefore()
    {
        base.BattleBefore();
        SetAttr(DefineType.MaxHealth, BattleProp.MaxHealth);
    }

    public override bool IsDead() => !live;

    public override void AfterHealthChange(CoreData? attacker, CoreMapHandle handler)
    {
        if (BattleProp.Health < 1)
            OnDeath(attacker, handler);
    }

    public virtual void OnDeath(CoreData? attacker, CoreMapHandle handler)
    {
        handler.MessageUnit(this, new() { Event = MessageEvent.Die });
        handler.DestroyUnit(this);
    }

    /// <summary>For the list of heroes: id, key, health, allHealth, status, show, startTime, durationTime.</summary>
    public object?[] GetInfo(bool isShown = false) =>
        [IdProp.Id, MapProp.Key, BattleProp.Health, BattleProp.AllHealth, status.ToString(), isShown, 0, 15];
}
