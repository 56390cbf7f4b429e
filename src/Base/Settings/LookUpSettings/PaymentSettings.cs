/*
 * Holds the default payment channel and the currencies, which are of type "user" and need no
 * confirmation unless set.
 */
namespace Kiv;

public sealed class PaymentSettings
{
    public string DefaultChannel = "steam_pc";
    public List<CurrencyEntry> Currencies = [];

    public sealed class CurrencyEntry
    {
        public string Type = "user";
        public int Id;
        public string DisplayName = "";
        public bool IsPremium;
        public bool NeedConfirm;
    }
}
