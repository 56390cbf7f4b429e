/*
 * Sends a workshop event with the map or item id and its meta data as a GET request, and reduces
 * the reply to a flag and an error text. Both public methods differ only in path and log prefix
 * and share Send.
 */
namespace Kiv.Ashwyrm;

using Hexmarch;
using Hexmarch.Backend;

/// <summary>Triggers workshop events by key. While logged out nothing is sent and the callback never runs.</summary>
public static class Event
{
    public static void Trigger(string e, string id, Json? meta, Action<bool, string>? callback) =>
        Send("/workshop/event/trigger/", "trigger event: ", e, id, meta, callback);

    public static void Unique(string e, string id, Json? meta, Action<bool, string>? callback) =>
        Send("/workshop/event/unique/", "unique event: ", e, id, meta, callback);

    private static void Send(
        string root,
        string logPrefix,
        string e,
        string id,
        Json? meta,
        Action<bool, string>? callback
    )
    {
        // Logged before the login check, so an event that is not sent still leaves a line.
        var logLine = $"{logPrefix}{e} {id}";
        PlatformLog.Info(logLine);
        if (!Auth.IsLogin())
            return;

        var query = Json.Object().With("id", id).With("meta", meta ?? Json.Object());
        WorkshopRequest.Send(
            Method.Get,
            root + UrlPath.Segment(e),
            query,
            logLine,
            reply =>
            {
                // The text is empty only for status 200, so a TIME_OUT envelope gives (false,
                // "TIME_OUT").
                var error = Api.GetError(reply);
                callback?.Invoke(error.Length == 0, error);
            }
        );
    }
}
