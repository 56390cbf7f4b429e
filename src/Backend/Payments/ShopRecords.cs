namespace Kiv.Ashwyrm;

using System.Globalization;
using Hexmarch;
using Hexmarch.Backend;

/// <summary>A product of the in-game shop. Lists and times that the server left out are null.</summary>
public sealed record CatalogProduct(
    string ProductId,
    string Category,
    string DisplayName,
    string Icon,
    string[]? Tags,
    string[]? Slots,
    int DiamondPrice,
    int GoldPrice,
    int OriginalDiamondPrice,
    int OriginalGoldPrice,
    int AdRewardCount,
    int PurchaseLimit,
    int SortOrder,
    CatalogReward[]? Rewards,
    DateTime? SaleStartTime,
    DateTime? SaleEndTime,
    bool OnSale
)
{
    public static CatalogProduct? FromJSON(Json node)
    {
        if (!node.IsObject)
            return null;
        return new(
            ProductId: node["product_id"].TextOrEmpty(),
            Category: node["category"].TextOrEmpty(),
            DisplayName: node["display_name"].TextOrEmpty(),
            Icon: node["icon"].TextOrEmpty(),
            Tags: ReadArray(node["tags"], JsonReading.TextOrEmpty),
            Slots: ReadArray(node["slots"], JsonReading.TextOrEmpty),
            DiamondPrice: node["diamond_price"].Int,
            GoldPrice: node["gold_price"].Int,
            OriginalDiamondPrice: node["original_diamond_price"].Int,
            OriginalGoldPrice: node["original_gold_price"].Int,
            AdRewardCount: node["ad_reward_count"].Int,
            PurchaseLimit: node["purchase_limit"].Int,
            SortOrder: node["sort_order"].Int,
            Rewards: ReadArray(node["rewards"], CatalogReward.FromJSON),
            SaleStartTime: ParseTime(node["sale_start_time"]),
            SaleEndTime: ParseTime(node["sale_end_time"]),
            OnSale: node["on_sale"].IsMissing || node["on_sale"].Flag
        );
    }

    /// <summary>A time with a zone is converted to local time.</summary>
    public static DateTime? ParseTime(Json node) =>
        DateTime.TryParse(node.Text, CultureInfo.InvariantCulture, out var time) ? time : null;

    private static T[]? ReadArray<T>(Json node, Func<Json, T> read) => node.IsList ? [.. node.Select(read)] : null;
}

/// <summary>One reward of a shop product or of a purchase.</summary>
public sealed record CatalogReward(string Type, string Key, int Value, string Text)
{
    public static CatalogReward FromJSON(Json node) =>
        new(node["type"].TextOrEmpty(), node["key"].TextOrEmpty(), node["value"].Int, node["text"].TextOrEmpty());
}

/// <summary>The server's view of a planned purchase.</summary>
public sealed record BuyIntentInfo(
    string ProductId,
    string PaymentMethod,
    int Price,
    int CurrentBalance,
    int Shortage,
    bool BalanceEnough,
    PayProductItem? RecommendedPack
)
{
    public static BuyIntentInfo? FromJSON(Json node)
    {
        if (!node.IsObject)
            return null;
        return new(
            ProductId: node["product_id"].TextOrEmpty(),
            PaymentMethod: node["payment_method"].TextOrEmpty(),
            Price: node["price"].Int,
            CurrentBalance: node["current_balance"].Int,
            Shortage: node["shortage"].Int,
            BalanceEnough: node["balance_enough"].Flag,
            RecommendedPack: PayProductItem.FromJSON(node["recommended_pack"])
        );
    }
}
