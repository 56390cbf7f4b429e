/*
 * Calls the order book of a DevelopmentServer directly, as two guests. Order notes what is wanted,
 * PayInTestStore turns that into a receipt, Deliver credits the receipt's diamonds, and Buy spends
 * diamonds on a skin. Refuses expects a Refusal with a given reason, and DiamondsOf reads the
 * balance from the purse. The test framework makes a new instance for each test, so each has its
 * own folder and server.
 */
namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv.Ashwyrm;

/// <summary>The order book against clients that claim what is not true.</summary>
public sealed class OrderBookTests : IDisposable
{
    private const string Emerald = "52";
    private const int EmeraldPrice = 20;

    private readonly DataFolder _folder = new();
    /// <summary>
    /// Not readonly, because a test restarts the server on the same folder.
    /// </summary>
    private DevelopmentServer _server;
    private readonly Account _ada;
    private readonly Account _ben;

    public OrderBookTests()
    {
        _server = DevelopmentServer.Start(new(_folder.At("servers")));
        _ada = _server.Accounts.SignInGuest("Ada");
        _ben = _server.Accounts.SignInGuest("Ben");
    }

    /// <summary>
    /// Asks the field each time, so after a restart it is the new server's book.
    /// </summary>
    private OrderBook Book => _server.Orders;

    public void Dispose()
    {
        // The server works in the folder, so it has to stop first.
        _server.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void OnlyAPaidOrderOfThePlayerIsDelivered()
    {
        var order = Book.Order(_ada, Pay.ChannelTestStore, "diamonds50");
        Refuses(() => Book.Deliver(_ada, Pay.ChannelTestStore, ""));
        Refuses(() => Book.Deliver(_ada, Pay.ChannelTestStore, order));
        Refuses(() => Book.PayInTestStore(_ben, order));
        Refuses(() => Book.Order(_ada, Pay.ChannelSteamPc, "diamonds50"));
        Refuses(() => Book.Order(_ada, Pay.ChannelTestStore, "diamonds9999"));

        var receipt = Book.PayInTestStore(_ada, order);
        // Paying again gives the same receipt, not a second one that could be delivered as well.
        Assert.Equal(receipt, Book.PayInTestStore(_ada, order));
        Refuses(() => Book.Deliver(_ben, Pay.ChannelTestStore, receipt));
        Refuses(() => Book.Deliver(_ada, Pay.ChannelSteamPc, receipt));
        Assert.Equal((0, 0), (DiamondsOf(_ada), DiamondsOf(_ben)));

        Book.Deliver(_ada, Pay.ChannelTestStore, receipt);
        // A repeated delivery is accepted but credits nothing more: the balance is 50, not 100.
        Book.Deliver(_ada, Pay.ChannelTestStore, receipt);
        Assert.Equal((50, 0), (DiamondsOf(_ada), DiamondsOf(_ben)));
    }

    [Fact]
    public void AnAddressWithoutRoomOnTheDiskOrdersNothing()
    {
        // Uses up twice what this address may take at once. The other address has its own
        // allowance and can still order.
        _server.Spent.Take(Limits.Disk, "127.0.1.1", 2 * Limits.Disk.AtOnce);
        Refuses(() => Book.Order(_ada, Pay.ChannelTestStore, "diamonds50", "127.0.1.1"), "no_room_left");
        Book.Order(_ada, Pay.ChannelTestStore, "diamonds50", "127.0.1.2");
    }

    [Fact]
    public void AClosedStoreTakesNoEarlierOrder()
    {
        var order = Book.Order(_ada, Pay.ChannelTestStore, "diamonds50");
        _server.Dispose();
        // The same folder still holds the order, but no pack is on sale any more, so it can't be
        // paid.
        _server = DevelopmentServer.Start(new(_folder.At("servers")) { Settings = new() { Packs = [] } });
        Refuses(() => Book.PayInTestStore(_ada, order));
        Assert.Equal(0, Book.Purse(_ada)["receipts"].Count);
    }

    [Fact]
    public void ASkinCostsItsPriceOnceAndAnOldProfileGivesNothingBack()
    {
        // 21 diamonds pay for one skin at 20 and leave 1.
        Upload("userAttr.2", EmeraldPrice + 1);
        Refuses(() => Book.Buy(_ben, Emerald, Shop.PaidInDiamonds), Shop.TooFewDiamonds);
        Refuses(() => Book.Buy(_ada, "1", Shop.PaidInDiamonds));
        Refuses(() => Book.Buy(_ada, Emerald, "gold"));

        Book.Buy(_ada, Emerald, Shop.PaidInDiamonds);
        // With 1 diamond left the reason is still that the skin is owned, so ownership is checked
        // before the balance.
        Refuses(() => Book.Buy(_ada, Emerald, Shop.PaidInDiamonds), Shop.AlreadyOwned);
        Refuses(() => Book.Buy(_ada, "51", Shop.PaidInDiamonds), Shop.TooFewDiamonds);

        Upload("userAttr.2", 3);
        Assert.Equal(EmeraldPrice + 1, _server.Accounts.EarnedDiamonds(_ada));
        // The purse leaves out what was earned in the game: nothing bought and 20 spent make -20.
        // The 21 earned stay on record although the later upload says 3.
        Assert.Equal(-EmeraldPrice, DiamondsOf(_ada));
    }

    private void Upload(string key, int value)
    {
        _server.Accounts.LoadUserData(_ada, token: "");
        _server.Accounts.UpdateUserData(_ada, token: "", Json.Object().With(key, value));
    }

    private int DiamondsOf(Account player) => Book.Purse(player)["diamonds"].Int;

    private static void Refuses(Action request, string reason = "not_found") =>
        Assert.Equal(reason, Assert.Throws<Refusal>(request).Message);
}
