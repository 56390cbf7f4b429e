namespace Kiv;

using Game;
using Game.Basics;
using Game.Defines;
using global::Core.Basics;
using global::Core.Defines;
using Hexmarch;

/// <summary>
/// A battle object as it was when the rules reported it. The copy is taken on the thread that plays the frames, so the view
/// never reads a collection that is changing, and a late replay of the report still sees the values that belong to it.
/// </summary>
public abstract class ObjectState
{
    protected ObjectState(MapObject source)
    {
        Source = source;
        Key = source.MapProp.Key;
        Cell = source.GetPosition();
        IdentityNumber = source.GetIdentity();
        GroupNumber = source.GetGroup();
        AccountId = source.GetAccountId();
        Identity = (Identity)Global.GetIdentity(source);
        Id = (source as OwnedObject)?.IdProp.Id ?? "";
    }

    /// <summary>The live object. The frame thread may be changing it: read single numbers only.</summary>
    public MapObject Source { get; }
    public string Id { get; }
    public string Key { get; }
    public Vector2Int Cell { get; }
    public int IdentityNumber { get; }
    public int GroupNumber { get; }
    public int AccountId { get; }

    /// <summary>Whose colours it has.</summary>
    public Identity Identity { get; }
    public Group Group => (Group)Global.GetGroup(GroupNumber);

    /// <summary>What it sees, the local player sees.</summary>
    public bool GivesVision => Global.IsView(IdentityNumber, GroupNumber);

    public virtual bool IsSelf => Global.IdentityData?.GetIdentity() == IdentityNumber;

    /// <summary>Teams decide; without a team the identity does.</summary>
    public bool IsOnLocalSide =>
        Global.IdentityData is { } local
        && (GroupNumber >= 1 ? GroupNumber == local.GetGroup() : IdentityNumber == local.GetIdentity());

    public Relation Relation
    {
        get
        {
            if (Global.IdentityData is null || (IdentityNumber == 0 && GroupNumber == 0))
                return Relation.None;
            if (IsSelf)
                return Relation.Self;
            return IsOnLocalSide ? Relation.Partner : Relation.Enemy;
        }
    }

    /// <summary>Null for a kind of object that the view does not show.</summary>
    public static ObjectState? Of(CoreData source) =>
        source switch
        {
            GameUnit unit => new UnitState(unit),
            GameBuild build => new BuildState(build),
            GameArea area => new AreaState(area),
            Item item => new ItemState(item),
            Node node => new NodeState(node),
            _ => null,
        };

    protected static BuffInfo[] CopyBuffs(AbilityProp ability)
    {
        var buffs = ability.BuffAbilityExtend.Valid;
        return buffs.Count == 0 ? [] : [.. buffs.Values];
    }
}

public sealed class NodeState(Node node) : ObjectState(node)
{
    public Node Node => (Node)Source;
}

public sealed class ItemState(Item item) : ObjectState(item)
{
    /// <summary>The name that the map gives it, else that of its kind.</summary>
    public string Name { get; } =
        item.IdProp.Name.Length > 0 ? item.IdProp.Name : GameCoreManager.single.GetItem(item.MapProp.Key)?.Name ?? "";
    public int Health { get; } = item.BattleProp.Health;
}

/// <summary>Where a unit or an area is on its way. The rules replace paths as a whole, so the arrays are shared.</summary>
public readonly struct MoveState(MoveProp move)
{
    /// <summary>The game time of the report.</summary>
    public int Time { get; } = Global.gameTime;
    public Vector2Int[] Plan { get; } = move.Plan;
    public int PlanIndex { get; } = move.PlanIndex;
    public Vector2Int[] Positions { get; } = move.Positions;
    public int Index { get; } = move.index;
    public MoveProp.Type Type { get; } = move.type;

    /// <summary>Milliseconds a cell.</summary>
    public int Speed { get; } = move.Speed;
    public int MoveTime { get; } = (int)move.moveTime;

    /// <summary>When it leaves, or has left, the middle of its cell; for a flight, when it began.</summary>
    public int StartTime { get; } = (int)(move.progress == 2 ? move.moveEndTime : move.moveStartTime + move.waitTime);
    public bool IsMoving { get; } = move.Moving;

    /// <summary>World units a second.</summary>
    public float WorldSpeed =>
        Type == MoveProp.Type.Line ? EngineTools.LineSpeed(Speed / 1000f) : EngineTools.HexSpeed(Speed / 1000f);
}
