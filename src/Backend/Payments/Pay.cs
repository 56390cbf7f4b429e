namespace Kiv.Ashwyrm;

using Hexmarch;
using Hexmarch.Backend;

/// <summary>
/// Real-money purchases. Each task completes, on any thread, with a value and an error text that is empty on success.
/// </summary>
public static class Pay
{
    public const string ChannelSteamPc = "steam_pc";
    public const string ChannelGoogleGamePlay = "google_game_play";
    public const string ChannelAppleIap = "apple_iap";

    /// <summary>Charges nothing: for development servers and trusted networks.</summary>
    public const string ChannelTestStore = "test_store";

    public static string GetChannelString(PayChannel channel) =>
        channel switch
        {
            PayChannel.SteamPc => ChannelSteamPc,
            PayChannel.GoogleGamePlay => ChannelGoogleGamePlay,
            PayChannel.AppleIap => ChannelAppleIap,
            _ => "",
        };

    public static async Task<(string OrderId, string Error)> CreateOrder(
        string channel,
        string channelProductId,
        string? priceCurrency,
        int priceAmount,
        string? info = null,
        string? scene = null,
        string? buyIntentProductId = null
    )
    {
        var body = Json.Object()
            .With("channel", channel)
            .With("channel_product_id", channelProductId)
            .WithText("info", info)
            .With("price_currency", priceCurrency ?? "")
            .With("price_amount", priceAmount)
            .WithText("scene", scene)
            .WithText("buy_intent_product_id", buyIntentProductId);
        var (reply, error) = await Send(Method.Post, "/pay/order/create", body, whole => whole).ConfigureAwait(false);
        if (reply is null)
            return ("", error);

        string[] places = [reply["result"]["order_id"].TextOrEmpty(), reply["order_id"].TextOrEmpty()];
        if (Array.Find(places, id => id.Length > 0) is { } orderId)
            return (orderId, "");
        // Without an order the call has failed, so the error text must not be empty.
        var message = reply["message"].TextOrEmpty();
        return ("", message.Length > 0 ? message : "未知错误");
    }

    public static Task<(Json? Value, string Error)> GetOrder(string orderId) =>
        Send(Method.Get, $"/pay/order/{UrlPath.Segment(orderId)}", Json.Object(), ResultOrReply);

    /// <summary>Pays an order in the test store, and gives the store's receipt.</summary>
    public static Task<(string? Receipt, string Error)> PayInTestStore(string orderId) =>
        Send(
            Method.Post,
            "/pay/test_store",
            Json.Object().With("order_id", orderId),
            reply => reply["result"]["receipt"].TextOrEmpty()
        );

    /// <summary>What the backend's order book says of the player.</summary>
    public static Task<(PurseInfo? Value, string Error)> GetPurse() =>
        Send(Method.Get, "/pay/purse", Json.Object(), reply => PurseInfo.FromJSON(reply["result"]));

    /// <summary>
    /// Reports a purchase that the store has completed; <paramref name="token"/> is the store's purchase token.
    /// </summary>
    public static Task<(Json? Value, string Error)> FinishPay(
        string channel,
        string token,
        IReadOnlyDictionary<string, string>? extra = null
    )
    {
        var body = Json.Object().With("channel", channel).With("token", token);
        foreach (var (key, value) in extra ?? new Dictionary<string, string>())
            body[key] = value;
        return Send(Method.Post, "/pay/finish", body, ResultOrReply);
    }

    public static Task<(List<PayProductItem>? Value, string Error)> ListProducts(string channel) =>
        Send(
            Method.Get,
            "/pay/products",
            Json.Object().With("channel", channel),
            reply => ReadList(reply["result"]["list"], PayProductItem.FromJSON)
        );

    /// <summary>Sends with the login token and reads a successful reply.</summary>
    internal static async Task<(T? Value, string Error)> Send<T>(
        Method method,
        string url,
        Json data,
        Func<Json, T?> read
    )
        where T : class
    {
        var reply = await Api.Request(method, url, data, Auth.TokenHeader()).ConfigureAwait(false);
        var error = Api.GetError(reply);
        return (error.Length == 0 ? read(reply) : null, error);
    }

    /// <summary>Skips the elements that the reader gives no record for.</summary>
    internal static List<T> ReadList<T>(Json list, Func<Json, T?> read)
        where T : class => [.. list.ListOrEmpty().Select(read).OfType<T>()];

    private static Json ResultOrReply(Json reply) => reply["result"].IsObject ? reply["result"] : reply;
}
