namespace project.game.component;

using Hexmarch;
using Kiv;
using project.core.component;
using project.core.view;

/// <summary>Puts the player into the centre's queue for a ranked match, and tells the page what comes of it.</summary>
public sealed class MatchComponent : SharedComponent
{
    public const string COMPONENT_KEY = "Match";

    [StateKey]
    public const string IS_MATCHING = "isMatching",
        STATUS = "status",
        QUEUE_COUNT = "queueCount",
        WAIT_TIME = "waitTime";

    private const string AlreadyMatching = "already_matching";

    private readonly NetworkComponent _network;

    /// <summary>The request that waits for the connection.</summary>
    private Json? _request;

    public MatchComponent(BasePage page, NetworkComponent network)
        : base(
            page,
            COMPONENT_KEY,
            Json.Object().With(IS_MATCHING, false).With(STATUS, 0).With(QUEUE_COUNT, 0).With(WAIT_TIME, 0)
        )
    {
        _network = network;
        Register();
    }

    public bool IsMatching => State[IS_MATCHING].Flag;

    /// <summary>Returns the shared instance, attached to this page.</summary>
    public static MatchComponent Of(BasePage page, NetworkComponent network) =>
        GlobalComponentManager.single.GetOrCreate<MatchComponent>(page) ?? new(page, network);

    public static void RegisterRefData() => PageKeys.Declare(typeof(MatchComponent), COMPONENT_KEY, isGlobal: true);

    public override void OnInit()
    {
        Page.On(Event.Leave, Leave);
        Page.Receive(SystemMessage.MatchStatus, (Json status) => OnStatus(status));
        Page.Receive(SystemMessage.MatchSuccess, (Json match) => OnSuccess(match));
        Page.Receive(SystemMessage.MatchFailed, (string reason) => OnFailed(reason));
    }

    /// <param name="mapId">Empty for any map.</param>
    public void Join(string playerId, string mode, long score, string mapId, Json? playerData)
    {
        if (IsMatching)
            return;
        // The player may have looked at the rooms of the local network before.
        _network.Use(isLocal: false);
        _request = Json.Object()
            .With("playerId", playerId)
            .With("mode", mode)
            .With("score", score)
            .With("mapId", mapId);
        if (playerData is not null)
            _request["playerData"] = playerData;
        _network.Open(SendRequest, showLoading: false);
    }

    /// <summary>Before the centre is connected, this only drops the request.</summary>
    public void Leave()
    {
        _request = null;
        if (!IsMatching)
            return;
        Page.Trigger(SystemEvent.MatchLeave);
        SetMatching(false);
        _network.Close();
    }

    private static void ShowFailure(string reason)
    {
        switch (reason)
        {
            case "cancelled":
                break;
            case "timeout" or "no_match_found":
                Toast.Info("匹配超时，未找到对手");
                break;
            // To a game that stood still for a moment, nothing else says so.
            case "connection_lost":
                Toast.Info("MATCH_PLACE_LOST");
                break;
            case "party_left":
                Toast.Info("PARTY_LEFT_QUEUE");
                break;
            case "party_too_large":
                Toast.Info("PARTY_TOO_LARGE");
                break;
            case AlreadyMatching:
                Toast.Warn("已在匹配中");
                break;
            default:
                Toast.Error(ErrorText(reason));
                break;
        }
    }

    private static string ErrorText(string reason) =>
        reason switch
        {
            "invalid_request" => "匹配请求异常",
            "room_create_timeout" => "房间创建超时，请重试",
            "room_create_failed" or "create_room_failed" => "创建房间失败，请重试",
            "no_service" or "channel_error" or "match_failed" or "join_failed" => "匹配服务正在维护中！",
            "no_service_manager" or "no_service_client" => "服务繁忙，请稍后重试",
            "unknown_mode" => "不支持的匹配模式",
            "other_version" => "MATCH_OTHER_VERSION",
            _ => Localization.Pair(Texts.Translate("匹配失败"), reason),
        };

    private void SendRequest()
    {
        if (_request is not { } request)
            return;
        _request = null;
        LogTools.Action("[MatchComponent] Join request: {0}", [request]);
        foreach (var (key, value) in request["playerData"].Members)
            LogTools.Action("[MatchComponent]   playerData.{0} = {1}", [key, value]);
        Page.Trigger(SystemEvent.MatchJoin, request);
        SetMatching(true);
    }

    private void OnStatus(Json status)
    {
        State[STATUS] = status[STATUS].Int;
        State[QUEUE_COUNT] = status[QUEUE_COUNT].Int;
        State[WAIT_TIME] = status[WAIT_TIME].Int;
        Page.Send(Message.Status);
        Page.RefreshUI();
    }

    private void OnSuccess(Json match)
    {
        LogTools.Action("[MatchComponent] MatchSuccess: {0}", [match]);
        SetMatching(false);
        Page.Send(Message.Success, match);
    }

    private void OnFailed(string reason)
    {
        LogTools.Warn("[MatchComponent] MatchFailed: {0}", [reason]);
        SetMatching(false);
        if (reason != AlreadyMatching)
            _network.Close();
        ShowFailure(reason);
        Page.Send(Message.Failed);
    }

    private void SetMatching(bool isMatching)
    {
        State[IS_MATCHING] = isMatching;
        Page.RefreshUI();
    }

    public static class Event
    {
        public static readonly SystemValue Join = SystemValue.Gain;
        public static readonly SystemValue Leave = SystemValue.Gain;
    }

    public static class Message
    {
        public static readonly SystemValue Status = SystemValue.Gain;

        /// <summary>With the match: "roomId", "mode", "mapId" and "roomInfo".</summary>
        public static readonly SystemValue Success = SystemValue.Gain;

        /// <summary>The player has been told why.</summary>
        public static readonly SystemValue Failed = SystemValue.Gain;
    }
}
