/*
 * Checks PaymentTools with a price in several currencies: what is affordable, what is short, and
 * whether it holds premium or confirmed currencies. BuiltIn.Source supplies the currency records
 * and PaymentTools.Held the player's amounts; both are static and are cleared at the end.
 */
namespace Hexmarch.Tests;

using Kiv;

public class PaymentToolsTests
{
    [Fact]
    public void APriceIsPaidInAttributesItemsAndOtherCurrencies()
    {
        BuiltIn.Source = (type, _) =>
            type == typeof(PaymentSettings)
                ? new PaymentSettings
                {
                    Currencies =
                    [
                        new() { Id = 1, IsPremium = true },
                        new() { Type = "" },
                        new()
                        {
                            Type = "item",
                            Id = 7,
                            NeedConfirm = true,
                        },
                    ],
                }
                : null;
        try
        {
            // The last two entries lack an amount or a type. Neither is reported as short below,
            // though 9 is more than the 2 held.
            Json price = Json.Parse("""[["user", 1, 5], ["item", 7, 2], ["gem", 1, 1], ["user", 2], ["", 1, 9]]""");
            // As long as Held is not set, every price counts as affordable.
            Assert.True(PaymentTools.CanAffordAll(price));
            Assert.Empty(PaymentTools.FindInsufficientNormal(price));

            PaymentTools.Held = (type, id) => type == "user" ? 4 : 2;
            // User 1 is premium and needs 5 where 4 are held. Item 7 needs exactly the 2 held and
            // is not short.
            Assert.Equal(
                (5, 4),
                (
                    PaymentTools.FindInsufficientPremium(price).Single().Needed,
                    PaymentTools.FindInsufficientPremium(price).Single().Held
                )
            );
            Assert.Equal([("gem", 1, 1, 0)], PaymentTools.FindInsufficientNormal(price));
            Assert.False(PaymentTools.CanAffordAll(price));
            PaymentTools.Held = (_, _) => 5;
            Assert.True(PaymentTools.CanAffordAll(price));
            Assert.True(PaymentTools.ContainsPremium(price) && PaymentTools.ContainsNeedConfirm(price));
            Assert.False(PaymentTools.ContainsPremium(Json.Missing));
        }
        finally
        {
            // Runs even after a failed check, so that other tests do not inherit these values.
            BuiltIn.Source = null;
            PaymentTools.Held = null;
        }
    }
}
