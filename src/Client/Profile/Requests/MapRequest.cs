namespace project.game.request;

using Game.Managers;
using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;
using project.game.define;

/// <summary>
/// The workshop for the screens: lists of other players' maps, likes, follows and publishing. A failure is shown to the
/// player and answers false or an empty list. Callbacks come later, on the main thread.
/// </summary>
public sealed class MapRequest : RequestDefine
{
    public static readonly MapRequest Instance = new();

    // The screens show the first page only.
    private const int FirstPage = 1;
    private const int PageSize = 100;
    private const int OwnPageSize = 150;

    /// <summary>For a list's callback: whether its list is empty because the request has failed.</summary>
    public static bool HasListFailed { get; private set; }

    private enum Filter
    {
        Tags,
        New,
        Hot,
        Own,
        Collected,
        Recommended,
        Followed,
    }

    public static void GetCustomListByTag(string category, string type, Json? tags, Action<Json> callback) =>
        List(Filter.Tags, category, type, tags, callback);

    public static void GetCustomListByRecommend(string category, string type, Json? tags, Action<Json> callback) =>
        List(Filter.Recommended, category, type, tags, callback);

    public static void GetCustomListByNew(string category, string type, Json? tags, Action<Json> callback) =>
        List(Filter.New, category, type, tags, callback);

    public static void GetCustomListByHot(string category, string type, Json? tags, Action<Json> callback) =>
        List(Filter.Hot, category, type, tags, callback);

    public static void GetCollectList(string category, string type, Action<Json> callback) =>
        List(Filter.Collected, category, type, null, callback);

    public static void GetFollowList(string category, string type, Action<Json> callback) =>
        List(Filter.Followed, category, type, null, callback);

    public static void GetMyList(string category, string type, Action<Json> callback) =>
        List(Filter.Own, category, type, null, callback);

    public static void GetCustomListByType(string listType, string category, string type, Action<Json> callback) =>
        Map.CustomListByType(listType, category, type, FirstPage, PageSize, AnswerMaps(callback));

    public static void SearchCustomList(string keyword, string category, string type, Action<Json> callback) =>
        Map.CustomSearch(keyword, category, type, FirstPage, PageSize, AnswerMaps(callback));

    /// <summary>The backend keeps no hall of maps, so the list is empty.</summary>
    public static void GetHallList(Action<Json> callback) => callback(Json.List());

    public static void FollowAuthorList(Action<Json> callback) =>
        Follow.List(FirstPage, PageSize, AnswerList(answer => answer.ListAt("list"), callback));

    public static void AuthorDetail(string id, Action<Json> callback) =>
        User.Detail(
            id,
            (author, error) =>
            {
                if (!Instance.Succeeded(error))
                {
                    callback(Json.Object());
                    return;
                }
                MapsOf(author);
                UserDetail.Refresh(author);
                callback(author);
            }
        );

    public static void FollowAuthor(string id, bool follow, Action<bool> callback) =>
        Follow.Do(id, DoOrUndo(follow), AnswerFlag(callback));

    public static void LikeMap(string no, bool like, Action<bool> callback) =>
        Map.CustomLike(no, DoOrUndo(like), AnswerFlag(callback));

    public static void CollectMap(string no, bool collect, Action<bool> callback) =>
        Map.CustomCollect(no, DoOrUndo(collect), AnswerFlag(callback));

    public static void SaveOnlineMap(string no, string name, string desc, Action<bool> callback) =>
        Map.CustomSave(no, name, desc, AnswerFlag(callback));

    public static void DelOnlineMap(string no, Action<bool> callback) => Map.CustomDelete(no, AnswerFlag(callback));

    public static void Feedback(string no, Json answer, Action<bool> callback) =>
        Map.Feedback(no, answer, (_, error) => callback(Instance.Succeeded(error)));

    /// <summary>
    /// A match reports itself, so its players read nothing of a failure. The map's author may have deleted it meanwhile.
    /// </summary>
    public static void SaveCustomRecord(string no, string room, string e, Json meta, Action<bool> callback) =>
        Map.SaveCustomRecord(no, room, e, meta, (_, error) => callback(error.Length == 0));

    /// <summary>Statistics only: the match goes on, and the callback gets true, whatever the backend answers.</summary>
    public static void StartPlayMap(string type, string no, Action<bool> callback) =>
        Map.Event(type, no, "battle", Json.Object(), (_, _) => callback(true));

    /// <inheritdoc cref="StartPlayMap"/>
    /// <param name="version">the time of the workshop map's version; 0 for the game's own maps</param>
    public static void PlaySuccessMap(
        string type,
        string no,
        int value,
        int difficulty,
        Action<bool> callback,
        int version = 0
    )
    {
        var meta = Json.Object().With("value", value).With("difficulty", difficulty);
        if (version > 0)
            meta["version"] = version;
        Map.Event(type, no, "battle_success", meta, (_, _) => callback(true));
    }

    /// <summary>Publishes a local map as a new workshop map: creates it, uploads its file, confirms it.</summary>
    public static void UploadMyMap(Json local, Action<bool> callback)
    {
        var draft = new Draft(local);
        Map.CustomCreate(
            draft.Title,
            draft.Desc,
            draft.Type,
            draft.Category,
            draft.Data,
            draft.Tags,
            GameCenter.GetVersion(),
            (created, error) =>
            {
                var no = created["map_no"].Text;
                if (Instance.Succeeded(error))
                    UploadFile(local, no, done => Map.CustomConfirm(no, done), callback);
                else
                    callback(false);
            }
        );
    }

    /// <summary>Publishes a new version of a workshop map. <paramref name="reStart"/> clears its leaderboard.</summary>
    public static void UpdateMyMap(Json local, bool reStart, Action<bool> callback)
    {
        var draft = new Draft(local);
        var no = local["no"].Text;
        UploadFile(
            local,
            no,
            done =>
                Map.CustomUpdate(
                    no,
                    draft.Title,
                    draft.Desc,
                    draft.Data,
                    draft.Tags,
                    GameCenter.GetVersion(),
                    reStart,
                    done
                ),
            callback
        );
    }

    private static void UploadFile(Json local, string no, Action<Action<bool, string>> lastStep, Action<bool> callback)
    {
        var profile = GameSingleManager.single;
        var id = local["id"].Int;
        profile.UploadLocalMap(
            id,
            no,
            error =>
            {
                if (Instance.Succeeded(error))
                    lastStep(AnswerFlag(Finish));
                else
                    callback(false);
            },
            keepsEntry: true
        );

        void Finish(bool published)
        {
            if (published)
                profile.MarkPublished(id, no);
            callback(published);
        }
    }

    private static void List(Filter filter, string category, string type, Json? tags, Action<Json> callback) =>
        Map.CustomList(
            category,
            type,
            news: filter == Filter.New,
            hot: filter == Filter.Hot,
            my: filter == Filter.Own,
            collect: filter == Filter.Collected,
            recommend: filter == Filter.Recommended,
            follow: filter == Filter.Followed,
            tags,
            FirstPage,
            filter == Filter.Own ? OwnPageSize : PageSize,
            AnswerMaps(callback)
        );

    /// <summary>
    /// The game's own maps have a title in all languages in the workshop, so that a search finds them, and none outside
    /// it. A player reads the name in one language.
    /// </summary>
    public static void TranslateName(Json map)
    {
        var name = Texts.Find($"MAP_FILE_{map[CustomMapInfo.No].Text}");
        var isPublished = map[CustomMapInfo.VersionTime].Int > 0;
        if (name != "" && (!isPublished || map[CustomMapInfo.Title].Text.Contains(name)))
            map[CustomMapInfo.Name] = name;
    }

    private static Action<Json, string> AnswerMaps(Action<Json> callback) => AnswerList(MapsOf, callback);

    private static Action<Json, string> AnswerList(Func<Json, Json> listOf, Action<Json> callback) =>
        (answer, error) =>
        {
            HasListFailed = !Instance.Succeeded(error);
            callback(HasListFailed ? Json.List() : listOf(answer));
        };

    private static Action<bool, string> AnswerFlag(Action<bool> callback) =>
        (flag, error) => callback(Instance.Succeeded(error) && flag);

    /// <summary>The answer's list, with each map completed for the screens.</summary>
    private static Json MapsOf(Json answer)
    {
        var maps = answer.ListAt("list");
        foreach (var map in maps)
        {
            CustomMapInfo.Refresh(map);
            TranslateName(map);
        }
        return maps;
    }

    private static string DoOrUndo(bool set) => set ? "do" : "undo";

    /// <summary>What the backend is told about a local map. New maps lack some of it.</summary>
    private readonly record struct Draft(Json Entry)
    {
        public string Title => TextOf("name");
        public string Desc => TextOf("desc");
        public string Type => TextOf("type");
        public string Category => TextOf("classes");
        public Json Data => Entry["data"].IsObject ? Entry["data"] : Json.Object();
        public Json Tags => Entry["tags"].IsList ? Entry["tags"] : Json.List();

        private string TextOf(string key) => Entry[key].Exists ? Entry[key].Text : "";
    }
}
