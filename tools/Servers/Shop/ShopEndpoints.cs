/*
 * Connects the pay and shop routes to the order book, which holds the rules; the handlers only
 * unpack the request and wrap the result. A pack takes three calls in order: create gives an order
 * id, test_store turns that into a receipt, and finish delivers the order for the receipt. The
 * purse then counts its diamonds.
 */
namespace Hexmarch.Servers;

/// <summary>Packs of diamonds, and what diamonds buy.</summary>
internal static class ShopEndpoints
{
    public static void Map(BackendRoutes api, OrderBook book)
    {
        api.Player("GET /pay/products", (call, _) => Json.Object().With("list", book.ListPacks(call.Query("channel"))));
        api.Player(
            "POST /pay/order/create",
            (call, player) =>
                Json.Object()
                    .With(
                        "order_id",
                        book.Order(player, call.Text("channel"), call.Text("channel_product_id"), call.Address)
                    )
        );
        api.Player("GET /pay/order/{id}", (call, player) => book.FindOrder(player, call.Route("id")));
        api.Player(
            "POST /pay/test_store",
            (call, player) => Json.Object().With("receipt", book.PayInTestStore(player, call.Text("order_id")))
        );
        // The token is the receipt from test_store, not the order id. A client may repeat this
        // call, since delivering twice changes nothing.
        api.Change(
            "POST /pay/finish",
            (call, player) => book.Deliver(player, call.Text("channel"), call.Text("token"))
        );
        api.Player("GET /pay/purse", (_, player) => book.Purse(player));

        api.Player("POST /shop/catalog", (_, _) => Json.Object().With("products", book.ListSkins()));
        api.Player(
            "POST /shop/buy",
            (call, player) => book.Buy(player, call.Text("product_id"), call.Text("payment_method"))
        );
        // Not used by the game: it knows prices and balance itself, and shows no adverts.
        api.Player("POST /shop/buy_intent", (_, _) => throw Refusal.NotFound());
        // Refused like the route above, so no reward can be claimed here.
        api.Player("POST /shop/ad_complete", (_, _) => throw Refusal.NotFound());
    }
}
