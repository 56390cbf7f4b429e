namespace project.game.page;

using Game.Managers;
using Kiv.Ashwyrm;
using project.core.request;

/// <summary>What has become of a purchase.</summary>
public enum Purchase
{
    Done,

    /// <summary>Nothing was ordered, and nothing paid.</summary>
    Failed,

    /// <summary>No answer: it may have been done. <see cref="AccountShop.Settle"/> will tell.</summary>
    Unknown,

    /// <summary>Another device has bought it, or an earlier try whose answer was lost.</summary>
    OwnedAlready,
    TooFewDiamonds,
}

/// <summary>
/// Buys for a player with an account. Every purchase ends by reading the servers' order book, which alone decides what the
/// player has got and paid. So a lost answer, a restart or a second device can neither lose nor double anything. Main
/// thread only.
/// </summary>
public static class AccountShop
{
    /// <summary>A purchase makes the book that is being read an old one.</summary>
    private static int _reading;

    private static int _purchases;

    /// <summary>A purchase is under way, perhaps one that began in an earlier visit of the menu.</summary>
    public static bool IsBuying => _purchases > 0;

    public static Task<Purchase> BuyPack(PayProductItem pack) => Count(OrderPack(pack));

    public static Task<Purchase> BuySkin(int id) => Count(OrderSkin(id));

    /// <summary>
    /// Has paid orders delivered, and takes over what the order book says. Null when it could not be read, or when a paid
    /// order still waits.
    /// </summary>
    public static async Task<Delivery?> Settle()
    {
        var player = Auth.UserId;
        var reading = ++_reading;
        var (purse, _) = await Pay.GetPurse();
        if (purse is { Receipts: [_, ..] receipts })
        {
            foreach (var receipt in receipts)
                await Pay.FinishPay(Pay.ChannelTestStore, receipt);
            (purse, _) = await Pay.GetPurse();
        }
        if (purse is null || reading != _reading || player != Auth.UserId)
            return null;
        var profile = GameSingleManager.single;
        var skins = purse.Products.ConvertAll(product => int.TryParse(product, out var id) ? id : 0);
        var isFirst = !profile.KnowsOrderBook;
        var hasNewSkin = skins.Exists(id => !profile.IsStrengthenBuy(id));
        var change = profile.ApplyOrderBook(purse.Diamonds, skins);
        return purse.Receipts.Count == 0 ? new(change, hasNewSkin, isFirst) : null;
    }

    private static async Task<Purchase> Count(Task<Purchase> purchase)
    {
        _purchases++;
        try
        {
            return await purchase;
        }
        finally
        {
            _purchases--;
        }
    }

    private static async Task<Purchase> OrderPack(PayProductItem pack)
    {
        _reading++;
        var (order, _) = await Pay.CreateOrder(
            pack.Channel,
            pack.ChannelProductId,
            pack.PriceCurrency,
            pack.PriceAmount
        );
        if (order.Length == 0)
            return Purchase.Failed;
        await Pay.PayInTestStore(order);
        return await Settle() switch
        {
            null => Purchase.Unknown,
            { Diamonds: > 0 } => Purchase.Done,
            _ => Purchase.Failed,
        };
    }

    private static async Task<Purchase> OrderSkin(int id)
    {
        _reading++;
        // The servers have to know of the latest rewards. Meanwhile somebody else may have logged in.
        var player = Auth.UserId;
        if (!await Upload() || player != Auth.UserId)
            return Purchase.Failed;
        var (_, error) = await Shop.Buy($"{id}", Shop.PaidInDiamonds);
        var isSettled = await Settle() is not null;
        return error switch
        {
            Shop.AlreadyOwned => Purchase.OwnedAlready,
            Shop.TooFewDiamonds => Purchase.TooFewDiamonds,
            _ when GameSingleManager.single.IsStrengthenBuy(id) => Purchase.Done,
            _ => isSettled ? Purchase.Failed : Purchase.Unknown,
        };
    }

    private static Task<bool> Upload()
    {
        var isSent = new TaskCompletionSource<bool>();
        CoreRequest.CoreApi.SyncUserDataNow(isSent.SetResult);
        return isSent.Task;
    }

    /// <param name="Diamonds">how many more the player has than before</param>
    /// <param name="IsFirst">this device has not known any purchase of the account before</param>
    public sealed record Delivery(int Diamonds, bool HasNewSkin, bool IsFirst);
}
