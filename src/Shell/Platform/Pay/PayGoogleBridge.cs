namespace Kiv.Pay;

using System.Collections;
using System.Globalization;
using Hexmarch;
using Kiv.Ashwyrm;

/// <summary>
/// Purchases and prices through the phone's billing plug-in. Its answers do not say which request they belong to, so one
/// purchase and one price query wait at a time, and a second one fails. On a desktop both fail at once. Main thread only.
/// </summary>
public static class PayGoogleBridge
{
    /// <summary>Long enough for a player who has to set up a way to pay first.</summary>
    public const float PurchaseTimeoutSeconds = 600;
    public const float PricesTimeoutSeconds = 30;

    private const string kCallbackObjectName = "PayGoogleCallbackReceiver";
    private const string BillingHelper = "com.morvane.pay.GoogleBillingHelper";

    private static PurchaseCallback? s_pendingCallback;
    private static Action<bool, List<ProductPriceInfo>?>? s_getProductPricesCallback;
    private static Routine? _purchaseTimeout;
    private static Routine? _pricesTimeout;

    /// <summary>The three texts are the plug-in's own account of the purchase, in its order.</summary>
    public delegate void PurchaseCallback(bool ok, string first, string second, string third);

    public static void StartPurchase(string? productId, PurchaseCallback? callback)
    {
        if (callback is null || string.IsNullOrEmpty(productId))
            return;
        if (s_pendingCallback is not null)
        {
            callback(false, "", "", "");
            return;
        }
        s_pendingCallback = callback;
        _purchaseTimeout = StartTimeout(PurchaseTimeoutSeconds, OnGooglePurchaseResult);
        if (!Ask("startPurchase", productId, nameof(OnGooglePurchaseResult)))
            OnGooglePurchaseResult(null);
    }

    public static void GetProductPrices(
        IReadOnlyList<string>? productIds,
        Action<bool, List<ProductPriceInfo>?>? callback
    )
    {
        if (callback is null)
            return;
        if (productIds is not { Count: > 0 } || s_getProductPricesCallback is not null)
        {
            callback(false, null);
            return;
        }
        s_getProductPricesCallback = callback;
        _pricesTimeout = StartTimeout(PricesTimeoutSeconds, OnGoogleProductDetails);
        if (!Ask("queryProductDetails", productIds.ToArray(), nameof(OnGoogleProductDetails)))
            OnGoogleProductDetails(null);
    }

    /// <summary>Tells the backend of a completed purchase.</summary>
    public static Task<(Json? Value, string Error)> ReportPaymentCompleted(
        string purchaseToken,
        string packageName,
        string productId
    )
    {
        if (new[] { purchaseToken, packageName, productId }.Any(string.IsNullOrEmpty))
            return Task.FromResult<(Json?, string)>((null, "purchaseToken / package_name / product_id 不能为空"));
        var extra = new Dictionary<string, string>
        {
            ["package_name"] = packageName,
            ["product_id"] = productId,
            ["purchase_token"] = purchaseToken,
        };
        return Kiv.Ashwyrm.Pay.FinishPay(
            ChannelManager.DefinePayChannel[PayChannel.GoogleGamePlay],
            purchaseToken,
            extra
        );
    }

    /// <param name="msg">Fields between tabs: "1" for success, then three texts.</param>
    public static void OnGooglePurchaseResult(string? msg)
    {
        var callback = s_pendingCallback;
        s_pendingCallback = null;
        _purchaseTimeout?.Stop();
        var fields = msg?.Split('\t') ?? [];
        if (callback is null)
            PlatformLog.Warning("the store answered a purchase that nobody waits for");
        else
            callback(Field(0) == "1", Field(1), Field(2), Field(3));

        string Field(int index) => fields.ElementAtOrDefault(index) ?? "";
    }

    /// <param name="payload">"0" or nothing for a failure; else a line for each product.</param>
    public static void OnGoogleProductDetails(string? payload)
    {
        var callback = s_getProductPricesCallback;
        s_getProductPricesCallback = null;
        _pricesTimeout?.Stop();
        var prices = payload is null or "" or "0"
            ? null
            : payload.Split('\n').Select(ReadPrice).OfType<ProductPriceInfo>().ToList();
        callback?.Invoke(prices is { Count: > 0 }, prices);
    }

    internal static void Reset()
    {
        s_pendingCallback = null;
        s_getProductPricesCallback = null;
    }

    private static ProductPriceInfo? ReadPrice(string line)
    {
        if (line.Split('\t') is not [var productId, var millionths, var display, var currency, ..])
            return null;
        var raw = long.TryParse(millionths, CultureInfo.InvariantCulture, out var number) ? number : 0;
        return new(productId, currency, display, raw);
    }

    private static bool Ask(string method, object argument, string answerMethod)
    {
        Plugins.AddReceiver(
            new PluginListener(kCallbackObjectName)
                .On(nameof(OnGooglePurchaseResult), OnGooglePurchaseResult)
                .On(nameof(OnGoogleProductDetails), OnGoogleProductDetails)
        );
        return Plugins.Try(host =>
            host.Call(BillingHelper, method, host.Activity, argument, kCallbackObjectName, answerMethod)
        );
    }

    /// <summary>Answers in the plug-in's place, with a failure.</summary>
    private static Routine StartTimeout(float seconds, Action<string?> answer)
    {
        return GameCenter.single.StartRoutine(Expire());

        IEnumerator Expire()
        {
            yield return Wait.RealSeconds(seconds);
            answer(null);
        }
    }
}
