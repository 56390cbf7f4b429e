/*
 * Turns each workshop operation on a map into a path, a JSON object of fields and a log line, and
 * hands them to WorkshopRequest. Change serves the operations that answer with a flag, GetObject
 * the reads, and Send the creation, whose result the caller needs. UpdateMap goes to Api.Queue
 * directly because it brings its own headers. The class keeps no state, so the caller carries the
 * map number from CustomCreate through the upload to CustomConfirm.
 */
namespace Kiv.Ashwyrm;

using Hexmarch;
using Hexmarch.Backend;
using static Hexmarch.Backend.WorkshopRequest;

/// <summary>
/// The workshop of player-made maps. To publish one: <see cref="CustomCreate"/>, upload the file under the new number,
/// <see cref="CustomConfirm"/>. Callbacks get (result, error text) on the main thread.
/// </summary>
public static class Map
{
    private const string Root = "/workshop/map/custom";
    private const string ListUrl = Root + "/list";

    /// <summary>The result holds "map_no", the number of the new map.</summary>
    public static void CustomCreate(
        string title,
        string desc,
        string type,
        string category,
        Json dataD,
        Json? tags,
        string version,
        Action<Json, string>? callback
    )
    {
        // The category travels as "classes", here and in the list queries. These keys are the
        // backend's names, so renaming a parameter must leave them alone.
        var fields = Json.Object()
            .With("title", title)
            .With("type", type)
            .With("classes", category)
            .With("desc", desc)
            .WithOptional("tags", tags)
            .With("app_version", version)
            .With("data", dataD);
        // Send is used instead of Change because the caller needs the result object for its
        // "map_no". On an error that object is empty, so the error text has to be checked first.
        Send(
            Method.Post,
            Root,
            fields,
            $"custom create: {title} {type} {dataD}",
            reply => Api.AutoResult(reply, callback)
        );
    }

    /// <summary>
    /// Takes the "map_no" that CustomCreate returned. The number in the path says everything, so
    /// the data is an empty object.
    /// </summary>
    public static void CustomConfirm(string no, Action<bool, string>? callback) =>
        Change(Method.Post, Url(no, "/confirm"), Json.Object(), $"custom confirm: {no}", callback);

    /// <summary>Publishes a new version. Upload its file first.</summary>
    public static void CustomUpdate(
        string no,
        string title,
        string desc,
        Json dataD,
        Json? tags,
        string version,
        bool resetLeaderboard,
        Action<bool, string>? callback
    )
    {
        // Neither "type" nor "classes" is among the fields: of the methods that write a map, only
        // CustomCreate sends them.
        var fields = Json.Object()
            .With("title", title)
            .With("desc", desc)
            .WithOptional("tags", tags)
            .With("app_version", version)
            .With("data", dataD)
            .With("resetLeaderboard", resetLeaderboard);
        Change(Method.Post, Url(no), fields, $"custom update: {no} {title} {desc} {resetLeaderboard}", callback);
    }

    /// <summary>Changes only the title and the description.</summary>
    public static void CustomSave(string no, string title, string desc, Action<bool, string>? callback) =>
        Change(
            Method.Post,
            Url(no, "/base"),
            Json.Object().With("title", title).With("desc", desc),
            $"custom update: {no} {title} {desc}",
            callback
        );

    /// <summary>
    /// Shorthand for a change of the tags alone, with no meta data.
    /// </summary>
    public static void UpdateMap(string no, Json? tags, Action<bool, string>? callback) =>
        UpdateMap(no, tags, null, callback);

    /// <summary>The only request that the backend recognises by its cookies instead of the login token.</summary>
    public static void UpdateMap(string no, Json? tags, Json? meta, Action<bool, string>? callback)
    {
        var fields = Json.Object().WithOptional("tags", tags).WithOptional("meta", meta);
        // The header is built inside the function, when the request's turn comes, so it holds the
        // latest cookies rather than those at the time of the call. The flag is read from the
        // result, not from the status: a reply with status 200 and a false result calls back with
        // (false, "").
        Api.Queue(
            () => Api.Post(Url(no, "/super"), fields, Api.CookieHeader()),
            reply => Api.AutoFlagResult(reply, callback)
        );
    }

    public static void CustomDelete(string no, Action<bool, string>? callback) =>
        Change(Method.Delete, Url(no), Json.Object(), $"custom delete: {no}", callback);

    /// <summary>The result of every list holds "list". An empty category or type means all.</summary>
    public static void CustomList(
        string category,
        string type,
        bool news,
        bool hot,
        bool my,
        bool collect,
        bool recommend,
        bool follow,
        Json? tags,
        int page,
        int size,
        Action<Json, string>? callback
    )
    {
        // The flags are written even when false. The three list methods share one address, so the
        // backend can tell their queries apart only by the fields.
        var fields = Json.Object()
            .With("classes", category)
            .With("type", type)
            .With("news", news)
            .With("hot", hot)
            .With("my", my)
            .With("collect", collect)
            .With("recommend", recommend)
            .With("follow", follow)
            .WithOptional("tags", tags)
            .With("page", page)
            .With("size", size);
        GetObject(ListUrl, fields, $"custom list: {news} {hot} {my} {collect} {recommend} {page} {size}", callback);
    }

    /// <summary>
    /// Names the wanted list in the one field "list_type" and sends none of the flags of
    /// CustomList.
    /// </summary>
    public static void CustomListByType(
        string listType,
        string category,
        string type,
        int page,
        int size,
        Action<Json, string>? callback
    ) =>
        GetObject(
            ListUrl,
            ListQuery("list_type", listType, category, type, page, size),
            $"custom list: {type} {page} {size}",
            callback
        );

    public static void CustomSearch(
        string keyword,
        string category,
        string type,
        int page,
        int size,
        Action<Json, string>? callback
    )
    {
        // Differs from CustomListByType only in its first field, which is "keyword" here.
        var fields = ListQuery("keyword", keyword, category, type, page, size);
        GetObject(ListUrl, fields, $"custom search: {keyword} {category} {type} {page} {size}", callback);
    }

    /// <summary>The action is "do" or "undo".</summary>
    public static void CustomLike(string no, string action, Action<bool, string>? callback) =>
        Change(
            Method.Put,
            Url(no, "/like"),
            Json.Object().With("action", action),
            $"custom like: {no} {action}",
            callback
        );

    /// <summary>The action is "do" or "undo".</summary>
    public static void CustomCollect(string no, string action, Action<bool, string>? callback) =>
        Change(
            Method.Put,
            Url(no, "/collect"),
            Json.Object().With("action", action),
            $"custom collect: {no} {action}",
            callback
        );

    /// <summary>
    /// The answer is sent as it comes, under one key; its members are not checked here.
    /// </summary>
    public static void Feedback(string no, Json answer, Action<bool, string>? callback) =>
        Change(
            Method.Post,
            Url(no, "/feedback"),
            Json.Object().With("answer", answer),
            $"custom Feedback: {no} {answer}",
            callback
        );

    /// <summary>The reports of the battles that were played on the map.</summary>
    public static void GetCustomRecord(string no, Action<Json, string>? callback) =>
        GetObject(Url(no), Json.Object(), $"custom GetCustomRecord: {no}", callback);

    /// <summary>
    /// Adds one event of a room to the map's records, which GetCustomRecord reads. The write goes
    /// to "/record" below the map, the read to the map's own path.
    /// </summary>
    public static void SaveCustomRecord(string no, string room, string e, Json? meta, Action<bool, string>? callback)
    {
        var fields = Json.Object().With("meta", meta).With("room", room).With("event", e);
        Change(Method.Put, Url(no, "/record"), fields, $"custom SaveCustomRecord: {no} {room} {e} {meta}", callback);
    }

    /// <summary>
    /// Reports "battle" or "battle_success" on a map of the category "challenge", "endless" or "custom".
    /// </summary>
    public static void Event(string category, string no, string e, Json? meta, Action<bool, string>? callback)
    {
        // Root cannot serve here, as it fixes the category to "custom". The category "endless" and
        // the number "7" give "/workshop/map/endless/7/event".
        var url = $"/workshop/map/{UrlPath.Segment(category)}/{UrlPath.Segment(no)}/event";
        Change(
            Method.Put,
            url,
            Json.Object().With("meta", meta).With("event", e),
            $"map event: {category} {no} {e} {meta}",
            callback
        );
    }

    /// <summary>
    /// The number "12" with "/like" gives "/workshop/map/custom/12/like". CustomUpdate,
    /// CustomDelete and GetCustomRecord leave the suffix out and share the bare path, so the HTTP
    /// method decides what happens to the map.
    /// </summary>
    private static string Url(string no, string suffix = "") => $"{Root}/{UrlPath.Segment(no)}{suffix}";

    /// <summary>
    /// The key is a parameter because the callers differ only in that field: "keyword" with "lava"
    /// gives {keyword: "lava", classes, type, page, size}.
    /// </summary>
    private static Json ListQuery(string key, string value, string category, string type, int page, int size) =>
        Json.Object()
            .With(key, value)
            .With("classes", category)
            .With("type", type)
            .With("page", page)
            .With("size", size);
}
