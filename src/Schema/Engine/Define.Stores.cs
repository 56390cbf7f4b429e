namespace Kiv;

using Hexmarch;

// Reference data are definition tables keyed by one of their fields. Relation data are the player's own numbers by type.
// Both hand out the stored nodes themselves, so a change to one shows to every later reader. Look-ups never fail.
public static partial class Define
{
    private const string RefererPrefix = "referer";
    private const string RelationPrefix = "relation";

    public static void SetRefererData(string type, Json data) => LocalTools.SetData(RefererPrefix + type, data);

    /// <summary>The whole table by key; missing when it was never loaded.</summary>
    public static Json GetRefererData(string type) => LocalTools.GetData(RefererPrefix + type);

    public static Json GetRefererData(string type, string key) => GetRefererData(type)[key];

    /// <summary>Anything but an object leaves the type without data.</summary>
    public static void SetRelationData(string type, Json? data) =>
        LocalTools.SetData(RelationPrefix + type, data is { IsObject: true } ? data : Json.Null);

    public static Json GetRelationData(string type) => LocalTools.GetData(RelationPrefix + type);

    /// <summary>0 for what the player does not have.</summary>
    public static Json GetRelationData(string type, string key) =>
        GetRelationData(type)[key] is { Exists: true } value ? value : 0;
}
