/*
 * Lists the followed authors by page and switches following on or off, leaving the sending and the
 * callback to WorkshopRequest.
 */
namespace Kiv.Ashwyrm;

using Hexmarch;
using Hexmarch.Backend;

/// <summary>The map authors that the player follows.</summary>
public static class Follow
{
    public static void List(int page, int size, Action<Json, string>? callback) =>
        WorkshopRequest.GetObject(
            "/workshop/follow/list",
            Json.Object().With("page", page).With("size", size),
            null,
            callback
        );

    /// <summary>The action is "do" or "undo".</summary>
    public static void Do(string id, string action, Action<bool, string>? callback)
    {
        // The path is the same for "do" and "undo"; only the action in the data tells them apart.
        var url = $"/workshop/follow/{UrlPath.Segment(id)}";
        WorkshopRequest.Change(
            Method.Put,
            url,
            Json.Object().With("action", action),
            $"follow: {id} {action}",
            callback
        );
    }
}
