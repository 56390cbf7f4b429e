namespace project.game.request;

using Hexmarch;
using Kiv;
using project.game.define;

// The state of the match as records for the screens. Callbacks run at once; outside a match they get empty data.
public sealed partial class PlayerRequest
{
    public static void GetPlayerInfo(Action<Json> callback) =>
        callback(Define.Parse(SelfInfo.fields, Service.GetPlayerInfo()));

    public static void GetAllPlayer(Action<Json> callback) =>
        callback(Records(MapPlayerInfo.fields, Service.GetAllPlayer()));

    public static void GetSortList(Action<Json> callback) => callback(Records(SortInfo.fields, Service.GetSortList()));

    public static void GetItemList(Action<Json> callback) => callback(Records(ItemInfo.fields, Service.GetItemList()));

    public static void GetEmptyInstallList(Action<Json> callback) =>
        callback(Records(ItemInfo.fields, Service.GetPlayerInstallList()));

    public static void GetRecruitList(Action<Json> callback) =>
        callback(Records(RecruitInfo.fields, Service.GetRecruitList()));

    /// <summary>
    /// The player's machines of one type that could be sent against the building <paramref name="id"/>.
    /// </summary>
    public static void GetBuildListByType(int type, object? id, Action<Json> callback) =>
        callback(Records(BuildInfoSimple.fields, Service.GetBuildListByType(type, id)));

    public static void GetPlayerCardList(Action<Json> callback) => callback(Rows("card", Service.GetPlayerCardList()));

    public static void GetCardList(Action<Json> callback) => callback(Rows("card", Service.GetCardList()));

    public static void GetUseList(Action<Json> callback) => callback(Rows("tool", Service.GetUseList()));

    public static void GetInstallList(Action<Json> callback) => callback(Rows("tool", Service.GetInstallList()));

    public static void GetDirectList(Action<Json> callback) => callback(Rows("direct", Service.GetDirectList()));

    public static void GetCommandList(Action<Json> callback) => callback(Rows("direct", Service.GetCommandList()));

    public static void GetLevelUpCard(Action<Json> callback) =>
        callback(Define.Parse(RefreshCardInfo.fields, Service.GetLevelUpCard()));

    /// <summary>Draws a new offer of the shop without paying.</summary>
    public static void FreeRefreshShop(Action<Json> callback) =>
        callback(Define.Parse(RefreshShopInfo.fields, Service.RefreshShop()));

    public static bool CanAutoUpgradeBuilds() => Service.CanAutoUpgradeBuilds();

    public static HashSet<int>? GetCompletedEventIds() => Service.GetCompletedEventIds();

    /// <summary>The map's events; null when it has none. One that cannot be read is left out.</summary>
    public static Json? GetEventList()
    {
        if (Service.GetRawEvents() is not { Length: > 0 } texts)
            return null;
        var events = Json.List();
        foreach (var text in texts)
        {
            if (Json.TryParse(text?.ToString(), out var mapEvent) && mapEvent.Exists)
                events.Add(mapEvent);
        }
        return events;
    }

    // Each subscription replaces the one before it and ends with the match.
    public static void OnChangeInfo(Action<Json> callback) =>
        Service.RegisterChangeInfo(OnMainThread(info => callback(Define.Parse(SelfInfo.fields, info))));

    public static void OnChangeItem(Action<Json> callback) =>
        Service.RegisterChangeItem(OnMainThread(slots => callback(Records(ItemInfo.fields, slots))));

    public static void OnChangeMessage(Action<Json> callback) =>
        Service.RegisterChangeMessage(
            OnMainThread(message => callback(Define.Parse(ChangeMessageInfo.fields, message)))
        );

    public static void OnEventMessage(Action<Json> callback) =>
        Service.RegisterEventMessage(OnMainThread(message => callback(Define.Parse(EventMessageInfo.fields, message))));

    /// <summary>The match reports on the thread that plays its frames; schemas and screens need the main one.</summary>
    private static Action<object?[]> OnMainThread(Action<object?[]> deliver) =>
        notice => ProjectUpdateManager.single.Post(() => deliver(notice));

    private static Json Records(IReadOnlyList<Field> fields, object? rows) =>
        Define.List(rows, row => Define.Parse(fields, row));

    private static Json Rows(string table, object? ids) =>
        Define.List(ids, id => Define.GetRefererData(table, Field.String(id).Text));
}
