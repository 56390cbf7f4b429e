namespace Core.Defines;

/// <summary>An object's relation to the local player.</summary>
public enum Relation
{
    None,
    Self,
    Partner,
    Enemy,
}

/// <summary>The team of a side.</summary>
public enum Group
{
    None,
    Team1,
    Team2,
    Team3,
    Team4,
}

/// <summary>The identity of a side: a player, a team's shared side, or a non-player side.</summary>
public enum Identity : byte
{
    None,
    Player1,
    Player2,
    Player3,
    Player4,
    Player5,
    Player6,
    Player7,
    Player8,
    Team1,
    Team2,
    Team3,
    Team4,
    Call = 98,
    Rebel = 99,
    Npc = 100,
}

public enum MapType
{
    Single,
    Challenge,
    Endless,
    Local,
    Custom,
    Room,
    Match,
}

/// <summary>The difficulty of a computer player.</summary>
public enum AiMode
{
    Easy,
    Normal,
    Hard,
    Hell,
    Custom,
}

/// <summary>Whether objects are coloured by relation or by player.</summary>
public enum ShowType
{
    Relation,
    Player,
}

public enum MapLevel
{
    AllShow,
    StatusHide,
    ViewHide,
    StatusAndViewHide,
}

public enum TargetType
{
    None,
    Node,
    ParentUnit,
    ParentBuild,
    ParentTarget,
    EnemyUnit,
    EnemyBuild,
    EnemyTarget,
}

public enum AI
{
    Attack,
    Defense,
}

public enum EventTypeKey : byte
{
    Destroy,
    Create,
    Repair,
    Mine,
}

public enum EventCategoryKey : byte
{
    Unit,
    Build,
    Area,
}

public enum MoveWaitMode : byte
{
    Normal,
    Accelerate,
    Deceleration,
}

public enum ChangeHealthMode : byte
{
    Base,
    BaseWithRevive,
    Random,
    RandomWithRevive,
    NoLimit,
}

/// <summary>The skill engine that presents a skill.</summary>
public enum SkillPlan : byte
{
    Shoot,
    Throw,
    Laser,
    Auto,
    Buff,
    Basic,
    Area,
    Fall,
    Group,
    ShootMultiple,
    Multiple,
    MultipleShoot,
    MultipleThrow,
    MultipleAuto,
    MultipleSpit,
    Default = 99,
}

public enum CoreEventType : byte
{
    Build,
    Unit,
}

public enum CoreEventCategory : byte
{
    Add,
    Remove,
    Update,
}
