/*
 * Fetches announcements and campaigns, as lists or single items. The public methods only choose
 * the address and query; GetMany and GetOne queue the request with the base header and leave it to
 * Api to turn the reply into the callback's arguments.
 */
namespace Kiv.Ashwyrm;

using Hexmarch;

/// <summary>
/// Announcements and campaigns, which need no login. Callbacks get (list or item, error text) on the main thread.
/// </summary>
public static class Announcement
{
    public static void GetList(int? type, Action<Json, string>? callback) =>
        GetMany("/announcement/list", TypeQuery(type), callback);

    public static void GetDetail(int id, Action<Json, string>? callback) => GetOne($"/announcement/{id}", callback);

    /// <summary>
    /// The campaign version goes along with or without a type.
    /// </summary>
    public static void GetCampaignList(int? type, Action<Json, string>? callback) =>
        GetMany("/campaign/list", TypeQuery(type).With("v", Manager.settings.campaignVersion), callback);

    public static void GetCampaignDetail(int id, Action<Json, string>? callback) => GetOne($"/campaign/{id}", callback);

    /// <summary>
    /// Null leaves the type out of the query, while 0 is sent like any other number.
    /// </summary>
    private static Json TypeQuery(int? type) => type is { } given ? Json.Object().With("type", given) : Json.Object();

    private static void GetMany(string url, Json query, Action<Json, string>? callback) =>
        Api.Queue(() => Api.Get(url, query, Api.BaseHeader()), reply => Api.AutoListResult(reply, callback));

    private static void GetOne(string url, Action<Json, string>? callback) =>
        Api.Queue(() => Api.Get(url, null, Api.BaseHeader()), reply => Api.AutoResult(reply, callback));
}
