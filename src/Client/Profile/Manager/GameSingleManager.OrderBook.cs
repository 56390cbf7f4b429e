namespace Game.Managers;

using Kiv;

// With an account, the servers' order book counts the diamonds that were bought and spent, and this profile those that were
// earned. The player sees the sum. The backend's copy of the profile has the earned ones only, so that no device, however
// old its data, can undo a purchase.
public sealed partial class GameSingleManager
{
    /// <summary>This device has seen what the order book says of the player.</summary>
    public bool KnowsOrderBook => ReadInt(StoreKey.OrderBookKnown) > 0;

    /// <summary>Takes over what the order book says, and returns by how much it has changed the diamonds.</summary>
    /// <param name="diamonds">below zero when more were spent than bought</param>
    /// <param name="strengthens">the skins that the player has bought</param>
    public int ApplyOrderBook(int diamonds, IEnumerable<int> strengthens)
    {
        var change = diamonds - ReadInt(StoreKey.OrderBookDiamonds);
        var added = strengthens.Where(id => !IsStrengthenBuy(id)).ToList();
        if (change == 0 && added.Count == 0 && KnowsOrderBook)
            return 0;
        // The order book tells every other device too.
        using var delivery = Change(isOwn: false);
        AddUserAttr(GetUserAttrId(ProfileAttr.Diamonds), change);
        Write(StoreKey.OrderBookDiamonds, diamonds);
        Write(StoreKey.OrderBookKnown, 1);
        added.ForEach(GiveStrengthen);
        SaveChangeTime(DateTools.GetNowTime());
        return change;
    }

    private int CountedByServer(int attrId) =>
        attrId == GetUserAttrId(ProfileAttr.Diamonds) ? ReadInt(StoreKey.OrderBookDiamonds) : 0;

    /// <summary>The player's attributes without what the servers count.</summary>
    private Dictionary<string, int> GetOwnUserData() =>
        AttrRows("user").ToDictionary(row => $"{row.Id}", row => GetUserAttr(row.Id) - CountedByServer(row.Id));
}
