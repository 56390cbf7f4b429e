/*
 * Adds pickups to the battle objects, telling ownership by account and sides by a mask.
 */
namespace Core.Basics;

using global::Core.Defines;

/// <summary>An item on a cell that troops can pick up.</summary>
public class Item(IAttrProvider? provider = null) : OwnedObject(provider)
{
    public Item(string id)
        : this() => IdProp.Id = id;

    public BattleProp BattleProp { get; set; } = new();

    public override byte GetDataType() => DefineType.ItemByte;

    public string GetName() => IdProp.Name.Length > 0 ? IdProp.Name : MapProp.Key;

    public override bool IsSelf(IdentityData? d) => d is not null && GetAccountId() == d.GetAccountId();

    /// <summary>
    /// Any shared bit is enough: mask 6 matches identities 2 and 4 but not 1, and 0 matches none.
    /// </summary>
    protected override bool SharesIdentity(int identity) => (MapProp.Identity & identity) != 0;
}
