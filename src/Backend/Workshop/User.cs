namespace Kiv.Ashwyrm;

using Hexmarch;
using Hexmarch.Backend;

/// <summary>The public page of a map author.</summary>
public static class User
{
    public static void Detail(string id, Action<Json, string>? callback) =>
        WorkshopRequest.GetObject($"/workshop/user/{UrlPath.Segment(id)}", null, null, callback);
}
