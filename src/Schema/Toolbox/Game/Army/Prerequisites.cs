namespace project.game.define;

using Hexmarch;
using project.core.define;

/// <summary>The tests of an offer or a level that has conditions ("require") and costs ("consume").</summary>
internal static class Prerequisites
{
    private const string Require = "require";
    private const string Consume = "consume";

    public static bool MeetsConditions(Json offer) => DataRelationInfo.AllMet(offer[Require]);

    public static bool CanPay(Json offer) => DataRelationInfo.AllMet(offer[Consume]);

    public static bool AreMet(Json offer) => MeetsConditions(offer) && CanPay(offer);

    /// <summary>Null when all is met. An unmet condition is named before an unmet cost.</summary>
    public static string? Error(Json offer, string? withoutText) =>
        AreMet(offer)
            ? null
            : DataRelationInfo.FirstError(offer[Require]) ?? DataRelationInfo.FirstError(offer[Consume]) ?? withoutText;
}
