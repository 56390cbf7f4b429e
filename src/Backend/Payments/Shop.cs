namespace Kiv.Ashwyrm;

using Hexmarch;
using Hexmarch.Backend;

/// <summary>
/// The in-game shop. The server decides prices, limits and rewards. Tasks complete as those of <see cref="Pay"/>.
/// </summary>
public static class Shop
{
    /// <summary>The payment method of the in-game currency.</summary>
    public const string PaidInDiamonds = "diamond";

    /// <summary>Why <see cref="Buy"/> refuses.</summary>
    public const string AlreadyOwned = "already_owned",
        TooFewDiamonds = "too_few_diamonds";

    public static Task<(List<CatalogProduct>? Value, string Error)> Catalog(string slot, string? category = null)
    {
        var body = Json.Object().With("slot", slot).WithText("category", category);
        return Pay.Send(
            Method.Post,
            "/shop/catalog",
            body,
            reply => Pay.ReadList(reply["result"]["products"], CatalogProduct.FromJSON)
        );
    }

    /// <summary>Asks what a purchase would cost and whether the balance is enough.</summary>
    public static Task<(BuyIntentInfo? Value, string Error)> BuyIntent(
        string productId,
        string channel,
        string paymentMethod
    )
    {
        var body = Json.Object()
            .With("product_id", productId)
            .With("channel", channel)
            .With("payment_method", paymentMethod);
        return Pay.Send(
            Method.Post,
            "/shop/buy_intent",
            body,
            reply => BuyIntentInfo.FromJSON(reply["result"].IsMissing ? Json.Object() : reply["result"])
        );
    }

    public static Task<(List<CatalogReward>? Value, string Error)> Buy(
        string productId,
        string paymentMethod,
        long triggeredByPayId = 0
    )
    {
        var body = Json.Object().With("product_id", productId).With("payment_method", paymentMethod);
        if (triggeredByPayId > 0)
            body["triggered_by_pay_id"] = triggeredByPayId;
        return Pay.Send(Method.Post, "/shop/buy", body, ReadRewards);
    }

    /// <summary>Claims the reward for a watched advert.</summary>
    public static Task<(List<CatalogReward>? Value, string Error)> AdComplete(
        string productId,
        string adPlatform,
        string? adToken = null
    )
    {
        var body = Json.Object()
            .With("product_id", productId)
            .With("ad_platform", adPlatform)
            .WithText("ad_token", adToken);
        return Pay.Send(Method.Post, "/shop/ad_complete", body, ReadRewards);
    }

    private static List<CatalogReward> ReadRewards(Json reply) =>
        Pay.ReadList(reply["result"]["rewards"], CatalogReward.FromJSON);
}
