namespace Kiv;

using Hexmarch;

/// <summary>Can the player pay? A cost is a list [type, id, amount], a price a list of costs.</summary>
public static class PaymentTools
{
    private static readonly PaymentSettings Settings = LoadSettings();
    private static readonly LookUp<string, PaymentSettings.CurrencyEntry?> Currencies = new(
        Settings
            .Currencies.Where(entry => entry.Type.Length > 0)
            .Select(entry => (BuildKey(entry.Type, entry.Id), (PaymentSettings.CurrencyEntry?)entry))
    );

    /// <summary>
    /// How much the player has of the currencies "user" (an attribute) and "item". The player's profile fills the slot;
    /// while there is no profile, everything counts as affordable.
    /// </summary>
    public static Func<string, int, int>? Held { get; set; }

    public static string DefaultChannel => Settings.DefaultChannel;

    public static PaymentSettings LoadSettings() =>
        SettingsAsset.Load<PaymentSettings>(_ =>
            PlatformLog.Error("[Payment] PaymentSettings is not exist (Resources/PaymentSettings.asset)")
        );

    public static string BuildKey(string type, int id) => $"{type}|{id}";

    public static PaymentSettings.CurrencyEntry? GetEntry(string type, int id) =>
        Currencies.Get(BuildKey(type, id), null);

    public static bool IsPremium(string type, int id) => GetEntry(type, id) is { IsPremium: true };

    public static bool NeedConfirm(string type, int id) => GetEntry(type, id) is { NeedConfirm: true };

    public static bool TryParse(Json item, out string type, out int id, out int value)
    {
        var isCost = item.IsList && item.Count >= 3;
        (type, id, value) = isCost ? (item[0].Text, item[1].Int, item[2].Int) : ("", 0, 0);
        return type.Length > 0;
    }

    public static bool ContainsPremium(Json consumes) => Costs(consumes).Any(cost => IsPremium(cost.Type, cost.Id));

    public static bool ContainsNeedConfirm(Json consumes) =>
        Costs(consumes).Any(cost => NeedConfirm(cost.Type, cost.Id));

    /// <summary>Other currencies than attributes and items are no hindrance here.</summary>
    public static bool CanAffordAll(Json consumes) =>
        Missing(consumes).All(cost => cost.Type is not ("user" or "item"));

    public static List<(PaymentSettings.CurrencyEntry Entry, int Needed, int Held)> FindInsufficientPremium(
        Json consumes
    ) =>
        [
            .. Missing(consumes)
                .Where(cost => IsPremium(cost.Type, cost.Id))
                .Select(cost => (GetEntry(cost.Type, cost.Id)!, cost.Needed, cost.Held)),
        ];

    public static List<(string Type, int Id, int Needed, int Held)> FindInsufficientNormal(Json consumes) =>
        [.. Missing(consumes).Where(cost => !IsPremium(cost.Type, cost.Id))];

    private static IEnumerable<(string Type, int Id, int Needed)> Costs(Json consumes)
    {
        foreach (var item in consumes)
        {
            if (TryParse(item, out var type, out var id, out var value))
                yield return (type, id, value);
        }
    }

    private static IEnumerable<(string Type, int Id, int Needed, int Held)> Missing(Json consumes)
    {
        if (Held is null)
            yield break;
        foreach (var (type, id, needed) in Costs(consumes))
        {
            var held = type is "user" or "item" ? Held(type, id) : 0;
            if (held < needed)
                yield return (type, id, needed, held);
        }
    }
}
