namespace Core.Basics;

using global::Core.Defines;
using Hexmarch;

/// <summary>
/// Whatever a match knows by itself: a side, a building, a troop, an area, an item, a cell. Rules, computer players and
/// view read all of them the same way, and every one of them knows friend from foe.
/// </summary>
public abstract class MapObject : CoreData
{
    public MapProp MapProp { get; set; } = new();

    public Vector2Int GetPosition() => MapProp.Position;

    public int GetIdentity() => MapProp.Identity;

    public int GetGroup() => MapProp.Group;

    public virtual string GetKey() => MapProp.Key;

    public abstract byte GetDataType();
    public abstract object GetId();
    public abstract int GetAccountId();

    public virtual IReadOnlyList<DefineData> Inherits() => [];

    public virtual object? GetField(string key) =>
        key switch
        {
            DefineType.Id => GetId(),
            DefineType.Key => GetKey(),
            DefineType.Account => GetAccountId(),
            DefineType.Identity => MapProp.Identity,
            DefineType.Group => MapProp.Group,
            DefineType.Position => MapProp.Position,
            DefineType.Health or DefineType.MaxHealth => 0,
            _ => null,
        };

    public virtual bool IsSelf(IdentityData? d) => d is not null && MapProp.Identity == d.GetIdentity();

    /// <summary>Teams decide; without a team the identity does. Every thing is its own partner.</summary>
    public bool IsPartner(IdentityData? d) => d is not null && OnOneSide(d);

    public bool IsEnemy(IdentityData? d) => d is not null && !OnOneSide(d);

    /// <summary>Some things belong to several identities at once, one bit for each.</summary>
    protected virtual bool SharesIdentity(int identity) => MapProp.Identity == identity;

    private bool OnOneSide(IdentityData d) =>
        MapProp.Group >= 1 ? MapProp.Group == d.GetGroup() : SharesIdentity(d.GetIdentity());
}

/// <summary>A thing on the map that can belong to a side and have abilities.</summary>
public abstract class OwnedObject : MapObject
{
    /// <param name="provider">The tables; without them a thing has no attributes.</param>
    protected OwnedObject(IAttrProvider? provider) => AbilityProp = new(this, provider);

    public IdProp IdProp { get; set; } = new();
    public AbilityProp AbilityProp { get; set; }

    public override object GetId() => IdProp.Id;

    public override int GetAccountId() => IdProp.Account;

    /// <summary>An object that was only moved, turned, healed or hurt keeps its abilities.</summary>
    protected static bool ChangesAbilities(UpdateResult? r) => r is null || r.OldFields.Count == 0 || r.NeedRecalcAttr;

    /// <summary>Takes a value over and notes the former one in the report, where it is another.</summary>
    protected static void Update(ref int field, int value, string key, UpdateResult? r)
    {
        if (PropValue.Set(ref field, value, out var old))
            r?.AddField(key, old);
    }
}
