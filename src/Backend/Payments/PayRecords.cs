namespace Kiv.Ashwyrm;

using Hexmarch;
using Hexmarch.Backend;

/// <summary>A paid pack of one store.</summary>
public sealed record PayProductItem(
    string Channel,
    string ChannelProductId,
    string PackId,
    string PriceCurrency,
    int PriceAmount,
    List<RewardItem> BaseRewards,
    List<RewardItem> FirstChargeRewards,
    Dictionary<string, string> DisplayNameI18n,
    string Icon,
    List<string> Tags,
    int SortOrder,
    bool IsFirstChargeEligible
)
{
    public static PayProductItem? FromJSON(Json node)
    {
        if (!node.IsObject)
            return null;
        return new(
            Channel: node["channel"].TextOrEmpty(),
            ChannelProductId: node["channel_product_id"].TextOrEmpty(),
            PackId: node["pack_id"].TextOrEmpty(),
            PriceCurrency: node["price_currency"].TextOrEmpty(),
            PriceAmount: node["price_amount"].Int,
            BaseRewards: RewardItem.ParseArray(node["base_rewards"]),
            FirstChargeRewards: RewardItem.ParseArray(node["first_charge_rewards"]),
            DisplayNameI18n: ParseStringMap(node["display_name_i18n"]),
            Icon: node["icon"].TextOrEmpty(),
            Tags: ParseStringArray(node["tags"]),
            SortOrder: node["sort_order"].Int,
            IsFirstChargeEligible: node["is_first_charge_eligible"].Flag
        );
    }

    public static Dictionary<string, string> ParseStringMap(Json node) =>
        node.Members.ToDictionary(member => member.Key, member => member.Value.TextOrEmpty());

    public static List<string> ParseStringArray(Json node) =>
        [.. node.ListOrEmpty().Select(element => element.TextOrEmpty())];
}

/// <summary>One reward of a paid pack.</summary>
public sealed record RewardItem(string Type, string Key, int Value, string Text)
{
    public static List<RewardItem> ParseArray(Json node) =>
        [
            .. node.ListOrEmpty()
                .Where(element => element.IsObject)
                .Select(CatalogReward.FromJSON)
                .Select(reward => new RewardItem(reward.Type, reward.Key, reward.Value, reward.Text)),
        ];
}

/// <summary>
/// A product's price as its store gives it; <paramref name="PriceRaw"/> is in millionths of the currency unit.
/// </summary>
public sealed record ProductPriceInfo(string ProductId, string CurrencyCode, string LocalizedPriceString, long PriceRaw)
{
    public decimal Price => PriceRaw / 1_000_000m;
}

/// <summary>What the backend's order book says of a player.</summary>
/// <param name="Diamonds">to add to the earned ones; below zero when more were spent than bought</param>
/// <param name="Products">what was bought for diamonds</param>
/// <param name="Receipts">of orders that are paid and not yet delivered</param>
public sealed record PurseInfo(int Diamonds, List<string> Products, List<string> Receipts)
{
    public static PurseInfo? FromJSON(Json node) =>
        node["diamonds"].Exists
            ? new(
                node["diamonds"].Int,
                PayProductItem.ParseStringArray(node["products"]),
                PayProductItem.ParseStringArray(node["receipts"])
            )
            : null;
}
