namespace Core.Basics;

using global::Core.Defines;
using Hexmarch;

/// <summary>
/// The base of every battle object: a side, a building, a troop, an area, an item or a cell. It provides the keyed
/// reads and the friend-or-enemy tests.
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

    /// <summary>Compares teams, or identities when this object has no team. Every object is its own partner.</summary>
    public bool IsPartner(IdentityData? d) => d is not null && IsSameSide(d);

    public bool IsEnemy(IdentityData? d) => d is not null && !IsSameSide(d);

    /// <summary>Areas, items and cells override this: their identity is a bit mask.</summary>
    protected virtual bool SharesIdentity(int identity) => MapProp.Identity == identity;

    private bool IsSameSide(IdentityData d) =>
        MapProp.Group >= 1 ? MapProp.Group == d.GetGroup() : SharesIdentity(d.GetIdentity());
}

/// <summary>A battle object that can belong to a side and have abilities.</summary>
public abstract class OwnedObject : MapObject
{
    /// <param name="provider">The attribute catalogue. Without it the object has no attributes.</param>
    protected OwnedObject(IAttrProvider? provider) => AbilityProp = new(this, provider);

    public IdProp IdProp { get; set; } = new();
    public AbilityProp AbilityProp { get; set; }

    public override object GetId() => IdProp.Id;

    public override int GetAccountId() => IdProp.Account;

    /// <summary>Moving, turning, healing and damage do not require the abilities to be recomputed.</summary>
    protected static bool ChangesAbilities(UpdateResult? r) => r is null || r.OldFields.Count == 0 || r.NeedRecalcAttr;

    /// <summary>Sets the field and, if it changed, adds the old value to the report.</summary>
    protected static void Update(ref int field, int value, string key, UpdateResult? r)
    {
        if (PropValue.Set(ref field, value, out var old))
            r?.AddField(key, old);
    }
}
